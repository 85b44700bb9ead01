/** A phone can't hold more: decoded, a picture takes 4 MB for each. */
export const mostMegapixels = 50;

type Size = { width: number; height: number };

/**
 * The width and height that the head of a PNG, JPEG or WebP file names, before anything of it is decoded: 75 kB can hold
 * a picture that fills the memory. Null when they can't be read.
 */
export function imageSize(bytes: Uint8Array): Size | null {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const says = (text: string, at: number) =>
    [...text].every((letter, index) => bytes[at + index] === letter.charCodeAt(0));
  try {
    if (says('\x89PNG', 0) && says('IHDR', 12)) return sized(view.getUint32(16), view.getUint32(20));
    if (says('\xff\xd8', 0)) return jpegSize(view);
    if (says('RIFF', 0) && says('WEBP', 8)) return webpSize(view, (kind) => says(kind, 12));
  } catch {
    // It breaks off within its head.
  }
  return null;
}

const sized = (width: number, height: number): Size | null => (width && height ? { width, height } : null);

/**
 * The segments of a JPEG come one after another until the frame's, which has the size. What a browser would pass over in
 * another way than this is refused, or a small frame could hide a large one.
 */
function jpegSize(view: DataView): Size | null {
  for (let at = 2; view.getUint8(at) === 0xff; ) {
    const marker = view.getUint8(at + 1);
    const hasLength = marker >= 0xc0 && !(marker >= 0xd0 && marker <= 0xda);
    if (!hasLength) return null;
    const isFrame = marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return sized(view.getUint16(at + 7), view.getUint16(at + 5));
    // Any number of filling bytes may stand before a marker.
    at += marker === 0xff ? 1 : 2 + view.getUint16(at + 2);
  }
  return null;
}

function webpSize(view: DataView, isKind: (kind: string) => boolean): Size | null {
  if (isKind('VP8X')) {
    const side = (at: number) => 1 + view.getUint16(at, true) + (view.getUint8(at + 2) << 16);
    return sized(side(24), side(27));
  }
  if (isKind('VP8L')) {
    const bits = view.getUint32(21, true);
    return sized(1 + (bits & 0x3fff), 1 + ((bits >> 14) & 0x3fff));
  }
  return isKind('VP8 ') ? sized(view.getUint16(26, true) & 0x3fff, view.getUint16(28, true) & 0x3fff) : null;
}
