/** A2 landscape at 300 dots per inch. */
export const a2ExportSize = { width: 7016, height: 4961, density: 300 };

const startOfImage = [0xff, 0xd8];
const jfifName = [0x4a, 0x46, 0x49, 0x46, 0x00];
const dotsPerInch = 1;

function startsWith(bytes: Uint8Array, at: number, expected: number[]): boolean {
  // Past the end `bytes` gives undefined, so input that is too short simply doesn't match.
  return expected.every((value, index) => bytes[at + index] === value);
}

/** Stamps a JPEG with its resolution, so that it opens at its true paper size. The input stays as it is. */
export function setJpegDensity(jpeg: Uint8Array, dpi = a2ExportSize.density): Uint8Array<ArrayBuffer> {
  if (!startsWith(jpeg, 0, startOfImage)) throw new Error('Invalid JPEG image.');
  // High byte first, as JPEG stores numbers; two bytes hold at most 65535.
  const density = [dpi >> 8, dpi & 0xff];
  // The copy has a buffer of its own, so offsets in `view` agree with `copy` even if `jpeg` is a
  // part of a larger buffer.
  const copy = new Uint8Array(jpeg);
  const view = new DataView(copy.buffer);
  for (let at = 2; at + 4 < copy.length && copy[at] === 0xff; ) {
    const marker = copy[at + 1];
    const length = view.getUint16(at + 2);
    const isScanOrEnd = marker === 0xda || marker === 0xd9;
    // Scan data has no length to step over, and a length below 2 can't even cover its own two
    // bytes.
    if (isScanOrEnd || length < 2 || at + 2 + length > copy.length) break;
    if (marker === 0xe0 && length >= 16 && startsWith(copy, at + 4, jfifName)) {
      // Marker, length, name and version take 2 + 2 + 5 + 2 = 11 bytes before the unit.
      copy.set([dotsPerInch, ...density, ...density], at + 11);
      return copy;
    }
    at += 2 + length;
  }
  // The length of 16 leaves out the marker; the last two zeros mean no thumbnail.
  const segment = [0xff, 0xe0, 0, 16, ...jfifName, 1, 1, dotsPerInch, ...density, ...density, 0, 0];
  const stamped = new Uint8Array(jpeg.length + segment.length);
  stamped.set([...startOfImage, ...segment]);
  stamped.set(jpeg.subarray(2), 2 + segment.length);
  return stamped;
}
