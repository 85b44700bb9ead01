import { crc32, deflateSync } from 'node:zlib';
import type { buildUsers } from './accounts.ts';

type Users = ReturnType<typeof buildUsers>;
type Color = [red: number, green: number, blue: number];

const size = 96;
const skin: Color = [176, 124, 92];
const hair: Color = [44, 34, 30];
const shirt: Color = [250, 250, 250];
const wall: Color = [206, 222, 226];

/** The demo learner has a profile picture, drawn here so that nobody's face is in the demo school. */
export function buildPortrait(users: Users, now: Date) {
  const created_at = now.toISOString();
  const owner_id = users.find(({ username }) => username === 'learner')?.student_id ?? null;
  return {
    files: [{ id: 1, name: 'portrait.png', media_type: 'image/png', bytes: png(portrait), created_at }],
    photos: [{ owner_type: 'student', owner_id, file_id: 1, updated_at: created_at }],
  };
}

/** A head and shoulders, as a function of the place. */
function portrait(x: number, y: number): Color {
  const within = (top: number, width: number, height: number) =>
    ((x - size / 2) / width) ** 2 + ((y - top) / height) ** 2 <= 1;
  if (y >= 32 && within(42, 17, 21)) return skin;
  if (within(36, 21, 22)) return hair;
  return within(98, 40, 32) ? shirt : wall;
}

function png(colorAt: (x: number, y: number) => Color): Buffer {
  const rows = Array.from({ length: size }, (_, y) => [
    0,
    ...Array.from({ length: size }, (_, x) => colorAt(x, y)).flat(),
  ]);
  const header = Buffer.alloc(13);
  header.writeUInt32BE(size, 0);
  header.writeUInt32BE(size, 4);
  // Eight bits for each of red, green and blue.
  header.set([8, 2], 8);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.from(rows.flat()))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(type: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(data.length, 0);
  frame.writeUInt32BE(crc32(content), 4);
  return Buffer.concat([frame.subarray(0, 4), content, frame.subarray(4)]);
}
