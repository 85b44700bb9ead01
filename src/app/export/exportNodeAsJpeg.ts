/*
 * Turns an element into a JPEG download: `photograph` draws a copy without its navigation,
 * `jpegOf` encodes and stamps the canvas, and the cleaned title becomes the file name. Fitting to
 * the content replaces the sheet with a fixed scale, and the orientation then has no effect.
 */
import { downloadFile } from './download';
import { a2ExportSize } from './jpegDensity';
import { jpegOf } from './jpegOf';
import { photograph } from './photograph';
import './attendance-export.css';

type ExportOptions = { orientation?: 'landscape' | 'portrait'; fit?: 'a2' | 'content' };

/** About 10 mm at every edge of an A2 sheet. */
const margin = 118;
const name = 'A2 image';

export function a2ImageFileName(title?: string | null): string {
  const fallback = 'attendance-calendar';
  // Composing first keeps "ñ" whole when it comes as a letter and a separate accent, which the
  // next step would turn into a hyphen.
  const stem = (title || fallback)
    .normalize('NFKC')
    .replace(/[^\p{L}\p{N}._-]+/gu, '-')
    .replace(/^-+|-+$/g, '');
  // Spreading cuts between whole code points, never within a surrogate pair. A title like "?!?"
  // leaves nothing and gets the fallback.
  return `${[...stem].slice(0, 160).join('') || fallback}-a2.jpg`;
}

function removeNavigation(copy: HTMLElement) {
  const navigation = '[data-calendar-export-ignore], .student-calendar-navigation button';
  for (const part of copy.querySelectorAll(navigation)) part.remove();
}

/** Downloads a part of the page as one print-ready image: on an A2 sheet, or at its own size. */
export async function exportNodeAsJpeg(
  element: HTMLElement,
  title: string,
  { orientation = 'landscape', fit = 'a2' }: ExportOptions = {},
): Promise<void> {
  const { width, height } = a2ExportSize;
  const onSheet =
    orientation === 'portrait'
      ? { width: 1120, sheet: { width: height, height: width, margin } }
      : { width: 1600, sheet: { width, height, margin } };
  const canvas = await photograph(element, {
    ...(fit === 'content' ? { scale: 3 } : onSheet),
    name,
    className: 'attendance-export',
    prepare: removeNavigation,
  });
  const jpeg = await jpegOf(canvas, { dpi: a2ExportSize.density, quality: 0.96, name });
  downloadFile(jpeg, a2ImageFileName(title));
}
