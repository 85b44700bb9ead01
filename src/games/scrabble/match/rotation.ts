import { useState } from 'react';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';

/** How far the player has turned the board, in quarter turns; kept for the next game. */
export function useBoardRotation(userId: number): [turns: number, turn: () => void] {
  const key = `nimbra:scrabble:rotation:${userId}`;
  const [turns, setTurns] = useState(() => {
    const stored = Number(readStorageSafely(pageStorage('local'), key));
    return Number.isInteger(stored) ? ((stored % 4) + 4) % 4 : 0;
  });
  return [
    turns,
    () => {
      const next = (turns + 1) % 4;
      setTurns(next);
      writeStorageSafely(pageStorage('local'), key, String(next));
    },
  ];
}
