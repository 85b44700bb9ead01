/*
 * Puts the state of a game into words: whose turn it is, what a rank can do and what a move was.
 * The stance is worked out first and the turn line builds on it, so the text and the permission to
 * act follow the same rule. Ranks may be unknown, and the callers or the move line supply the
 * words for that case.
 */
import { fields, type GeneralsKind, squareName } from '../rules/generals/field';
import { generalsRanks, type Rank, rankCodes } from '../rules/generals/ranks';
import type { Stance } from '../rules/generals/targets';
import { nameOfSide } from '../table/nameOfSide';
import type { GeneralsGame, RecordedMove } from './api';

/**
 * An unknown rank stays undefined, so that each caller can choose its own wording.
 */
export const rankName = (rank: Rank | undefined): string | undefined => rank && generalsRanks[rank].name;

export const squareIn = (kind: GeneralsKind, square: number) => squareName(fields[kind], square);

/** What the player may do at the board now. Whoever gives up a battle may do so while the others still deploy. */
export function stanceOf({ my_side, status, state }: GeneralsGame): Stance {
  // Spectators have no side and are sorted out first; the later lines use the side as an index.
  if (my_side === null || state.eliminated?.includes(my_side)) return 'resting';
  // Waiting counts as well as setup, so a player who is still alone in the room can already
  // arrange the pieces.
  if ((status === 'waiting' || status === 'setup') && !state.ready[my_side]) return 'deploying';
  return status === 'active' && state.turn === my_side ? 'moving' : 'resting';
}

export function turnLine(game: GeneralsGame): string {
  const stance = stanceOf(game);
  const { status, bot, state } = game;
  if (status === 'finished') {
    const winner = nameOfSide(game, state.winner);
    return winner ? `${winner} wins` : 'The game ended without a winner';
  }
  // Comes before the checks of the status. Otherwise a lone player who hasn't locked yet would
  // only read about waiting for another one.
  if (stance === 'deploying') {
    return 'Drag your pieces within your first three rows, or tap two squares, then lock deployment.';
  }
  // From here on the viewer has locked or is a spectator, so there is nothing to arrange.
  if (status === 'waiting') return 'Waiting for another player.';
  if (status === 'setup') return 'Waiting for opponent deployment.';
  if (stance === 'moving') return 'Your turn · select a piece and an adjacent square.';
  return bot ? 'Bot is thinking…' : 'Opponent’s turn';
}

/** Officers only differ in those above them. */
const tips: Partial<Record<Rank, { text: string; defeatedBy: string }>> = {
  FLAG: {
    text: 'Your objective: capture the opposing flag or bring this flag safely to the enemy back row.',
    defeatedBy: 'Any opposing piece. Against another flag, the attacking flag wins.',
  },
  SPY: {
    text: 'Defeats every officer, including generals and sergeants, and captures the flag.',
    defeatedBy: 'Private.',
  },
  PVT: {
    text: 'Defeats spies and captures the flag.',
    defeatedBy: 'Every officer, from Sergeant to Five-star general.',
  },
};

/**
 * The general text is made first and the fixed tips are spread over it, so flag, spy and private
 * replace both fields while officers keep the computed ones.
 */
export function rankTip(rank: Rank): { text: string; defeatedBy: string } {
  // Relies on the ranks being listed from the strongest down: all before the given one defeat it.
  // For G5 the slice is empty and just the spy is left.
  const stronger = rankCodes.slice(0, rankCodes.indexOf(rank)).map((code) => generalsRanks[code].name);
  return {
    text: 'Defeats lower-ranking officers and privates, and captures the flag.',
    defeatedBy: `${[...stronger, generalsRanks.SPY.name].join(', ')}.`,
    ...tips[rank],
  };
}

/**
 * A known rank is named whoever owns the piece. Without one, the side decides; a spectator's null
 * matches neither side, so both armies read as "Opponent piece".
 */
export function moveLine(move: RecordedMove, side: number | null): string {
  const piece = rankName(move.rank) ?? (move.side === side ? 'Piece' : 'Opponent piece');
  return `${piece} · ${squareIn('generals', move.from)} → ${squareIn('generals', move.to)}`;
}
