/*
 * Turns slips into one PDF and downloads it. The typeface is awaited first, then each slip is
 * rendered, drawn on a shared canvas and encoded as a JPEG, and the images become the pages of an
 * A4 file.
 */
import { downloadFile } from '@/app/export/download';
import { exportInTurn } from '@/app/export/exportInTurn';
import { jpegOf } from '@/app/export/jpegOf';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import { loadTypeface } from '@/app/export/typeface';
import { ShownError } from '@/app/http/reply';
import { SlipSheet, slipPage } from './SlipSheet';
import type { SlipDocument } from './slipDocument';
import { slipPdfFileName } from './slipPdfFileName';

export type SavedPdf = { filename: string; pages: number };

const scale = 1.5;

/** Everything else on a slip is there already. */
async function typefaceInTime(): Promise<void> {
  // This promise never resolves; it can only reject, after 20 seconds. If the typeface wins the
  // race, the later rejection has no effect, as the race is already settled.
  const tooLate = new Promise<never>((_, reject) => {
    const failure = new ShownError('The PDF layout took too long to load.');
    setTimeout(() => reject(failure), 20_000);
  });
  // A typeface that fails to load doesn't stop the export; only one that keeps it waiting too long
  // does.
  await Promise.race([loadTypeface().catch(() => undefined), tooLate]);
}

/** Downloads the slips as one file with a page for each; a longer one is made smaller. */
export async function exportSlipsPdf<Row extends object>(
  slips: readonly SlipDocument<Row>[],
  requestedName = '',
): Promise<SavedPdf> {
  await typefaceInTime();
  // All slips share this canvas, so each must be encoded before the next is drawn.
  const canvas = document.createElement('canvas');
  const draw = async (slip: SlipDocument<Row>) => {
    try {
      await photograph(<SlipSheet slip={slip} />, { width: slipPage.width, scale, canvas });
      // The density grows with the scale, 96 × 1.5 = 144, so the size on paper stays the same: 726
      // × 1.5 = 1089 dots at 144 measure as much as 726 at 96.
      return await jpegOf(canvas, { dpi: 96 * scale, quality: 0.92, keep: true });
    } catch {
      throw new ShownError('The PDF could not be created. Please try again.');
    }
  };
  // Setting the size to zero lets go of the canvas's pixels, after a failure too.
  const pages = await exportInTurn(slips, draw).finally(() => {
    canvas.width = canvas.height = 0;
  });
  const filename = slipPdfFileName(requestedName, slips);
  downloadFile(await pdfOf(pages, { paper: 'a4' }, { margin: slipPage.margin }), filename);
  return { filename, pages: pages.length };
}
