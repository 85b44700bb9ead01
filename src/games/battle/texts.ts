/*
 * Turns the state of a battle into the short texts shown around its board. The functions only read
 * the game, and fall back to general words when a player or a rank is not known.
 */
import { stanceOf } from '../generals/texts';
import type { SeenPiece } from '../rules/generals/view';
import type { BattleGame } from './api';
import { battleFactionRanks } from './factionRanks';

/**
 * The order of the checks matters: saving hides everything else, and the viewer's own task comes
 * before the general lines about waiting.
 */
export function battleLine(game: BattleGame, isBusy: boolean): string {
  const { status, players, state } = game;
  const stance = stanceOf(game);
  // A missing side becomes index -1, which finds no player and gives "Army".
  const nameOf = (side: number | null | undefined) => players[side ?? -1]?.name ?? 'Army';
  if (isBusy) return 'Saving…';
  if (status === 'finished') {
    if (state.winner === -1) return 'Battle ended';
    return `${nameOf(state.winner)}${state.teams ? ' and ally wins' : ' wins'}`;
  }
  if (stance === 'deploying') return 'Arrange your pieces, then lock deployment.';
  if (stance === 'moving') return 'Your turn · Move to an adjacent square.';
  if (status === 'waiting') return 'Share the room code to fill the open seats.';
  if (status === 'setup') return 'Waiting for all armies to lock deployment.';
  return `${nameOf(state.turn)}’s turn`;
}

/** What a mouse that rests on a piece is told. */
export function pieceTitle({ players }: BattleGame, { side, rank }: SeenPiece): string {
  const player = players[side];
  const name = rank && player?.faction === 'fictional' ? battleFactionRanks[rank] : rank;
  return `${player?.name ?? 'Army'} · ${name ?? 'Hidden rank'}`;
}

export function armyStanding({ state }: BattleGame, side: number): string {
  const standing = state.eliminated.includes(side) ? 'Eliminated' : state.ready[side] ? 'Ready' : 'Deploying';
  const size = state.pieces.filter((piece) => piece.side === side).length;
  // Allies sit alternately: sides 0 and 2 give team 1, sides 1 and 3 team 2.
  return `${standing} · ${size} pieces${state.teams ? ` · Team ${(side % 2) + 1}` : ''}`;
}
