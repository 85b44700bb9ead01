import { finderOf } from '@/app/textSearch';
import type { SearchResult } from './api';

/**
 * The menu entries that hold every word of the query, and what the server found. Whatever is itself called so comes
 * before what only belongs to a group or stands at an address of that name.
 */
export function withMenuMatches(
  query: string,
  menu: readonly SearchResult[],
  found: readonly SearchResult[],
): SearchResult[] {
  const matches = finderOf(query);
  const entries = menu.filter(({ title, subtitle, path }) => matches(title, subtitle, path));
  const isCalledSo = ({ title }: SearchResult) => matches(title);
  const all = [
    ...entries.filter(isCalledSo),
    ...found.filter(isCalledSo),
    ...entries.filter((entry) => !isCalledSo(entry)),
    ...found.filter((result) => !isCalledSo(result)),
  ];
  const shown = new Set<string>();
  return all.filter(({ path, title }) => {
    const key = JSON.stringify([path, title]);
    return !shown.has(key) && shown.add(key);
  });
}
