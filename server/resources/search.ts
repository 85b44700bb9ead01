/*
 * Answers one search over library titles, equipment and borrowing requests, and gives the hits
 * back in that order as one list of links. Each of the three searches checks the caller first and
 * yields an empty list where that kind is closed to them, so the lists can simply be joined. The
 * limit holds for each kind by itself, not for the whole.
 */
import type { SearchResult } from '../../src/app/search/api.ts';
import type { finderOf } from '../../src/app/textSearch.ts';
import { anyOf, deskKeepers, holders } from '../core/callers.ts';
import type { Call } from '../core/request.ts';
import { columnsHold } from '../core/wordSearch.ts';
import { fromItems, itemMatches } from './itemRows.ts';
import { keepers } from './items.ts';
import { conditionsOf, matches } from './lists.ts';
import { requestBorrower, requestMatches, requestPage, requestPath } from './requestRows.ts';

const requestReaders = anyOf(deskKeepers, holders('inventory.self.borrow'));

/**
 * `most` is written into the SQL text as the LIMIT rather than bound, so it must stay a number set
 * by the code.
 */
type Search = { asked: string; finds: ReturnType<typeof finderOf>; most: number };
type Named = { id: number; name: string; detail: string | null };

/** Titles of the library, equipment and requests for it: each for whoever can open its page. */
export function findResources(call: Call, search: Search): SearchResult[] {
  return [...findTitles(call, search), ...findItems(call, search), ...findRequests(call, search)];
}

function findTitles({ db, viewer }: Call, { asked, finds, most }: Search): SearchResult[] {
  if (viewer.viewerMode !== 'staff') return [];
  const columns = ['title', 'author', 'isbn', 'accession_number', 'call_number', 'subject_area'];
  const { where, values } = columnsHold(columns, asked);
  const titles = db.all<Named>(
    `SELECT id, title AS name, author AS detail FROM library_books
     WHERE school_id = :school AND is_active = 1 AND ${where} ORDER BY title, id LIMIT ${most}`,
    { school: viewer.school_id, ...values },
  );
  // A title that itself holds the words is linked by its full name, which narrows the list to it.
  // One found by its isbn, say, is linked by the words asked for, since these are what led to it.
  return titles.map((title) => inList('library', '/library', title, finds(title.name) ? title.name : asked));
}

/** The same equipment stands in many rooms: its list names them. */
function findItems({ db, viewer }: Call, { asked, finds, most }: Search): SearchResult[] {
  if (!keepers.include(viewer)) return [];
  // One row for each name: if "Projector" has the ids 4, 9 and 12, the result is 4. With a lone
  // MIN, SQLite takes the category from that same row.
  const items = db.all<Named>(
    `SELECT MIN(i.id) AS id, i.name, c.name AS detail ${fromItems}
     WHERE i.school_id = :school AND i.is_active = 1 AND ${itemMatches}
     GROUP BY i.name ORDER BY i.name LIMIT ${most}`,
    { school: viewer.school_id, q: asked },
  );
  return items.map((item) =>
    inList('inventory_item', '/inventory/items', item, finds(item.name) ? item.name : asked),
  );
}

/** Those that concern the caller. A name alone means the person. */
function findRequests(call: Call, { asked, most }: Search): SearchResult[] {
  if (!requestReaders.include(call.viewer)) return [];
  // Leaves out requests that match through the borrower's name or LRN, even if an item matches as
  // well. Both conditions read the one value bound as :q.
  const conditions = conditionsOf({
    q: [`${requestMatches(asked)} AND NOT ${matches(requestBorrower, 'b.lrn')}`, asked],
  });
  // The empty query keeps the parameters of the search's own address from steering the page of
  // requests.
  return requestPage({ ...call, query: {} }, conditions, most).items.map(
    ({ id, items_summary, borrower_name }) => ({
      type: 'borrowing',
      id,
      title: items_summary || `Request #${id}`,
      subtitle: `${borrower_name} · #${id}`,
      path: requestPath(id),
    }),
  );
}

/**
 * The search has to be encoded: "C# & Java" would otherwise be cut at the # and split at the &.
 */
const inList = (type: string, page: string, { id, name, detail }: Named, search: string): SearchResult => ({
  type,
  id,
  title: name,
  subtitle: detail,
  path: `${page}?q=${encodeURIComponent(search)}`,
});
