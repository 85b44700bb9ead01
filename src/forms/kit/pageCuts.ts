/** A stretch of a sheet, in pixels from its top. */
type Stretch = { start: number; end: number };

/** What a page of a long sheet shows; the head of a table that runs on stands above it again. */
export type PageCut = Stretch & { head?: Stretch };

export type SheetTable = { head: Stretch; bottom: number };

/**
 * Cuts a sheet into pages of at most `pageHeight`, below a table row wherever one ends in the lower part of the page.
 */
export function pageCuts(
  sheetHeight: number,
  pageHeight: number,
  rowBottoms: readonly number[] = [],
  tables: readonly SheetTable[] = [],
): PageCut[] {
  const cuts: PageCut[] = [];
  for (let start = 0; start < sheetHeight; ) {
    const table = tables.find(({ head, bottom }) => start >= head.end && start < bottom);
    const headHeight = table ? table.head.end - table.head.start : 0;
    const repeatsHead = headHeight > 0 && headHeight < pageHeight / 2;
    const room = repeatsHead ? pageHeight - headHeight : pageHeight;
    const full = Math.min(start + room, sheetHeight);
    const earliest = start + 0.55 * room;
    const row = rowBottoms.findLast((bottom) => bottom > earliest && bottom <= full);
    const end = full < sheetHeight ? (row ?? full) : full;
    cuts.push(repeatsHead ? { start, end, head: table?.head } : { start, end });
    start = end;
  }
  return cuts;
}
