import gradeBandStyle from '@/class-record/gradeBands.css?raw';
import { escapeHtmlText } from './escapeHtml';
import printStyle from './officialPrint.css?raw';
import { paperFontFaces } from './paperFonts';

export type OfficialPrint = {
  title: string;
  /** Goes into the document as it is: its values must have been escaped. */
  body: string;
  landscape?: boolean;
  paper?: 'a4' | 'legal';
  /** A window that was opened during the user's click, while the data was still to be fetched. */
  target?: Window | null;
};

function pageSize(landscape: boolean, paper: OfficialPrint['paper']): string {
  if (!landscape) return 'A4 portrait';
  return paper === 'legal' ? '13in 8.5in' : 'A4 landscape';
}

/** Shows an official paper in a window of its own and offers to print it. */
export function openOfficialPrint({ title, body, landscape = true, paper, target }: OfficialPrint): Window {
  const printWindow = target ?? window.open('', '_blank');
  if (!printWindow) throw new Error('Allow pop-ups to open the official print view.');
  // Closed while the data was on its way: the user no longer wants the paper.
  if (printWindow.closed) return printWindow;

  printWindow.opener = null;
  const page = printWindow.document;
  page.open();
  page.write(`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<title>${escapeHtmlText(title)}</title>
<style>
${paperFontFaces()}
@page { size: ${pageSize(landscape, paper)}; margin: 3mm; }
${printStyle}
${gradeBandStyle}
</style>
</head>
<body>
<div class="actions"><button type="button">Print / Save PDF</button><button type="button">Close</button></div>
${body}
</body>
</html>`);
  page.close();

  const print = () => {
    printWindow.focus();
    printWindow.print();
  };
  const [printButton, closeButton] = page.querySelectorAll('.actions button');
  printButton?.addEventListener('click', print);
  closeButton?.addEventListener('click', () => printWindow.close());
  setTimeout(async () => {
    await page.fonts.ready;
    if (!printWindow.closed) print();
  }, 250);
  return printWindow;
}
