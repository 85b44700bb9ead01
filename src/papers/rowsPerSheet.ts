/** In pixels of the paper. */
export type SheetHeights = {
  /** What a sheet has room for. */
  room: number;
  /** All that stands above the first row, on each sheet. */
  head: number;
  rows: readonly number[];
  /** All that stands below the last row: it never begins a sheet without one. */
  tail: number;
};

function fill({ room, head, rows, tail }: SheetHeights): number[] {
  const sheets: number[] = [];
  let count = 0;
  let left = room - head;
  rows.forEach((height, index) => {
    const needed = index === rows.length - 1 ? height + tail : height;
    if (needed > left && count > 0) {
      sheets.push(count);
      count = 0;
      left = room - head;
    }
    count += 1;
    left -= height;
  });
  return [...sheets, count];
}

/** How many rows of a list stand on each of its sheets: as few sheets as it needs, filled about alike. */
export function rowsPerSheet(heights: SheetHeights): number[] {
  let sheets = fill(heights);
  if (sheets.length === 1) return sheets;
  for (let room = heights.room - 5; room > heights.head; room -= 5) {
    const evener = fill({ ...heights, room });
    if (evener.length > sheets.length) break;
    sheets = evener;
  }
  return sheets;
}

/** The rows of each sheet. Those that came after the sheets were measured stand on the last one. */
export function splitRows<Row>(rows: readonly Row[], counts: readonly number[]): Row[][] {
  let from = 0;
  const full = counts.slice(0, -1).map((count) => {
    from += count;
    return rows.slice(from - count, from);
  });
  const sheets = [...full, rows.slice(from)].filter((sheet) => sheet.length > 0);
  return sheets.length > 0 ? sheets : [[]];
}
