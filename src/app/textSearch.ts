type Text = string | null | undefined;

/** What counts in a search, letters and digits: few people type the accents and marks of a name. */
export function plainText(text: string): string {
  return (
    text
      .normalize('NFD')
      .replace(/[\p{M}'’]/gu, '')
      .toLowerCase()
      .replace(/[^\p{L}\p{N}]+/gu, ' ')
      // "De los Reyes" is also written "Delos Reyes".
      .replace(/\bde (la|las|los)\b/g, 'de$1')
      .trim()
  );
}

/** The words to look for. A single letter is an initial, with the space before it: it only counts where a word begins. */
export const searchWords = (search: string): string[] =>
  plainText(search)
    .split(' ')
    .filter(Boolean)
    .map((word) => (/^\p{L}$/u.test(word) ? ` ${word}` : word));

/** Whether a plain text has them all, in whatever order. */
export const holdsWords = (plain: string, words: readonly string[]): boolean =>
  words.every((word) => ` ${plain}`.includes(word));

/** For lists that are narrowed where they are shown: whether the texts of an entry have every word of the search. */
export function finderOf(search: string): (...texts: Text[]) => boolean {
  const words = searchWords(search);
  if (!words.length) return () => !search.trim();
  return (...texts) => holdsWords(plainText(texts.filter(Boolean).join(' ')), words);
}

/** What a list is searched for once a record is corrected: who had found only this one goes on seeing it. */
export function searchAfter<Row extends { id: number }>(
  search: string,
  listed: readonly Row[],
  corrected: Row,
  textsOf: (row: Row) => readonly Text[],
): string {
  const [before] = listed;
  if (!before || listed.some(({ id }) => id !== corrected.id)) return search;
  const isFound = finderOf(search);
  const now = textsOf(corrected);
  const changed = isFound(...now) ? -1 : textsOf(before).findIndex((text) => isFound(text));
  return now[changed] || search;
}
