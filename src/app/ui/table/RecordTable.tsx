import { Fragment, type ReactNode } from 'react';
import { Checkbox } from '@/app/ui/Checkbox';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { type LoadPart, useWholeList } from '@/app/ui/useWholeList';
import { DirectorySortHeader, type SortState } from './DirectorySortHeader';
import type { Reading } from './heldRows';
import { OpenableRow } from './OpenableRow';
import { ResponsiveRecordTable } from './ResponsiveRecordTable';
import { useHeldRows, useHeldSizes } from './useHeldRows';

export type RecordColumn<Row> = {
  label: string;
  cell(row: Row): ReactNode;
  className?: string;
  /** The heading sorts by it, under its place or the number given; what sorting means is the owner's. */
  sorts?: boolean | number;
  /** Nothing that paper could use, such as buttons. */
  screenOnly?: boolean;
  /** On a phone the row's card begins with it, and not with the first column. */
  leadsCard?: boolean;
};

type Selection<Row> = {
  /** What a tick means, in place of "Select". */
  label?: string;
  selected: ReadonlySet<string>;
  onChange(selected: Set<string>): void;
  /** What a screen reader says of the row's box. */
  nameOf(row: Row): string;
  canSelect?(row: Row): boolean;
};

type Props<Row> = {
  /** The table's name, where no heading above it tells it. */
  label?: string;
  columns: RecordColumn<Row>[];
  /** All rows, or those of the page when the server pages and says how many there are. */
  rows: readonly Row[];
  total?: number;
  /** Of `useLoad`, for a list that a decision about a row changes: until somebody asks for another one, no row moves. */
  reading?: Reading;
  /** Loads the other pages from the server, for paper. */
  load?: LoadPart<NoInfer<Row>>;
  keyOf(row: NoInfer<Row>): string | number;
  page?: number;
  /** Without it all rows are shown. */
  onPage?(page: number): void;
  pageSize?: number;
  /** Other rows are on their way. */
  busy?: boolean;
  /** The heading above the rows that share it, such as MALE; rows come in the order of their groups. */
  groupOf?(row: NoInfer<Row>): string;
  /** In place of the group's name, where more is to be said of it. */
  groupHeading?(row: Row): ReactNode;
  sort?: SortState;
  onSort?(column: number): void;
  /** A press on the row, beside its own buttons. */
  onOpen?(row: Row): void;
  /** Without it, all rows open. */
  canOpen?(row: Row): boolean;
  /** The name in the row is a link or button that opens it too: the keyboard needs no second stop. */
  nameOpens?: boolean;
  /** Each row begins with its number in the whole list. */
  numbered?: boolean;
  selection?: Selection<Row>;
  /** The last column. */
  actions?(row: Row): ReactNode;
  /** What stands in place of an empty list; a text stands in the table itself. */
  empty?: { title?: string; message?: string } | string;
  className?: string;
};

/** A list of records in pages, with its columns as data. On a phone each row is a card. */
export function RecordTable<Row>({
  label: name,
  columns,
  rows,
  total,
  reading,
  load,
  keyOf,
  page = 1,
  onPage,
  pageSize = onPage ? 20 : rows.length,
  busy,
  groupOf,
  groupHeading,
  sort,
  onSort,
  onOpen,
  canOpen,
  nameOpens,
  numbered,
  selection,
  actions,
  empty,
  className,
}: Props<Row>) {
  const local = usePagedRows(rows, page, pageSize);
  const served = useWholeList({ shown: { rows, page, pageSize, total: total ?? rows.length }, load });
  const shown = total === undefined ? local : { ...served, page, pages: Math.ceil(total / pageSize), total };
  const { rows: drawn, since } = useHeldRows(reading, {
    rows: shown.rows,
    all: total === undefined ? rows : undefined,
    keyOf,
    hasFormerPage: shown.page > 1,
    hasNextPage: shown.page < shown.pages,
  });
  const body = useHeldSizes(since);
  if (drawn.length === 0 && typeof empty !== 'string') return <StatePanel type="empty" compact {...empty} />;

  const width = columns.length + [selection, actions, numbered].filter(Boolean).length;
  return (
    <>
      <ResponsiveRecordTable className={className} aria-label={name} aria-busy={busy}>
        <thead>
          <tr>
            {numbered && <th aria-label="Row number">#</th>}
            {selection && <th data-label="Select">{selection.label ?? 'Select'}</th>}
            {columns.map(({ label, sorts, screenOnly, leadsCard }, index) =>
              sorts !== undefined && sorts !== false && sort && onSort ? (
                <DirectorySortHeader
                  key={label}
                  label={label}
                  column={sorts === true ? index : sorts}
                  sort={sort}
                  onSort={onSort}
                />
              ) : (
                <th key={label} data-print={screenOnly && 'hide'} data-leads={leadsCard}>
                  {label}
                </th>
              ),
            )}
            {actions && <th data-print="hide">Actions</th>}
          </tr>
        </thead>
        <tbody ref={body}>
          {drawn.map(({ row, gone }, index) => {
            const group = groupOf?.(row);
            const former = drawn[index - 1]?.row;
            const isNewGroup = group && (former === undefined || groupOf?.(former) !== group);
            return (
              <Fragment key={keyOf(row)}>
                {isNewGroup && (
                  <tr>
                    <th colSpan={width} scope="rowgroup">
                      {groupHeading?.(row) ?? group}
                    </th>
                  </tr>
                )}
                <RecordRow
                  tabIndex={nameOpens ? -1 : 0}
                  // Who has left is shown as they were: no form or slip may begin with that.
                  onOpen={onOpen && !gone && canOpen?.(row) !== false ? () => onOpen(row) : undefined}
                >
                  {numbered && <td>{shown.first + index}</td>}
                  {selection && (
                    <td>
                      <SelectionBox
                        row={row}
                        id={String(keyOf(row))}
                        selection={selection}
                        disabled={gone !== undefined && !selection.selected.has(String(keyOf(row)))}
                      />
                    </td>
                  )}
                  {columns.map(({ label, cell, className: column, screenOnly }) => (
                    <td key={label} className={column} data-print={screenOnly && 'hide'}>
                      {cell(row)}
                    </td>
                  ))}
                  {actions && (
                    <td data-print="hide" data-gone={gone}>
                      {actions(row)}
                    </td>
                  )}
                </RecordRow>
              </Fragment>
            );
          })}
          {drawn.length === 0 && (
            <tr>
              <td colSpan={width}>{String(empty)}</td>
            </tr>
          )}
        </tbody>
      </ResponsiveRecordTable>
      {onPage && (
        <PaginationBar
          page={shown.page}
          pages={shown.pages}
          total={shown.total}
          pageSize={pageSize}
          onChange={onPage}
        />
      )}
      {served.notice}
    </>
  );
}

type RowProps = { tabIndex: number; onOpen?: () => void; children: ReactNode };

const RecordRow = ({ onOpen, tabIndex, children }: RowProps) =>
  onOpen ? (
    <OpenableRow tabIndex={tabIndex} onOpen={onOpen}>
      {children}
    </OpenableRow>
  ) : (
    <tr>{children}</tr>
  );

type BoxProps<Row> = { row: Row; id: string; selection: Selection<Row>; disabled: boolean };

function SelectionBox<Row>({ row, id, selection, disabled }: BoxProps<Row>) {
  const { label = 'Select', selected, onChange, nameOf, canSelect } = selection;
  function toggle() {
    const next = new Set(selected);
    if (!next.delete(id)) next.add(id);
    onChange(next);
  }
  return (
    <Checkbox
      label=""
      aria-label={`${label} ${nameOf(row)}`}
      value={selected.has(id)}
      disabled={disabled || canSelect?.(row) === false}
      onChange={toggle}
    />
  );
}
