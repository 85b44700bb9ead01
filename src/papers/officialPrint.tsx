import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { settled } from '@/app/export/settled';
import gradeBandStyle from './gradeBands.css?inline';
import letterheadStyle from './letterhead.css?inline';
import windowStyle from './officialPrint.css?inline';
import paperStyle from './paper.css?inline';

export type OfficialPrint = {
  title: string;
  /** The paper. It knows no context of the screen: what it shows are its properties. */
  body: ReactNode;
  landscape?: boolean;
  paper?: 'a4' | 'legal';
  /** A window that was opened during the user's click, while the data was still to be fetched. */
  target?: Window | null;
  /** The paper's own styles, from an import that ends in "?inline". */
  styles?: string;
};

function pageSize(landscape: boolean, paper: OfficialPrint['paper']): string {
  if (!landscape) return 'A4 portrait';
  return paper === 'legal' ? '13in 8.5in' : 'A4 landscape';
}

/** Shows an official paper in a window of its own and offers to print it. */
export function openOfficialPrint(options: OfficialPrint): Window {
  const { title, body, landscape = true, paper, target, styles = '' } = options;
  const printWindow = target ?? window.open('', '_blank');
  if (!printWindow) throw new Error('Allow pop-ups to open the official print view.');
  // Closed while the data was on its way: the user no longer wants the paper.
  if (printWindow.closed) return printWindow;

  printWindow.opener = null;
  const page = printWindow.document;
  page.open();
  page.write(`<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><style></style></head>
<body>
<div class="actions"><button type="button">Print / Save PDF</button><button type="button">Close</button></div>
<main class="paper"></main>
</body>
</html>`);
  page.close();
  page.title = title;
  const style = page.querySelector('style');
  const pageRule = `@page { size: ${pageSize(landscape, paper)}; margin: 3mm; }`;
  if (style) {
    style.textContent = [pageRule, windowStyle, paperStyle, letterheadStyle, gradeBandStyle, styles].join(
      '\n',
    );
  }
  const sheets = page.querySelector('main');
  if (sheets) flushSync(() => createRoot(sheets).render(body));

  const print = () => {
    printWindow.focus();
    printWindow.print();
  };
  const [printButton, closeButton] = page.querySelectorAll('.actions button');
  printButton?.addEventListener('click', print);
  closeButton?.addEventListener('click', () => printWindow.close());
  const isComplete = sheets && settled(sheets);
  setTimeout(async () => {
    await isComplete;
    if (!printWindow.closed) print();
  }, 250);
  return printWindow;
}
