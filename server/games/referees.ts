/*
 * Ties each kind of game to its referee, so that shared code can look one up or go through all
 * kinds.
 */
import type { GameKind } from '../../src/games/table/types.ts';
import { battleReferee } from './battle/referee.ts';
import { chessReferee } from './chess/referee.ts';
import { damaReferee } from './dama/referee.ts';
import { generalsReferee } from './generals/referee.ts';
import { scrabbleReferee } from './scrabble/referee.ts';
import type { Referee } from './table/referee.ts';

// biome-ignore lint/suspicious/noExplicitAny: each referee knows the shape of its own games
const referees: Record<GameKind, Referee<any>> = {
  scrabble: scrabbleReferee,
  chess: chessReferee,
  generals: generalsReferee,
  'battle-generals': battleReferee,
  dama: damaReferee('dama'),
  damath: damaReferee('damath'),
};

/**
 * The record must have an entry for each kind, so its keys are the full list; Object.keys gives
 * plain strings, hence the cast.
 */
export const gameKinds = Object.keys(referees) as GameKind[];

export const refereeOf = (kind: GameKind): Referee<unknown> => referees[kind];
