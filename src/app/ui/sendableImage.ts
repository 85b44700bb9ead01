import { ShownError } from '@/app/http/reply';
import { drawnJpeg, readImage } from './cropToSquareJpeg';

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
  const scale = Math.min(1, longestSide / Math.max(image.naturalWidth, image.naturalHeight));
  const width = Math.round(image.naturalWidth * scale);
  const height = Math.round(image.naturalHeight * scale);
  const jpeg = await drawnJpeg({ width, height, quality: 0.84 }, (surface) =>
    surface.drawImage(image, 0, 0, width, height),
  );
  if (jpeg.size > most)
    throw new ShownError(`This image is larger than ${mostMegabytes} MB. Choose a smaller one.`);
  return new File([jpeg], file.name.replace(/(\.\w+)?$/, '.jpg'), {
    type: jpeg.type,
    lastModified: file.lastModified,
  });
}
