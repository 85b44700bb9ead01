import { vi } from 'vitest';
import type { BoardGame } from '../types';

/** For tests: the device's store, empty. */
export function stubStorage(): Record<string, string> {
  const storage: Record<string, string> = Object.create({
    getItem: (key: string) => storage[key] ?? null,
    setItem: (key: string, text: string) => {
      storage[key] = text;
    },
    removeItem: (key: string) => {
      delete storage[key];
    },
  });
  vi.stubGlobal('window', Object.assign(new EventTarget(), { localStorage: storage }));
  return storage;
}

/** For tests: a game of dama with a few pieces, as its first player sees it. */
export const someGame = (
  changes: Partial<BoardGame> = {},
  state: Partial<BoardGame['state']> = {},
): BoardGame => ({
  id: 7,
  code: 'ABC234',
  version: 3,
  status: 'active',
  my_side: 0,
  players: [
    { id: 1, name: 'Ana', side: 0 },
    { id: 2, name: 'Ben', side: 1 },
  ],
  ...changes,
  state: {
    pieces: [
      { square: 40, side: 0, rank: 'COL' },
      { square: 42, side: 0, rank: 'PVT' },
      { square: 31, side: 1 },
    ],
    moves: [],
    replay: [{ pieces: [] }],
    turn: 0,
    ...state,
  },
});
