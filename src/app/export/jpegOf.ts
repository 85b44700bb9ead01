import { setJpegDensity } from './jpegDensity';

type Options = {
  /** Dots per inch: with them the picture opens at its true paper size. */
  dpi?: number;
  quality?: number;
  /** What the user calls the picture, should it fail. */
  name?: string;
  /** Leaves the canvas its memory, for the next picture of a series. */
  keep?: boolean;
};

/** The canvas as a JPEG file. The canvas is emptied, since a poster's pixels take up 140 MB. */
export async function jpegOf(
  canvas: HTMLCanvasElement,
  { dpi = 300, quality = 0.94, name = 'image', keep = false }: Options = {},
): Promise<Blob> {
  const encoded = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality));
  if (!keep) canvas.width = canvas.height = 0;
  if (!encoded) throw new Error(`The ${name} could not be encoded. Please try again.`);
  return new Blob([setJpegDensity(new Uint8Array(await encoded.arrayBuffer()), dpi)], { type: 'image/jpeg' });
}
