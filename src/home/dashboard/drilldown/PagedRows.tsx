import { type ComponentType, memo } from 'react';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { usePagedRows } from '@/app/ui/usePagedRows';
import './drilldownLists.css';

type Props<Row> = {
  label: string;
  titles: readonly string[];
  rows: readonly Row[];
  rowKey: (row: Row) => string | number;
  row: ComponentType<{ row: Row }>;
  /** Stands in the table when there are no rows. */
  none: string;
  page: number;
  onView: (change: { page: number }) => void;
};

const pageSize = 15;

function Table<Row>({ label, titles, rows, rowKey, row: RowView, none, page, onView }: Props<Row>) {
  const shown = usePagedRows(rows, page, pageSize);
  return (
    <>
      <ResponsiveRecordTable aria-label={label}>
        <thead>
          <tr>
            {titles.map((title) => (
              <th key={title}>{title}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {shown.rows.map((row) => (
            <RowView key={rowKey(row)} row={row} />
          ))}
          {shown.total === 0 && (
            <tr>
              <td colSpan={titles.length}>{none}</td>
            </tr>
          )}
        </tbody>
      </ResponsiveRecordTable>
      <PaginationBar {...shown} pageSize={pageSize} onChange={(next) => onView({ page: next })} />
    </>
  );
}

/** A page of the records behind a figure. It isn't drawn again before there are other rows to show. */
export const PagedRows = memo(Table) as typeof Table;
