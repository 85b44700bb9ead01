import { useLayoutEffect, useRef } from 'react';
import { usePrinting } from '@/app/export/usePrinting';
import type { Loaded } from '@/app/http/useLoad';
import './heldRows.css';

type Key = string | number;
/** What the rows come from. */
export type Reading = Pick<Loaded<unknown>, 'data' | 'isUnasked'>;

type List<Row> = {
  /** Those of the page, in the order of the list. */
  rows: readonly Row[];
  /** All of them, where the client has them. */
  all?: readonly Row[];
  keyOf: (row: Row) => Key;
  hasNextPage?: boolean;
};

/**
 * What a list shows: `since` stays the same until another list is asked for, `page` are those whom its page has now, `gone`
 * says what became of others.
 */
type Held<Row> = {
  since: object;
  data: unknown;
  page: Key[];
  rows: Map<Key, Row>;
  gone: Map<Key, string>;
};

/**
 * The rows of a list, each where it was seen until the reader asks for another list: somebody may be about to press it.
 * Who has left stays, and new ones come last.
 */
export function heldRows<Row>(
  before: Held<Row> | null,
  { data, isUnasked }: Reading,
  { rows, all = rows, keyOf, hasNextPage = false }: List<Row>,
): Held<Row> {
  const page = rows.map(keyOf);
  const isSame = () =>
    before?.page.length === page.length && before.page.every((key, at) => key === page[at]);
  // Other rows of the same data are those that a filter, a heading or the next page has asked for.
  if (!before || !(before.data === data ? isSame() : isUnasked)) {
    return { since: {}, data, page, rows: new Map(rows.map((row) => [keyOf(row), row])), gone: new Map() };
  }
  const known = new Map(all.map((row) => [keyOf(row), row]));
  // Newer records may have pushed the last ones off the page.
  const end = hasNextPage ? before.page.indexOf(page.at(-1) ?? '') : -1;
  const left = before.page.map((key, at) => [key, end < 0 || at < end ? 'Done' : 'Next page'] as const);
  return {
    since: before.since,
    data,
    page,
    // A `Map` keeps the first place of a key, and its last value.
    rows: new Map(
      [...before.rows, ...rows.map((row) => [keyOf(row), row] as const)].map(([key, row]) => [
        key,
        known.get(key) ?? row,
      ]),
    ),
    gone: new Map([...before.gone, ...left].filter(([key]) => !known.has(key))),
  };
}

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

/** A row that has lost its buttons, or a line, keeps its height: the others would move up. */
export function useHeldHeights(since: object | undefined) {
  const body = useRef<HTMLTableSectionElement>(null);
  const seen = useRef({ since, heights: new WeakMap<HTMLElement, number>() });
  useLayoutEffect(() => {
    const isNew = seen.current.since !== since;
    if (isNew) seen.current = { since, heights: new WeakMap() };
    if (!since) return;
    const { heights } = seen.current;
    for (const row of body.current?.rows ?? []) {
      if (isNew) row.style.height = row.style.minHeight = '';
      const former = heights.get(row) ?? 0;
      heights.set(row, Math.max(former, row.offsetHeight));
      if (row.offsetHeight >= former) continue;
      // A card is no row of a table, where the height is the least one.
      row.style[getComputedStyle(row).display === 'table-row' ? 'height' : 'minHeight'] = `${former}px`;
    }
  });
  return body;
}
