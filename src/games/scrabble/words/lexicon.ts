import type { GameLexicon } from '../../rules/scrabble/play';
import { readWordList } from '../../wordLists';

/** The words that may be played, in capitals. */
export async function loadGameLexicon(): Promise<GameLexicon> {
  let text: string;
  try {
    text = await readWordList('enable1.txt');
  } catch {
    throw new Error('Word list unavailable.');
  }
  return new Set(text.trim().toUpperCase().split(/\s+/));
}
