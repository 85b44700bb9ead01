import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react';
import './DirectorySortHeader.css';

/** `key` is the index of the sorted column. */
export type SortState = { key: number; direction: 'asc' | 'desc' };

type Props = { label: string; column: number; sort: SortState; onSort: (column: number) => void };

export function DirectorySortHeader({ label, column, sort, onSort }: Props) {
  const direction = sort.key === column ? sort.direction : null;
  const Mark = direction === 'asc' ? ArrowUp : direction === 'desc' ? ArrowDown : ChevronsUpDown;
  const order = direction === 'asc' ? 'ascending' : direction === 'desc' ? 'descending' : 'none';
  return (
    // Read out with every cell below it: that is the column's name, not what its button does.
    <th aria-sort={order} aria-label={label} scope="col">
      <button
        type="button"
        className="plain-button directory-sort-header"
        aria-label={`Sort by ${label}`}
        onClick={() => onSort(column)}
      >
        {label}
        <Mark size={14} aria-hidden />
      </button>
    </th>
  );
}
