import { downloadFile } from './download';
import { a2ExportSize, setJpegDensity } from './jpegDensity';
import './attendance-export.css';

type ExportOptions = { orientation?: 'landscape' | 'portrait'; fit?: 'a2' | 'content' };

/** About 10 mm on every side of an A2 sheet. */
const margins = 2 * 118;

export function a2ImageFileName(title?: string | null): string {
  const fallback = 'attendance-calendar';
  const name = (title || fallback)
    .normalize('NFKC')
    .replace(/[^\p{L}\p{N}._-]+/gu, '-')
    .replace(/^-+|-+$/g, '');
  return `${[...name].slice(0, 160).join('') || fallback}-a2.jpg`;
}

/** The largest scale at which a view of this size fits the sheet within its margins. */
export function a2Scale(sheet: { width: number; height: number }, width: number, height: number): number {
  return Math.min((sheet.width - margins) / width, (sheet.height - margins) / height);
}

function copyForExport(element: HTMLElement, width: number): HTMLElement {
  const copy = element.cloneNode(true) as HTMLElement;
  copy.classList.add('attendance-export');
  copy.setAttribute('aria-hidden', 'true');
  copy.inert = true;
  for (const part of copy.querySelectorAll('[id]')) part.removeAttribute('id');
  const navigation = '[data-calendar-export-ignore], .student-calendar-navigation button';
  for (const part of copy.querySelectorAll(navigation)) part.remove();
  Object.assign(copy.style, {
    position: 'fixed',
    top: '0',
    left: '-20000px',
    width: `${width}px`,
    maxWidth: 'none',
    maxHeight: 'none',
    height: 'auto',
    margin: '0',
    overflow: 'visible',
    background: '#fff',
  });
  return copy;
}

function encode(canvas: HTMLCanvasElement): Promise<Blob> {
  return new Promise((resolve, reject) =>
    canvas.toBlob(
      (blob) =>
        blob ? resolve(blob) : reject(new Error('The A2 image could not be encoded. Please try again.')),
      'image/jpeg',
      0.96,
    ),
  );
}

/** Downloads a part of the page as one print-ready image: on an A2 sheet, or at its own size. */
export async function exportNodeAsJpeg(
  element: HTMLElement,
  title: string,
  { orientation = 'landscape', fit = 'a2' }: ExportOptions = {},
): Promise<void> {
  const { toCanvas } = await import('html-to-image');
  await document.fonts.ready;
  const portrait = orientation === 'portrait';
  const sheet = portrait
    ? { width: a2ExportSize.height, height: a2ExportSize.width }
    : { width: a2ExportSize.width, height: a2ExportSize.height };
  const ownSize = fit === 'content';
  const copy = copyForExport(element, ownSize ? element.offsetWidth : portrait ? 1120 : 1600);
  document.body.append(copy);
  const output = document.createElement('canvas');
  let drawn: HTMLCanvasElement | null = null;
  try {
    const width = copy.offsetWidth;
    const height = copy.scrollHeight;
    drawn = await toCanvas(copy, {
      width,
      height,
      backgroundColor: '#fff',
      pixelRatio: ownSize ? 3 : a2Scale(sheet, width, height),
      style: { position: 'static', top: '0', left: '0', margin: '0' },
    });
    output.width = ownSize ? drawn.width : sheet.width;
    output.height = ownSize ? drawn.height : sheet.height;
    const context = output.getContext('2d');
    if (!context) throw new Error('Your browser could not prepare the A2 image.');
    context.fillStyle = '#fff';
    context.fillRect(0, 0, output.width, output.height);
    context.drawImage(drawn, (output.width - drawn.width) / 2, (output.height - drawn.height) / 2);
    const jpeg = setJpegDensity(new Uint8Array(await (await encode(output)).arrayBuffer()));
    downloadFile(new Blob([jpeg], { type: 'image/jpeg' }), a2ImageFileName(title));
  } finally {
    copy.remove();
    // Frees the pixels at once: an A2 canvas holds 35 million of them.
    for (const canvas of [drawn, output]) if (canvas) canvas.width = canvas.height = 0;
  }
}
