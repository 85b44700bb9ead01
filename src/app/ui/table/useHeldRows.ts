import { useLayoutEffect, useRef } from 'react';
import { usePrinting } from '@/app/export/usePrinting';
import { type Held, heldRows, type List, type Reading } from './heldRows';
import './heldRows.css';

type Drawn<Row> = { rows: { row: Row; gone?: string }[]; since?: object };

/**
 * The rows to draw, and what became of each that has left: as `data-gone`, it stands in place of their buttons. Paper, and
 * a list without a `reading`, have the rows as they are.
 */
export function useHeldRows<Row>(reading: Reading | undefined, list: List<Row>): Drawn<Row> {
  const held = useRef<Held<Row>>(null);
  if (usePrinting() || !reading) return { rows: list.rows.map((row) => ({ row })) };
  held.current = heldRows(held.current, reading, list);
  const { rows, gone, since } = held.current;
  return { rows: [...rows].map(([key, row]) => ({ row, gone: gone.get(key) })), since };
}

/** A row that loses its buttons keeps its height, and a column its width: the others would move. Another window has its own. */
export function useHeldSizes(since: object | undefined) {
  const body = useRef<HTMLTableSectionElement>(null);
  const seen = useRef({ since, room: 0 });
  const rowsOf = () => [...(body.current?.rows ?? [])];
  const columnsOf = () => [...(body.current?.closest('table')?.tHead?.rows[0]?.cells ?? [])];
  // As they are on the screen until now.
  const widths = since ? columnsOf().map((column) => Math.floor(column.getBoundingClientRect().width)) : [];
  const heights = new Map(since ? rowsOf().map((row) => [row, row.offsetHeight]) : []);
  useLayoutEffect(() => {
    const room = window.innerWidth;
    const isHeld = since !== undefined && seen.current.since === since && seen.current.room === room;
    seen.current = { since, room };
    // A card is no row of a table, where the height is the least one.
    const isTable = isHeld && body.current && getComputedStyle(body.current).display === 'table-row-group';
    columnsOf().forEach((column, at) => {
      column.style.minWidth = isTable ? `${widths[at]}px` : '';
    });
    for (const row of rowsOf()) {
      if (!isHeld) row.style.height = row.style.minHeight = '';
      const former = (isHeld && heights.get(row)) || 0;
      if (former && row.offsetHeight < former) row.style[isTable ? 'height' : 'minHeight'] = `${former}px`;
    }
  });
  return body;
}
