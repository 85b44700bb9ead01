import { useState } from 'react';
import { type SortValue, sortRowsBy } from '../rules/sortRows';

type Sort = { key: number; direction: 'asc' | 'desc' };

/** The order of a table by the place of its columns; before any is chosen, by the value given here. */
export function useSort<Row>(columns: ((row: Row) => SortValue)[], first: (row: Row) => SortValue) {
  const [sort, setSort] = useState<Sort>({ key: -1, direction: 'desc' });
  return {
    sort,
    onSort: (key: number) =>
      setSort({ key, direction: sort.key === key && sort.direction === 'asc' ? 'desc' : 'asc' }),
    sorted: (rows: readonly Row[]) => sortRowsBy(rows, columns[sort.key] ?? first, sort.direction),
  };
}
