import { useLayoutEffect, useRef, useState } from 'react';
import { useTypeface } from '@/app/export/useTypeface';
import { rowsPerSheet, type SheetHeights } from './rowsPerSheet';

const listedRow = '[data-listed]';

/** Copies outside of a preview look as they do on paper. */
function heightsOnPaper(sheets: readonly HTMLElement[], rowCount: number): SheetHeights {
  const studio = document.createElement('div');
  studio.style.cssText = 'position: absolute; top: 0; left: 0; visibility: hidden';
  studio.inert = true;
  studio.append(...sheets.map((sheet) => sheet.cloneNode(true)));
  document.body.append(studio);
  const copies = [...studio.children] as HTMLElement[];
  // Rounded up, a full sheet would run on to an empty one.
  const room = Number.parseFloat(copies[0] ? getComputedStyle(copies[0]).minHeight : '') - 2;
  // Rows that share the sheet are measured before they do.
  for (const copy of copies) copy.style.minHeight = '0';
  const rows = [...studio.querySelectorAll(listedRow)].slice(0, rowCount);
  const heightOf = (element: Element) => element.getBoundingClientRect().height;
  const heads = copies.flatMap((copy) => {
    const first = copy.querySelector(listedRow);
    return first ? first.getBoundingClientRect().top - copy.getBoundingClientRect().top : [];
  });
  const last = rows.at(-1);
  const end = last?.closest('.paper-sheet')?.lastElementChild?.getBoundingClientRect().bottom ?? 0;
  // A group that begins within a sheet has a row with its name.
  const groupHeight = Math.max(0, ...[...studio.querySelectorAll('.group')].map(heightOf));
  const heights = {
    room,
    head: Math.max(0, ...heads) + groupHeight,
    rows: rows.map(heightOf),
    tail: last ? end - last.getBoundingClientRect().bottom : 0,
  };
  studio.remove();
  return heights;
}

/**
 * For a form whose list may be longer than its page, so that each `PaperSheet` has its own head and number: how many of
 * the rows, which bear `data-listed`, stand on each sheet. `listed` is what they show.
 */
export function useSheetParts(listed: readonly unknown[]) {
  const sheets = useRef<HTMLDivElement>(null);
  const hasTypeface = useTypeface();
  const [parts, setParts] = useState<number[]>([]);
  useLayoutEffect(() => {
    const all = [...(sheets.current?.querySelectorAll<HTMLElement>('.paper-sheet') ?? [])];
    // Other letters break the lines elsewhere: whoever prints now waits until the list is cut by those of the paper.
    for (const sheet of all) sheet.setAttribute('aria-busy', String(!hasTypeface));
    const found = all.filter((sheet) => sheet.querySelector(listedRow));
    const next = found.length > 0 ? rowsPerSheet(heightsOnPaper(found, listed.length)) : [];
    setParts((last) => (String(last) === String(next) ? last : next));
  }, [listed, hasTypeface]);
  return { sheets, parts };
}
