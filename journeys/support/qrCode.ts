/*
 * Reads a QR code from the corner of a JPEG. A browser page decodes the picture, enlarges or
 * shrinks the corner to a fixed square and reduces it to black and white dots, which jsQR then
 * reads; without a readable code the answer is undefined.
 */
import jsQR from 'jsqr';
import type { BrowserContext } from 'playwright';

const side = 600;

/** What the code at the lower right of a picture says, as a phone's camera reads it; it takes up that part of the width. */
export async function codeInPicture(
  device: BrowserContext,
  jpeg: Buffer,
  partOfWidth = 1 / 5,
): Promise<string | undefined> {
  const page = await device.newPage();
  const dots = await page.evaluate(
    async ({ source, side, partOfWidth }) => {
      const picture = new Image();
      picture.src = source;
      await picture.decode();
      const canvas = document.createElement('canvas');
      canvas.width = canvas.height = side;
      const context = canvas.getContext('2d');
      // The part is a square measured by the width: at 1000 × 1400 and a fifth, it is 200 wide and
      // starts at 800, 1200.
      const part = picture.naturalWidth * partOfWidth;
      const corner = [picture.naturalWidth - part, picture.naturalHeight - part] as const;
      context?.drawImage(picture, ...corner, part, part, 0, 0, side, side);
      const pixels = context?.getImageData(0, 0, side, side).data ?? [];
      return Array.from({ length: side * side }, (_, at) => ((pixels[4 * at] ?? 0) < 128 ? '1' : '0')).join(
        '',
      );
    },
    { source: `data:image/jpeg;base64,${jpeg.toString('base64')}`, side, partOfWidth },
  );
  await page.close();
  // Each dot becomes four bytes again, with the fourth, the opacity, at 255 throughout.
  const pixels = Uint8ClampedArray.from({ length: 4 * dots.length }, (_, at) =>
    at % 4 < 3 && dots[Math.floor(at / 4)] === '1' ? 0 : 255,
  );
  return jsQR(pixels, side, side)?.data;
}
