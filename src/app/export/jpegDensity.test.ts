/*
 * Checks the density stamp on hand-made JPEG bytes, and with it the file names and the scale of
 * the A2 export. The segments are put together in different orders, so that each case leads to
 * either the patching or the inserting of a header.
 */
import { expect, test } from 'vitest';
import { scaleOnSheet } from './drawElement';
import { a2ImageFileName } from './exportNodeAsJpeg';
import { setJpegDensity } from './jpegDensity';

const jfif = (units: number, dpi: number[]) => [
  ...[0xff, 0xe0, 0, 16, 0x4a, 0x46, 0x49, 0x46, 0, 1, 2, units],
  ...dpi,
  ...dpi,
  0,
  0,
];
const scan = [0xff, 0xda, 0, 2, 7, 7, 0xff, 0xd9];
const exif = [0xff, 0xe1, 0, 6, 1, 2, 3, 4];
/**
 * Its length of 9 covers itself, the name and the version, so there is no room for a density to
 * patch.
 */
const shortJfif = [0xff, 0xe0, 0, 9, 0x4a, 0x46, 0x49, 0x46, 0, 1, 1];
const newJfif = (dpi: number[]) => {
  const segment = jfif(1, dpi);
  // Byte 10 is the minor version: an inserted header says 1.1, while a patched one keeps its 1.2.
  segment[10] = 1;
  return segment;
};

test.each([
  [
    'patches the density and nothing else',
    [...jfif(0, [0, 1]), ...scan],
    300,
    [...jfif(1, [1, 0x2c]), ...scan],
  ],
  ['inserts a header before Exif data', [...exif, ...scan], 300, [...newJfif([1, 0x2c]), ...exif, ...scan]],
  [
    'leaves a short header alone',
    [...shortJfif, ...scan],
    150,
    [...newJfif([0, 0x96]), ...shortJfif, ...scan],
  ],
])('%s', (_what, segments, dpi, expected) => {
  const input = Uint8Array.from([0xff, 0xd8, ...segments]);
  const before = [...input];
  expect([...setJpegDensity(input, dpi)]).toEqual([0xff, 0xd8, ...expected]);
  expect([...input]).toEqual(before);
});

test('refuses what is no JPEG', () => {
  expect(() => setJpegDensity(Uint8Array.from([0x89, 0x50]))).toThrow('Invalid JPEG image.');
});

test.each([
  ['Grade 7 – Sampaguita / June', 'Grade-7-Sampaguita-June-a2.jpg'],
  ['Niño ñ', 'Niño-ñ-a2.jpg'],
  ['?!?', 'attendance-calendar-a2.jpg'],
  ['', 'attendance-calendar-a2.jpg'],
])('names the image of %j %s', (title, name) => {
  expect(a2ImageFileName(title)).toBe(name);
});

test('fits a tall view on a portrait sheet within its margins', () => {
  // The width decides: (4961 - 236) / 1120 = 4.21875 is less than (7016 - 236) / 1600 = 4.2375.
  expect(scaleOnSheet({ width: 4961, height: 7016, margin: 118 }, 1120, 1600)).toBe(4.21875);
});
