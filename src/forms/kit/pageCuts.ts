/** Where a page of a long sheet begins and ends, in pixels from its top. */
export type PageCut = { start: number; end: number };

/**
 * Cuts a sheet into pages of at most `pageHeight`, below a table row wherever one ends in the lower part of the page.
 */
export function pageCuts(sheetHeight: number, pageHeight: number, rowBottoms: readonly number[]): PageCut[] {
  const cuts: PageCut[] = [];
  for (let start = 0; start < sheetHeight; ) {
    const full = Math.min(start + pageHeight, sheetHeight);
    const earliest = start + 0.55 * pageHeight;
    const row = rowBottoms.findLast((bottom) => bottom > earliest && bottom <= full);
    const end = full < sheetHeight ? (row ?? full) : full;
    cuts.push({ start, end });
    start = end;
  }
  return cuts;
}
