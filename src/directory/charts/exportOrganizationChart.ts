/*
 * Turns a chart element into a poster download. The element is photographed at A1 size after
 * layOut has spread it out, the canvas becomes a JPEG, and that JPEG is either downloaded as it is
 * or handed to pdfOf as its one image.
 */
import { downloadFile } from '@/app/export/download';
import { jpegOf } from '@/app/export/jpegOf';
import { a1Density, a1Sheet } from '@/app/export/paperFormats';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import { spreadOnPaper } from './posterLayout';

export type ChartFile = 'jpeg' | 'pdf';

function layOut(paper: HTMLElement): void {
  const chart = paper.firstElementChild as HTMLElement;
  // Lets the wrapper grow with the width that spreadOnPaper gives the chart inside it.
  paper.style.width = 'max-content';
  spreadOnPaper(chart);
}

/** Downloads the chart as a poster: an A1 sheet, landscape. */
export async function exportOrganizationChart(
  sheet: HTMLElement,
  kind: ChartFile,
  fileName: string,
): Promise<void> {
  const canvas = await photograph(sheet, { sheet: a1Sheet, name: 'chart', prepare: layOut });
  const jpeg = await jpegOf(canvas, { dpi: a1Density, quality: 0.94, name: 'chart' });
  if (kind === 'jpeg') downloadFile(jpeg, `${fileName}-a1.jpg`);
  else downloadFile(await pdfOf([jpeg], { paper: 'a1', landscape: true }), `${fileName}-a1.pdf`);
}
