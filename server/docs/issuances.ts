/*
 * Serves the list of issuances, their PDFs and the synchronization that brings in new ones. A
 * document is listed once collected_at is set, and its text is searched and quoted only once the
 * first opening has set cached_at. Both stamps stand on the document itself and so hold for all
 * readers. For a list, conditionsOf turns the query into one WHERE clause that serves the counts
 * as well as the rows, and present shapes each row for the answer.
 */
import { holdsWords, plainText } from '../../src/app/textSearch.ts';
import { type Issuance, type IssuanceList, issuanceTypes } from '../../src/docs/issuances/records.ts';
import { Reply, type Routes } from '../core/api.ts';
import { holders, recordKeepers } from '../core/callers.ts';
import type { SqlValue } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import { date, oneOf, optional, readFields } from '../core/fields.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import { type Call, pathId } from '../core/request.ts';
import { columnsHold, wordsOf } from '../core/wordSearch.ts';
import { issuancePdf } from './issuancePdf.ts';

const readers = holders('view_issuances');

export const issuanceRoutes: Routes = {
  'GET /issuances': readers(listIssuances),
  'GET /issuances/:id/pdf': readers(openIssuance),
  'POST /issuances/sync': recordKeepers(collectIssuances),
};

/**
 * A row as the table has it: the two fields that present works out are left out, and the two
 * columns they come from are added.
 */
export type StoredIssuance = Omit<Issuance, 'cached' | 'search_snippet'> & {
  document_text: string;
  cached_at: string | null;
};

const columns = 'id, type, source, title, description, issued_at, source_url, document_text, cached_at';
/** What is known of a document before anyone has opened it stands in the index alone. */
const knownText = 'iif(cached_at IS NULL, NULL, document_text)';

function listIssuances({ db, query }: Call): Reply {
  const { where, values } = conditionsOf(query);
  // Counted before the rows are read, since pageOf needs the total. count(cached_at) skips nulls
  // and so counts the opened documents. A type without a match has no row here and is missing from
  // type_counts.
  const counts = db.all<{ type: string; matching: number; cached: number }>(
    `SELECT type, count(*) AS matching, count(cached_at) AS cached FROM issuances WHERE ${where} GROUP BY type`,
    values,
  );
  const sumOf = (name: 'matching' | 'cached') => counts.reduce((sum, count) => sum + count[name], 0);
  const pagination = pageOf(query, sumOf('matching'), 12);
  const direction = query.sort === 'oldest' ? 'ASC' : 'DESC';
  // Undated documents come last in either direction. The id settles equal dates, so that no row
  // shows up on two pages or on none.
  const rows = db.all<StoredIssuance>(
    `SELECT ${columns} FROM issuances WHERE ${where}
     ORDER BY issued_at IS NULL, issued_at ${direction}, id ${direction} ${limitOf(pagination)}`,
    values,
  );
  const list: IssuanceList = {
    data: { ...pagination, data: rows.map((row) => present(row, query.search)) },
    meta: {
      matching_total: pagination.total,
      cached_total: sumOf('cached'),
      type_counts: Object.fromEntries(counts.map(({ type, matching }) => [type, matching])),
    },
  };
  return new Reply(list);
}

function conditionsOf(query: Record<string, string>) {
  const asked = readFields(query, {
    type: optional(oneOf('all', ...Object.keys(issuanceTypes)), 'all'),
    sort: optional(oneOf('newest', 'oldest')),
    cache: optional(oneOf('all', 'cached', 'not_cached'), 'all'),
    date_from: optional(date),
    date_to: optional(date),
  });
  const found = columnsHold(['title', 'description', knownText], query.search ?? '');
  const values: Record<string, SqlValue> = { ...found.values };
  // This condition holds whatever is asked, so a document that still waits for its synchronization
  // can't be found by any filter.
  const where = ['collected_at IS NOT NULL', found.where];
  const limit = (condition: string, name: string, value: string | null) => {
    if (!value) return;
    where.push(condition);
    values[name] = value;
  };
  limit('type = :type', 'type', asked.type === 'all' ? null : asked.type);
  // Only the day is compared: "2026-09-30T08:00:00+08:00" counts as "2026-09-30" and passes a
  // date_to of that day, which the whole text would not. Undated documents drop out as soon as
  // either limit is set.
  limit('substr(issued_at, 1, 10) >= :from', 'from', asked.date_from);
  limit('substr(issued_at, 1, 10) <= :to', 'to', asked.date_to);
  if (asked.cache !== 'all') where.push(`cached_at IS ${asked.cache === 'cached' ? 'NOT NULL' : 'NULL'}`);
  return { where: where.join(' AND '), values };
}

/**
 * Taking document_text and cached_at out here keeps the full text out of the list. Before the
 * first opening, the snippet can come from the description alone.
 */
function present({ document_text, cached_at, ...issuance }: StoredIssuance, search = ''): Issuance {
  const cached = cached_at !== null;
  const known = [issuance.description ?? '', cached ? document_text : ''].join('\n');
  return { ...issuance, cached, search_snippet: passageWith(search, known) };
}

/** The line that has the most of the words looked for, or null when only the title has them. */
function passageWith(search: string, text: string): string | null {
  const words = wordsOf(search);
  const lines = text.split('\n').map((line) => {
    const plain = plainText(line);
    return { line, found: words.filter((word) => holdsWords(plain, [word])).length };
  });
  // Only a higher count replaces the line held so far, so the first of equal lines wins: for
  // "borrower missing", a line with both words beats an earlier one with one. split gives at least
  // one line, so reduce needs no start value.
  const best = lines.reduce((one, other) => (other.found > one.found ? other : one));
  return best.found > 0 ? best.line : null;
}

function openIssuance(call: Call): Reply {
  const id = pathId(call);
  const row = call.db.get<StoredIssuance>(
    `SELECT ${columns} FROM issuances WHERE id = ? AND collected_at IS NOT NULL`,
    [id],
  );
  if (!row) throw notFound();
  // Later openings keep the time of the first.
  if (!row.cached_at) {
    call.db.run('UPDATE issuances SET cached_at = ? WHERE id = ?', [call.now.toISOString(), id]);
  }
  return new Reply(issuancePdf(row), 200, { 'Content-Type': 'application/pdf' });
}

/** No source can be asked from here: this server has what they will publish, and lists it from its day on. */
function collectIssuances({ db, now }: Call) {
  // julianday compares moments, not texts: issued_at carries the school's offset while now is in
  // UTC, so 08:00+08:00 is due at 00:00Z. An undated document gives null and isn't collected.
  const { changes } = db.run(
    `UPDATE issuances SET collected_at = :now
     WHERE collected_at IS NULL AND julianday(issued_at) <= julianday(:now)`,
    { now: now.toISOString() },
  );
  return { added: changes };
}
