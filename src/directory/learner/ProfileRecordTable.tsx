/*
 * Draws any kind of record as a table from a list of columns, or a compact panel when there are no
 * rows. Callers describe each cell with a function, so the table knows nothing of the row's shape.
 */
import type { ReactNode } from 'react';
import { StatePanel } from '@/app/ui/StatePanel';
import { OpenableRow } from '@/app/ui/table/OpenableRow';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';

/**
 * The label is also the React key of the heading and the cell, so it must be unique within one
 * table.
 */
export type ProfileColumn<Row> = { label: string; value: (row: Row) => ReactNode };

type Props<Row> = {
  columns: ProfileColumn<Row>[];
  rows: readonly Row[];
  /** What stands in place of an empty table. */
  empty: string;
  /**
   * With a handler the rows become OpenableRow; without one they are plain.
   */
  onRowClick?: (row: Row) => void;
};

export function ProfileRecordTable<Row>({ columns, rows, empty, onRowClick }: Props<Row>) {
  if (rows.length === 0) return <StatePanel type="empty" compact title={empty} />;
  return (
    <ResponsiveRecordTable>
      <thead>
        <tr>
          {columns.map(({ label }) => (
            <th key={label}>{label}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row, index) => {
          // Every falsy value becomes a dash, the number 0 included, so a column that must show
          // zero has to return it as text.
          const cells = columns.map(({ label, value }) => <td key={label}>{value(row) || '—'}</td>);
          return onRowClick ? (
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows are only read
            <OpenableRow key={index} onOpen={() => onRowClick(row)}>
              {cells}
            </OpenableRow>
          ) : (
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows are only read
            <tr key={index}>{cells}</tr>
          );
        })}
      </tbody>
    </ResponsiveRecordTable>
  );
}
