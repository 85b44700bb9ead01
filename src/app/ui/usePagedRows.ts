import { usePrinting } from '@/app/export/usePrinting';
import { paginateRows } from './paginateRows';

/** One page of rows that are all on the client, and the place of its first row; on paper, all rows. */
export function usePagedRows<Row>(rows: readonly Row[], page: number, size: number) {
  const shown = paginateRows(rows, page, size);
  return usePrinting()
    ? { ...shown, rows: [...rows], first: 1 }
    : { ...shown, first: (shown.page - 1) * size + 1 };
}
