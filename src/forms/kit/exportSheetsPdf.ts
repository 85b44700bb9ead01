import { downloadFile } from '@/app/export/download';
import { exportInTurn } from '@/app/export/exportInTurn';
import { jpegOf } from '@/app/export/jpegOf';
import { paperSize } from '@/app/export/paperFormats';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import { untilGone } from '@/app/export/settled';
import { ShownError } from '@/app/http/reply';
import { measureSheet } from './measureSheet';
import { type PageCut, pageCuts } from './pageCuts';

type Options = {
  /** Width and height in millimetres. */
  format?: [number, number] | 'a3';
  /** The width in pixels at which the sheets are laid out. */
  width?: number;
  signal?: AbortSignal;
  onProgress?: (sheet: number, sheets: number) => void;
};

const margin = 5;
const pixelRatio = 1.5;

/**
 * Downloads the sheets as one landscape PDF; each begins on a page of its own. They are drawn from copies that bear the
 * class `pdf-export`, by which their styles can leave out what only the screen needs.
 */
export async function exportSheetsPdf(
  selector: string,
  fileName: string,
  { format = [330.2, 215.9], width = 1120, ...progress }: Options = {},
): Promise<void> {
  // Until its letters are here, a list may still need another number of sheets.
  await untilGone(document, `${selector}[aria-busy="true"]`);
  const sheets = [...document.querySelectorAll<HTMLElement>(selector)];
  if (sheets.length === 0) throw new ShownError('The report is not ready to download.');
  const page =
    format === 'a3' ? paperSize({ paper: 'a3', landscape: true }) : { width: format[0], height: format[1] };
  const ratio = (page.height - 2 * margin) / (page.width - 2 * margin);
  try {
    const pages = await exportInTurn(sheets, (sheet) => pagesOf(sheet, width, ratio), progress);
    downloadFile(await pdfOf(pages.flat(), page, { margin }), fileName);
  } catch (failure) {
    if (progress.signal?.aborted) throw failure;
    const reason = failure instanceof Error ? failure.message : String(failure);
    throw new ShownError(`PDF generation failed: ${reason}`);
  }
}

/** Draws a sheet and cuts it into pages whose height is `ratio` times their width. */
async function pagesOf(sheet: HTMLElement, width: number, ratio: number): Promise<Blob[]> {
  let measured: ReturnType<typeof measureSheet> | undefined;
  const canvas = await photograph(sheet, {
    width,
    scale: pixelRatio,
    className: 'pdf-export',
    prepare: (copy) => {
      measured = measureSheet(copy, pixelRatio);
    },
  });
  const { rowBottoms, tables } = measured ?? {};
  const pages: Blob[] = [];
  for (const cut of pageCuts(canvas.height, Math.floor(canvas.width * ratio), rowBottoms, tables)) {
    pages.push(await jpegOf(cutOut(canvas, cut), { dpi: 96 * pixelRatio, quality: 0.88 }));
  }
  canvas.width = canvas.height = 0;
  return pages;
}

function cutOut(sheet: HTMLCanvasElement, { start, end, head }: PageCut): HTMLCanvasElement {
  const headHeight = head ? head.end - head.start : 0;
  const page = document.createElement('canvas');
  page.width = sheet.width;
  page.height = headHeight + end - start;
  const context = page.getContext('2d');
  if (!context) throw new Error('Your browser could not prepare the pages.');
  context.drawImage(sheet, 0, headHeight - start);
  if (head) context.drawImage(sheet, 0, head.start, sheet.width, headHeight, 0, 0, sheet.width, headHeight);
  return page;
}
