/*
 * Shows a loaded list as cards or as a table, or a panel when it failed, is loading or has no
 * rows. Both forms get the same rows, paging and actions through shared props; sorting goes to the
 * table alone. A given card chooses the cards, and columns take precedence over those made from
 * the kind's texts.
 */
import type { ComponentProps } from 'react';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { type CardOf, RecordCards } from './RecordCards';
import { type RowAction, RowActions } from './RowActions';
import { type TextTable, textColumns } from './textColumns';
import type { AnyRecordList } from './useRecordList';

export type ListProps<Row> = {
  list: AnyRecordList;
  rows: readonly Row[];
  keyOf?(row: Row): string | number;
  /** Shows them as cards and not as a table. */
  card?: CardOf<Row>;
  /** What the table shows in place of the four texts, or how it shows them. */
  columns?: RecordColumn<Row>[];
  table?: TextTable<Row> & Pick<ComponentProps<typeof RecordTable<Row>>, 'numbered' | 'groupOf'>;
  onOpen(row: Row): void;
  actionsOf(row: Row): (RowAction<Row> | false)[];
};

/** The records themselves, or what is known in their place. */
export function ListedRecords<Row extends { id: number }>({
  list,
  rows,
  keyOf = ({ id }) => id,
  card,
  columns,
  table,
  onOpen,
  actionsOf,
}: ListProps<Row>) {
  // An error is tested before the data, so a failed load offers its retry instead of a lasting
  // loading panel.
  if (list.error) {
    return (
      <StatePanel type="error" compact message={list.error} onRetry={list.reload} retrying={list.loading} />
    );
  }
  if (!list.data) return <StatePanel compact title={`Loading ${list.title.toLowerCase()}`} />;
  if (rows.length === 0) return <StatePanel type="empty" compact title="No matching records" />;

  // Callers may write a condition in the list, as in mayEdit && action; the false it leaves is
  // dropped here.
  const actionsOn = (row: Row) => actionsOf(row).filter((action) => action !== false);
  const shared = {
    rows,
    keyOf,
    page: list.page,
    onPage: list.setPage,
    onOpen,
    actions: rows.some((row) => actionsOn(row).length > 0)
      ? (row: Row) => (
          <RowActions record={row} list={list} actions={actionsOn(row)} onCard={card !== undefined} />
        )
      : undefined,
  };
  if (card) return <RecordCards {...shared} card={card} />;
  return (
    <RecordTable
      {...shared}
      columns={columns ?? textColumns(list.kind.textsOf, onOpen, table)}
      numbered={table?.numbered}
      groupOf={table?.groupOf}
      sort={list.sort}
      onSort={list.sortBy}
      nameOpens
    />
  );
}
