/*
 * Builds the first bytes of picture files by hand and checks which size imageSize reads from them.
 * The valid heads all hold 4000 by 3000, which is 0x0fa0 by 0x0bb8, so swapped sides or a wrong
 * byte order would show.
 */
import { expect, test } from 'vitest';
import { imageSize } from './imageSize';

const file = (...parts: (string | number[])[]) =>
  Uint8Array.from(
    parts.flatMap((part) =>
      typeof part === 'string' ? [...part].map((letter) => letter.charCodeAt(0)) : part,
    ),
  );
/**
 * The height stands before the width here.
 */
const frame = (marker: number) => [0xff, marker, 0, 17, 8, 0x0b, 0xb8, 0x0f, 0xa0, 3];
/**
 * The length 8 counts its own two bytes. The bytes 0xff 0xc0 within look like a frame, so a search
 * for that marker, instead of steps by length, would go wrong.
 */
const exif = [0xff, 0xe1, 0, 8, 0xff, 0xc0, 1, 2, 3, 4];
const webp = (kind: string, head: number[]) => file('RIFF', [0, 0, 0, 0], 'WEBP', kind, [0, 0, 0, 0], head);

test.each([
  ['a PNG', file('\x89PNG\r\n\x1a\n', [0, 0, 0, 13], 'IHDR', [0, 0, 0x0f, 0xa0, 0, 0, 0x0b, 0xb8])],
  ['a JPEG', file('\xff\xd8', frame(0xc0))],
  ['a progressive JPEG behind what the camera says of it', file('\xff\xd8', exif, [0xff, 0xff], frame(0xc2))],
  ['a lossy WebP', webp('VP8 ', [0, 0, 0, 0x9d, 0x01, 0x2a, 0xa0, 0x0f, 0xb8, 0x0b])],
  ['a lossless WebP', webp('VP8L', [0x2f, 0x9f, 0xcf, 0xed, 0x02])],
  ['an extended WebP', webp('VP8X', [0, 0, 0, 0, 0x9f, 0x0f, 0, 0xb7, 0x0b, 0])],
])('%s names its size', (_kind, bytes) => {
  expect(imageSize(bytes)).toEqual({ width: 4000, height: 3000 });
});

// The hidden frame would be found if 0xff 0x01 were skipped by the length 4 behind it.
test.each([
  ['a document', file('%PDF-1.7')],
  ['a PNG without a width', file('\x89PNG\r\n\x1a\n', [0, 0, 0, 13], 'IHDR', [0, 0, 0, 0, 0, 0, 0x0b, 0xb8])],
  ['a JPEG that breaks off', file('\xff\xd8', exif)],
  ['a JPEG with a marker that hides its frame', file('\xff\xd8', [0xff, 0x01, 0, 4, 0, 0], frame(0xc0))],
  ['nothing', file('')],
])('%s has none', (_kind, bytes) => {
  expect(imageSize(bytes)).toBeNull();
});
