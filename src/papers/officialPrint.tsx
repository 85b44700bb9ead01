import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { openOwnWindow, refusedWindow } from '@/app/export/ownWindows';
import { paperSize } from '@/app/export/paperFormats';
import { settled } from '@/app/export/settled';
import { cutIntoSheets } from './cutIntoSheets';
import gradeBandStyle from './gradeBands.css?inline';
import letterheadStyle from './letterhead.css?inline';
import windowStyle from './officialPrint.css?inline';
import sheetStyle from './PaperSheet.css?inline';
import paperStyle from './paper.css?inline';

export type OfficialPaper = {
  title: string;
  /** The paper. It knows no context of the screen: what it shows are its properties. */
  body: ReactNode;
  /** The page; a `PaperSheet` brings its own. */
  landscape?: boolean;
  paper?: 'a4' | 'legal';
  /** The blank edge in millimetres. */
  margin?: number;
  /** The paper's own styles, from an import that ends in "?inline". */
  styles?: string;
};

export type OfficialPrint = OfficialPaper & {
  /** A window that was opened during the user's click, while the data was still to be fetched. */
  target?: Window | null;
};

const paperStyles = [windowStyle, paperStyle, sheetStyle, letterheadStyle, gradeBandStyle];

function pageSize(landscape: boolean, paper: OfficialPaper['paper']): string {
  if (!landscape) return 'A4 portrait';
  return paper === 'legal' ? '13in 8.5in' : 'A4 landscape';
}

/** Makes the paper the whole content of an empty page; settles once everything on it is there. */
async function fillPage(
  page: Document,
  { title, body, landscape = true, paper, margin = 3, styles = '' }: OfficialPaper,
): Promise<void> {
  page.open();
  page.write(`<!doctype html>
<html lang="en" translate="no">
<head><meta charset="utf-8"><meta name="google" content="notranslate"><style></style></head>
<body><main class="paper"></main></body>
</html>`);
  page.close();
  page.title = title;
  const style = page.querySelector('style');
  const pageRule = `@page { size: ${pageSize(landscape, paper)}; margin: ${margin}mm; }`;
  if (style) style.textContent = [pageRule, ...paperStyles, styles].join('\n');
  const sheets = page.querySelector('main');
  if (!sheets) return;
  flushSync(() => createRoot(sheets).render(body));
  await settled(sheets);
  const size = paperSize({ paper: landscape && paper === 'legal' ? 'legal' : 'a4', landscape });
  // The sheets are measured as wide as they will be printed.
  sheets.style.width = `${size.width - 2 * margin}mm`;
  cutIntoSheets(sheets, ((size.height - 2 * margin) * 96) / 25.4);
  sheets.style.width = '';
}

const actions =
  '<div class="actions"><button type="button">Print / Save PDF</button><button type="button">Close</button></div>';

/** Shows an official paper in a window of its own and offers to print it. */
export function openOfficialPrint({ target, ...paper }: OfficialPrint): Window {
  const printWindow = target ?? openOwnWindow();
  if (!printWindow) throw new Error(refusedWindow('Allow pop-ups to open the official print view.'));
  // Closed while the data was on its way: the user no longer wants the paper.
  if (printWindow.closed) return printWindow;

  printWindow.opener = null;
  const page = printWindow.document;
  const isComplete = fillPage(page, paper);
  page.body.insertAdjacentHTML('afterbegin', actions);

  const print = () => {
    printWindow.focus();
    printWindow.print();
  };
  const [printButton, closeButton] = page.querySelectorAll('.actions button');
  printButton?.addEventListener('click', print);
  closeButton?.addEventListener('click', () => printWindow.close());
  setTimeout(async () => {
    await isComplete;
    if (!printWindow.closed) print();
  }, 250);
  return printWindow;
}

/** Pictures that many sheets show stand in the page once: two hundred slips would be too much for a phone. */
function shareSeals(page: Document) {
  const rules = new Map<string, string>();
  for (const seal of page.querySelectorAll<HTMLImageElement>('.paper-seal[src]')) {
    const name = rules.get(seal.src) ?? `seal-${rules.size}`;
    rules.set(seal.src, name);
    seal.classList.add(name);
    seal.removeAttribute('src');
  }
  const style = page.createElement('style');
  style.textContent = [...rules].map(([image, name]) => `.${name}{content:url(${image})}`).join('\n');
  page.head.append(style);
}

/** The same paper as a complete page of HTML, which needs nothing from elsewhere: for the Android app's printer. */
export async function officialPage(paper: OfficialPaper): Promise<string> {
  const frame = document.createElement('iframe');
  // Its papers are measured, which those of a hidden frame can't be.
  frame.inert = true;
  frame.style.cssText = 'position: fixed; top: 0; left: -20000px; width: 400mm; height: 400mm';
  document.body.append(frame);
  try {
    const page = frame.contentDocument;
    if (!page) throw new Error('The paper could not be laid out.');
    await fillPage(page, paper);
    shareSeals(page);
    return `<!doctype html>\n${page.documentElement.outerHTML}`;
  } finally {
    frame.remove();
  }
}
