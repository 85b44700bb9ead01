/*
 * Turns the page and per_page of a request into a pagination record, and that record into the
 * LIMIT clause that fetches the same rows.
 */
import { optional, readFields, wholeNumber } from './fields.ts';

/** The part of a list that a request asks for, as the reply's pagination record. */
export function pageOf(query: Record<string, string>, total: number, usualSize = 25) {
  const { page, per_page } = readFields(query, {
    page: optional(wholeNumber(1), 1),
    per_page: optional(wholeNumber(1, 100), usualSize),
  });
  const last_page = Math.max(1, Math.ceil(total / per_page));
  // A page past the end becomes the last: with 30 rows at 25 each, page 9 gives page 2, from 26 to
  // 30.
  const current_page = Math.min(page, last_page);
  const before = (current_page - 1) * per_page;
  const to = Math.min(before + per_page, total);
  return { current_page, last_page, per_page, total, from: total ? before + 1 : 0, to };
}

export const limitOf = ({ current_page, per_page }: ReturnType<typeof pageOf>) =>
  `LIMIT ${per_page} OFFSET ${(current_page - 1) * per_page}`;
