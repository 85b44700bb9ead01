/*
 * Turns a finished game into the words that announce it. `factsOf` brings both shapes, results
 * inside `state` and results on the game itself, to the same four facts. `gameResult` then tests
 * them in a fixed order: a reason without a winner, a draw, a win.
 */
import { nameOfSide } from '../nameOfSide';
import type { BoardGame, ChessPosition } from '../types';

/** A match, or a practice game against a bot. */
export type FinishedGame =
  | (Pick<BoardGame, 'id' | 'status' | 'players'> & {
      state: Pick<BoardGame['state'], 'moves' | 'winner' | 'reason'>;
    })
  | (Pick<ChessPosition, 'status' | 'moves' | 'players' | 'winner' | 'finish_reason'> & {
      id: number | string;
    });

/** Nobody has won, and it wasn't a draw. */
export const withoutWinner = ['cancelled', 'practice_ended', 'admin_ended', 'abandoned'];

function factsOf(game: FinishedGame) {
  if ('state' in game) {
    // A missing winner becomes null, the one value that `gameResult` takes for a draw.
    const { moves, winner = null, reason } = game.state;
    const name = nameOfSide(game, winner) ?? 'Winner';
    return { moves, winner, reason, name };
  }
  const { moves, winner, finish_reason: reason, players } = game;
  // A null winner yields 'White' here, but `gameResult` returns before it would use the name.
  const name = players.find(({ color }) => color === winner)?.name ?? (winner === 'b' ? 'Black' : 'White');
  return { moves, winner, reason, name };
}

/** How a finished game is announced. */
export function gameResult(game: FinishedGame) {
  const { moves, winner, reason, name } = factsOf(game);
  const detail = reason ? `${reason.replaceAll('_', ' ')} · ${moves.length} moves` : null;
  // Comes before the winner is looked at: an abandoned game may still carry one, such as side 0,
  // and isn't announced as won.
  if (reason && withoutWinner.includes(reason)) {
    return { title: 'Game finished', message: 'This match ended without a winner.', detail, isWon: false };
  }
  if (winner === null) {
    return {
      title: 'A well-played draw!',
      message: 'Honors shared. Thank you for playing!',
      detail,
      isWon: false,
    };
  }
  // In a practice game the player has no other name.
  if (name === 'You') return { title: 'You win!', message: 'Congratulations!', detail, isWon: true };
  return { title: `${name} wins!`, message: `Congratulations, ${name}!`, detail, isWon: true };
}
