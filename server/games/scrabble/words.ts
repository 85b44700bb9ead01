import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { gunzipSync } from 'node:zlib';
import type { GameLexicon } from '../../../src/games/rules/scrabble/play.ts';

const file = fileURLToPath(new URL('../../../public/scrabble/enable1.txt.gz', import.meta.url));
let words: GameLexicon | null = null;

/** The list that the client has too; it is read when the first word is played. */
export function lexicon(): GameLexicon {
  words ??= new Set(gunzipSync(readFileSync(file)).toString().trim().toUpperCase().split(/\s+/));
  return words;
}
