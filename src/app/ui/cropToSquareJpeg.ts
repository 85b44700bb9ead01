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
  const canvas = document.createElement('canvas');
  canvas.width = size;
  canvas.height = size;
  const surface = canvas.getContext('2d', { alpha: false });
  const scale = (size / Math.min(image.naturalWidth, image.naturalHeight)) * zoom;
  const place = (length: number, shift: number) => {
    const spare = Math.max(0, (length - size) / 2);
    return (size - length) / 2 + (shift / 100) * spare;
  };
  const [width, height] = [image.naturalWidth * scale, image.naturalHeight * scale];
  if (surface) {
    surface.fillStyle = '#fff';
    surface.fillRect(0, 0, size, size);
    surface.drawImage(image, place(width, x), place(height, y), width, height);
  }
  return jpegOfCanvas(canvas, quality);
}

async function jpegOfCanvas(canvas: HTMLCanvasElement, quality: number): Promise<Blob> {
  const jpeg = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', quality));
  if (!jpeg) throw new ShownError('The selected image could not be compressed.');
  return jpeg;
}

/** The server takes no larger one. */
const mostMegabytes = 5;
const longestSide = 2_400;
const sendable = new WeakMap<File, Promise<File>>();

/**
 * The image as it can be sent: itself, or a smaller one, as many a phone has only large photos. Throws for what is no image.
 * Slow phones take seconds for one: whoever shows it and whoever sends it wait together.
 */
export function sendableImage(file: File): Promise<File> {
  const known = sendable.get(file) ?? withinSize(file);
  sendable.set(file, known);
  return known;
}

async function withinSize(file: File): Promise<File> {
  const image = await readImage(file);
  const most = mostMegabytes * 1024 * 1024;
  if (file.size <= most) return file;
  const { naturalWidth: width, naturalHeight: height } = image;
  const scale = Math.min(1, longestSide / Math.max(width, height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  const surface = canvas.getContext('2d', { alpha: false });
  if (surface) {
    surface.fillStyle = '#fff';
    surface.fillRect(0, 0, canvas.width, canvas.height);
    surface.drawImage(image, 0, 0, canvas.width, canvas.height);
  }
  const jpeg = await jpegOfCanvas(canvas, 0.84);
  if (jpeg.size > most)
    throw new ShownError(`This image is larger than ${mostMegabytes} MB. Choose a smaller one.`);
  return new File([jpeg], file.name.replace(/(\.\w+)?$/, '.jpg'), {
    type: jpeg.type,
    lastModified: file.lastModified,
  });
}
