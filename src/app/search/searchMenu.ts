import type { SearchResult } from './api';

/** The menu entries that hold every word of the query, before what the server found. */
export function withMenuMatches(
  query: string,
  menu: readonly SearchResult[],
  found: readonly SearchResult[],
): SearchResult[] {
  const terms = query.toLowerCase().split(/\s+/).filter(Boolean);
  const matches = menu.filter(({ title, subtitle, path }) => {
    const text = [title, subtitle ?? '', path].join(' ').toLowerCase();
    return terms.every((term) => text.includes(term));
  });
  const all = [...matches, ...found];
  const keyOf = ({ path, title }: SearchResult) => JSON.stringify([path, title]);
  return [...new Map([...all].reverse().map((result) => [keyOf(result), result])).values()].reverse();
}
