import { type CSSProperties, Fragment, type ReactNode } from 'react';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { usePagedRows } from '@/app/ui/usePagedRows';
import './RecordCards.css';

export type CardOf<Row> = {
  colorsOf(row: Row): CSSProperties;
  face(row: Row): ReactNode;
  /** The heading above the rows that share it; rows come in the order of their groups. */
  groupOf?(row: Row): { key: string; label: string };
  /** Whether it belongs to the card before it. */
  isPart?(row: Row): boolean;
};

type Props<Row> = {
  card: CardOf<Row>;
  rows: readonly Row[];
  keyOf(row: Row): string | number;
  page: number;
  onPage(page: number): void;
  onOpen(row: Row): void;
  actions?(row: Row): ReactNode;
};

/** A list of records in pages, each as a card in its colour. */
export function RecordCards<Row>({ card, rows, keyOf, page, onPage, onOpen, actions }: Props<Row>) {
  const shown = usePagedRows(rows, page, 20);
  return (
    <>
      <ul className="record-cards">
        {shown.rows.map((row, index) => {
          const group = card.groupOf?.(row);
          const former = shown.rows[index - 1];
          const isNewGroup = group && (!former || card.groupOf?.(former).key !== group.key);
          return (
            <Fragment key={keyOf(row)}>
              {isNewGroup && (
                <li className="record-cards__group">
                  <h3>{group.label}</h3> <small>Subject color</small>
                </li>
              )}
              <li
                className="record-cards__card"
                data-part={card.isPart?.(row) || undefined}
                style={card.colorsOf(row)}
              >
                <button type="button" className="record-cards__face" onClick={() => onOpen(row)}>
                  {card.face(row)}
                </button>
                {actions?.(row)}
              </li>
            </Fragment>
          );
        })}
      </ul>
      <PaginationBar {...shown} pageSize={20} onChange={onPage} />
    </>
  );
}
