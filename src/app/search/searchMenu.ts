import { finderOf, plainText } from '@/app/textSearch';
import type { SearchResult, SearchSuggestion } from './api';
import { everydayWords } from './everydayWords';
import { spelledAlike } from './spelledAlike';

/**
 * The menu entries that hold every word of the query, also in everyday words, and what the server found. Whatever is itself
 * called so comes before what only belongs to a group or stands at an address of that name.
 */
export function withMenuMatches(
  query: string,
  menu: readonly SearchResult[],
  found: readonly SearchResult[],
): SearchResult[] {
  const matches = finderOf(query);
  const alsoCalled = ({ path }: SearchResult) => everydayWords[path];
  const entries = menu.filter((entry) => matches(entry.title, entry.subtitle, entry.path, alsoCalled(entry)));
  const isCalledSo = ({ title }: SearchResult) => matches(title);
  const isKnownSo = (entry: SearchResult) => matches(entry.title, alsoCalled(entry));
  const all = [
    ...entries.filter(isCalledSo),
    ...entries.filter(isKnownSo),
    ...found.filter(isCalledSo),
    ...entries,
    ...found.filter((result) => !isCalledSo(result)),
  ];
  const shown = new Set<string>();
  return all.filter(({ path, title }) => {
    const key = JSON.stringify([path, title]);
    return !shown.has(key) && shown.add(key);
  });
}

/** For a query that finds nothing: what the menu has that is spelled alike, then what the server knows. */
export function withMenuSuggestions(
  query: string,
  menu: readonly SearchResult[],
  known: readonly SearchSuggestion[],
): SearchSuggestion[] {
  const words = menu.map(({ title, path }) => plainText(`${title} ${everydayWords[path] ?? ''}`));
  // As on the server: a text that somebody has pasted is no search.
  const alike = spelledAlike(plainText(query).split(' ', 8), words);
  return [...alike, ...known.filter((suggestion) => suggestion.query !== alike[0]?.query)];
}
