import { crc32, deflateSync } from 'node:zlib';

const size = 96;

/** A person's outline as a PNG, in place of the photo that nobody took. */
export function portrait(background: [red: number, green: number, blue: number]): Uint8Array<ArrayBuffer> {
  const isPerson = (x: number, y: number) => {
    const head = Math.hypot(x - 48, y - 38) < 17;
    return head || Math.hypot((x - 48) / 1.1, y - 96) < 34;
  };
  const rows = Array.from({ length: size }, (_, y) => [
    0,
    ...Array.from({ length: size }, (_, x) => (isPerson(x, y) ? [244, 240, 232] : background)).flat(),
  ]);
  const header = Buffer.alloc(13);
  header.writeUInt32BE(size, 0);
  header.writeUInt32BE(size, 4);
  // Eight bits for each of red, green and blue.
  header.set([8, 2], 8);
  return new Uint8Array(
    Buffer.concat([
      Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
      chunk('IHDR', header),
      chunk('IDAT', deflateSync(Buffer.from(rows.flat()))),
      chunk('IEND', Buffer.alloc(0)),
    ]),
  );
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(data.length);
  const check = Buffer.alloc(4);
  check.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, check]);
}

/** The demo learner has a picture, without which the own grades stay hidden. */
export function buildPortrait(users: { username: string; student_id: number | null }[], now: Date) {
  // Long enough ago for another one to be taken.
  const created_at = new Date(now.getTime() - 30 * 86_400_000).toISOString();
  const bytes = portrait([96, 125, 88]);
  const owner_id = users.find(({ username }) => username === 'learner')?.student_id ?? null;
  return {
    files: [{ id: 1, name: 'portrait.png', media_type: 'image/png', bytes, created_at }],
    photos: [{ owner_type: 'student', owner_id, file_id: 1, updated_at: created_at }],
  };
}
