import { breather } from '../../rules/breather';
import type { GameLexicon } from '../../rules/scrabble/play';
import { readWordList } from '../../wordLists';

/** In letters. */
const portion = 20_000;

/** The words that may be played, in capitals. There are so many that a phone takes them in by portions. */
export async function loadGameLexicon(): Promise<GameLexicon> {
  const text = await readWordList('enable1.txt').catch(() => {
    throw new Error('Word list unavailable.');
  });
  const words = new Set<string>();
  const breathe = breather();
  for (let start = 0; start < text.length; ) {
    const lineEnd = text.indexOf('\n', start + portion);
    const end = lineEnd < 0 ? text.length : lineEnd;
    for (const word of text.slice(start, end).toUpperCase().split(/\s+/)) if (word) words.add(word);
    start = end + 1;
    await breathe();
  }
  return words;
}
