/*
 * Turns a game into the rows and headings of a printed record. Sides become player names, square
 * numbers become names such as E7, and a rank that the viewer wasn't given is printed as a hidden
 * piece.
 */
import type { AuthUser } from '@/app/session/types';
import { PrintedGameRecord } from '../print/PrintedGameRecord';
import { schoolOf } from '../print/schoolOf';
import { nameOfSide } from '../table/nameOfSide';
import type { GeneralsGame } from './api';
import { rankName, squareIn } from './texts';

/** The game on the screen, as its paper has it. */
export function GeneralsRecord({ game, user }: { game: GeneralsGame; user: AuthUser | null }) {
  const { code, status, players, state } = game;
  // A missing winner counts as null. The next line compares with null because side 0 is a real
  // winner and would fail a plain truth test.
  const { winner = null } = state;
  const end = winner === null ? 'No winner' : `${nameOfSide(game, winner) ?? 'Opponent'} wins`;
  return (
    <PrintedGameRecord
      title="Game of the Generals"
      school={user ? schoolOf(user) : ''}
      room={code}
      players={players.map(({ name }) => name)}
      status={status}
      result={status === 'finished' ? `${end} · ${state.reason?.replaceAll('_', ' ')}` : ''}
      rows={state.moves.map(({ side, rank, from, to, result }) => ({
        player: nameOfSide(game, side) ?? 'Player',
        move: `${rankName(rank) ?? 'Hidden piece'} · ${squareIn('generals', from)} → ${squareIn('generals', to)}`,
        detail: result,
      }))}
    />
  );
}
