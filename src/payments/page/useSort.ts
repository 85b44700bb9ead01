import { useState } from 'react';
import { type Direction, type SortValue, sortRowsBy } from '../rules/sortRows';

type ValueIn<Row> = (row: Row) => SortValue;

/** The order of a table by the place of its columns. It begins with a column, or with a value that has none. */
export function useSort<Row>(
  columns: ValueIn<Row>[],
  first: number | ValueIn<Row>,
  firstDirection: Direction = 'desc',
) {
  const [sort, setSort] = useState({
    key: typeof first === 'number' ? first : -1,
    direction: firstDirection,
  });
  const valueIn = columns[sort.key] ?? (typeof first === 'number' ? () => 0 : first);
  return {
    sort,
    onSort: (key: number) =>
      setSort({ key, direction: sort.key === key && sort.direction === 'asc' ? 'desc' : 'asc' }),
    sorted: (rows: readonly Row[]) => sortRowsBy(rows, valueIn, sort.direction),
  };
}
