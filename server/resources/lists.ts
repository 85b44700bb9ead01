import type { SqlValue } from '../core/database.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import type { Call } from '../core/request.ts';

/** The conditions whose values were asked for, each under the name by which its SQL calls the value. */
export function conditionsOf(filters: Record<string, [where: string, value: SqlValue]>) {
  const set = Object.entries(filters).filter(([, [, value]]) => value !== null && value !== '');
  return {
    where: set.map(([, [where]]) => ` AND ${where}`).join(''),
    values: Object.fromEntries(set.map(([name, [, value]]) => [name, value])),
  };
}

/** In SQL: whether the expressions together have every word of the search that is bound as `:q`. */
export const matches = (...expressions: string[]) =>
  `holds_words(concat_ws(' ', ${expressions.join(', ')}), :q)`;

/** In SQL, where only some columns look at the time: SQLite's driver refuses a bound value that has no use. */
export const withTime = ':now IS NOT NULL';

/**
 * In SQL: records of the selected year, and those of earlier ones that are still open. What is lent today with a
 * former year chosen belongs to that one.
 */
export const ofYear = (record: string, open: string) =>
  `(${record}.school_year_id = :year OR (${open} AND ${record}.school_year_id IN (
    SELECT former.id FROM school_years former JOIN school_years chosen ON chosen.id = :year
    WHERE former.start_date < chosen.start_date)))`;

type List = {
  columns: string;
  /** From the FROM to the WHERE and its conditions. */
  from: string;
  orderBy: string;
  values: Record<string, SqlValue>;
};

/** One page of a list, and its place in the whole. */
export function listPage<Row>({ db, query }: Call, { columns, from, orderBy, values }: List, usualSize = 40) {
  const total = db.get<{ n: number }>(`SELECT COUNT(*) AS n ${from}`, values)?.n ?? 0;
  const pagination = pageOf(query, total, usualSize);
  const items = db.all<Row>(`SELECT ${columns} ${from} ORDER BY ${orderBy} ${limitOf(pagination)}`, values);
  return { items, pagination };
}
