import type { Loaded } from '@/app/http/useLoad';

type Key = string | number;
/** What the rows come from. */
export type Reading = Pick<Loaded<unknown>, 'data' | 'isUnasked'>;

export type List<Row> = {
  /** Those of the page, in the order of the list. */
  rows: readonly Row[];
  /** All of them, where the client has them. */
  all?: readonly Row[];
  keyOf: (row: Row) => Key;
  hasFormerPage?: boolean;
  hasNextPage?: boolean;
};

/**
 * What a list shows: `since` stays the same until another list is asked for, `page` are those whom its page has now, `gone`
 * says what became of others.
 */
export type Held<Row> = {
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
  { rows, all, keyOf, hasFormerPage = false, hasNextPage = false }: List<Row>,
): Held<Row> {
  const page = rows.map(keyOf);
  const isSame = () =>
    before?.page.length === page.length && before.page.every((key, at) => key === page[at]);
  // Other rows of the same data are those that a filter, a heading or the next page has asked for.
  if (!before || !(before.data === data ? isSame() : isUnasked)) {
    return { since: {}, data, page, rows: new Map(rows.map((row) => [keyOf(row), row])), gone: new Map() };
  }
  const known = new Map((all ?? rows).map((row) => [keyOf(row), row]));
  // Newer records may have pushed the last ones off the page, and decisions about others the first ones onto the former.
  const end = hasNextPage ? before.page.indexOf(page.at(-1) ?? '') : -1;
  const first = before.page.findIndex((key) => page.includes(key));
  const fateOf = (at: number) => {
    // Where all rows are known, none that is missing is on another page.
    if (all) return 'Done';
    if (end >= 0 && at >= end) return 'Next page';
    return hasFormerPage && (first < 0 || at < first) ? 'Done or moved' : 'Done';
  };
  const left = before.page.map((key, at) => [key, fateOf(at)] as const);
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
