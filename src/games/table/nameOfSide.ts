/*
 * Finds the name of the player on a side; undefined when no player has it.
 */
import type { GamePlayer } from './types';

export const nameOfSide = (
  { players }: { players: readonly GamePlayer[] },
  side: number | null | undefined,
): string | undefined => players.find((player) => player.side === side)?.name;
