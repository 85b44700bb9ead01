type ClientPage<Row> = { rows: Row[]; page: number; pages: number; total: number };

/** One page of rows that are all on the client; a page outside the list becomes the nearest one. */
export function paginateRows<Row>(rows: readonly Row[], page: number, size: number): ClientPage<Row> {
  const pages = Math.max(1, Math.ceil(rows.length / size));
  const shown = Math.min(pages, Math.max(1, page || 1));
  return { rows: rows.slice((shown - 1) * size, shown * size), page: shown, pages, total: rows.length };
}

/** The page numbers that a pager offers; a gap between two of them is wider than 1. */
export function pagerNumbers(current: number, pages: number): number[] {
  const offered = [1, current - 2, current - 1, current, current + 1, current + 2, pages];
  return [...new Set(offered)].filter((page) => page >= 1 && page <= pages).sort((a, b) => a - b);
}
