import type { SheetTable } from './pageCuts';

/** Where the rows of a sheet end and its tables stand, `scale` times as large as on the page. */
export function measureSheet(sheet: HTMLElement, scale: number) {
  const { top, height } = sheet.getBoundingClientRect();
  const stretchOf = (element: Element) => {
    const box = element.getBoundingClientRect();
    const pixels = (at: number) => Math.round((at - top) * scale);
    return { start: pixels(box.top), end: pixels(box.bottom) };
  };
  const tables = [...sheet.querySelectorAll('table')].flatMap((table): SheetTable[] =>
    table.tHead ? [{ head: stretchOf(table.tHead), bottom: stretchOf(table).end }] : [],
  );
  return {
    height: Math.round(height * scale),
    rowBottoms: [...sheet.querySelectorAll('tbody tr')]
      .filter((row) => getComputedStyle(row).breakAfter !== 'avoid')
      .map((row) => stretchOf(row).end),
    tables,
  };
}
