/*
 * Maps each game kind to its display name; the Record type makes the compiler demand an entry for
 * every GameKind.
 */
import type { GameKind } from './table/types';

export const gameNames: Record<GameKind, string> = {
  scrabble: 'Scrabble',
  chess: 'Chess',
  generals: 'Game of the Generals',
  'battle-generals': 'Battle of the Generals',
  dama: 'Dama',
  damath: 'Damath',
};
