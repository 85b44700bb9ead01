import type { jsPDF } from 'jspdf';
import { downloadFile } from '@/app/export/download';
import { type PageCut, pageCuts } from './pageCuts';
import './exportSheetsPdf.css';

type Options = {
  /** Width and height in millimetres. */
  format?: [number, number] | 'a3';
  /** The width in pixels at which the sheets are laid out. */
  width?: number;
};

type ToCanvas = typeof import('html-to-image').toCanvas;

const margin = 5;
const pixelRatio = 1.5;

/**
 * Downloads the sheets as one landscape PDF; each begins on a page of its own. They are drawn from copies at the end of
 * the page, so their styles must not depend on the frame around them.
 */
export async function exportSheetsPdf(
  selector: string,
  fileName: string,
  { format = [330.2, 215.9], width = 1120 }: Options = {},
): Promise<void> {
  const sheets = [...document.querySelectorAll<HTMLElement>(selector)];
  if (sheets.length === 0) throw new Error('The report is not ready to download.');
  const [{ toCanvas }, { jsPDF }] = await Promise.all([import('html-to-image'), import('jspdf')]);
  await document.fonts.ready;
  const paper = format === 'a3' ? [420, 297] : format;
  const pdf = new jsPDF({ orientation: 'landscape', unit: 'mm', format: paper, compress: true });
  try {
    for (const [index, sheet] of sheets.entries()) {
      if (index > 0) pdf.addPage(paper, 'landscape');
      addSheet(pdf, paper, await photograph(sheet, width, toCanvas));
    }
    downloadFile(pdf.output('blob'), fileName);
  } catch (failure) {
    const reason = failure instanceof Error ? failure.message : String(failure);
    throw new Error(`PDF generation failed: ${reason}`);
  }
}

type Photograph = { canvas: HTMLCanvasElement; rowBottoms: number[] };

async function photograph(sheet: HTMLElement, width: number, toCanvas: ToCanvas): Promise<Photograph> {
  const holder = document.createElement('div');
  holder.className = 'pdf-export';
  holder.style.width = `${width}px`;
  const copy = sheet.cloneNode(true) as HTMLElement;
  Object.assign(copy.style, {
    width: `${width}px`,
    minHeight: '0',
    maxHeight: 'none',
    height: 'auto',
    margin: '0',
    overflow: 'visible',
    boxShadow: 'none',
    transform: 'none',
  });
  holder.append(copy);
  document.body.append(holder);
  try {
    const { top } = copy.getBoundingClientRect();
    const rowBottoms = [...copy.querySelectorAll('tbody tr')].map((row) =>
      Math.round((row.getBoundingClientRect().bottom - top) * pixelRatio),
    );
    const canvas = await toCanvas(copy, { pixelRatio, backgroundColor: '#fff', cacheBust: true });
    return { canvas, rowBottoms };
  } finally {
    holder.remove();
  }
}

function addSheet(
  pdf: jsPDF,
  [paperWidth = 0, paperHeight = 0]: number[],
  { canvas, rowBottoms }: Photograph,
) {
  const imageWidth = paperWidth - 2 * margin;
  const millimetres = imageWidth / canvas.width;
  const pageHeight = Math.floor((paperHeight - 2 * margin) / millimetres);
  pageCuts(canvas.height, pageHeight, rowBottoms).forEach((cut, index) => {
    if (index > 0) pdf.addPage([paperWidth, paperHeight], 'landscape');
    const image = jpegOf(canvas, cut);
    pdf.addImage(image, 'JPEG', margin, margin, imageWidth, (cut.end - cut.start) * millimetres, '', 'FAST');
  });
}

function jpegOf(canvas: HTMLCanvasElement, { start, end }: PageCut): string {
  const strip = document.createElement('canvas');
  strip.width = canvas.width;
  strip.height = end - start;
  const context = strip.getContext('2d');
  if (!context) throw new Error('Your browser could not prepare the pages.');
  context.drawImage(canvas, 0, -start);
  return strip.toDataURL('image/jpeg', 0.88);
}
