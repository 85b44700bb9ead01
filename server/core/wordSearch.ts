import { searchWords } from '../../src/app/textSearch.ts';
import type { SqlValue } from './database.ts';

/** More than anyone types; each word looks through every record. */
export const mostWords = 8;

/** These are plain already. Of thousands of records, nothing else is quick to search. */
const isPlain = (column: string) => /\.(search_text|lrn)$/.test(column);

export const wordsOf = (search: string): string[] => searchWords(search).slice(0, mostWords);

/** In SQL: that the columns together hold one word, which is plain itself. */
export function columnsHoldWord(columns: string[], word: string): string {
  const texts = columns.map((column) => (isPlain(column) ? column : `plain_text(${column})`));
  // The empty text gives the first word a space before it, too.
  return `instr(concat_ws(' ', '', ${texts.join(', ')}), ${word})`;
}

/** In SQL: that the columns together hold every word of a search, in whatever order and without accents. */
export function columnsHold(columns: string[], search: string) {
  const words = wordsOf(search);
  if (!words.length) return { where: search.trim() ? 'FALSE' : 'TRUE', values: {} };
  const values: Record<string, SqlValue> = Object.fromEntries(words.map((word, at) => [`word${at}`, word]));
  return { where: words.map((_, at) => columnsHoldWord(columns, `:word${at}`)).join(' AND '), values };
}
