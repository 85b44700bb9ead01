import { ShownError } from '@/app/http/reply';
import { imageSize, mostMegapixels } from './imageSize';

type Crop = {
  /** The side of the square, in pixels. */
  size?: number;
  /** From 0 to 1. */
  quality?: number;
  /** 1 shows as much of the image as a square can. */
  zoom?: number;
  /** Where the part lies: -100 to 100 from the image's right edge to its left one, and from bottom to top. */
  x?: number;
  y?: number;
};

/** Reads an image file as people see it, turned as the camera says. */
export async function readImage(file: Blob): Promise<HTMLImageElement> {
  const size = imageSize(new Uint8Array(await file.arrayBuffer()));
  if (size && size.width * size.height > mostMegapixels * 1_000_000) {
    throw new ShownError(`This image has more than ${mostMegapixels} megapixels. Choose a smaller one.`);
  }
  const address = URL.createObjectURL(file);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    return image;
  } catch {
    throw new ShownError('This file could not be read as an image. Choose another one.');
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** A small square picture for a profile or a record, whatever the size of the photo. */
export async function cropToSquareJpeg(
  file: Blob,
  { size = 512, quality = 0.84, zoom = 1, x = 0, y = 0 }: Crop = {},
): Promise<Blob> {
  const image = await readImage(file);
  const scale = (size / Math.min(image.naturalWidth, image.naturalHeight)) * zoom;
  const place = (length: number, shift: number) => {
    const spare = Math.max(0, (length - size) / 2);
    return (size - length) / 2 + (shift / 100) * spare;
  };
  const [width, height] = [image.naturalWidth * scale, image.naturalHeight * scale];
  return drawnJpeg({ width: size, height: size, quality }, (surface) =>
    surface.drawImage(image, place(width, x), place(height, y), width, height),
  );
}

type Sheet = { width: number; height: number; quality: number };

/** What is transparent turns white. */
export async function drawnJpeg(
  { width, height, quality }: Sheet,
  draw: (surface: CanvasRenderingContext2D) => void,
): Promise<Blob> {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const surface = canvas.getContext('2d', { alpha: false });
  if (surface) {
    surface.fillStyle = '#fff';
    surface.fillRect(0, 0, width, height);
    draw(surface);
  }
  const jpeg = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', quality));
  if (!surface || !jpeg) throw new ShownError('The selected image could not be compressed.');
  return jpeg;
}
