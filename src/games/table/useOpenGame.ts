/*
 * Keeps the choice of game in the address, from which the id passes to the sync; opening and
 * closing a game just rewrite the query.
 */
import { useSearchParams } from 'react-router';
import { keepOpenedBoard } from './sync/gameCache';
import { useOnlineGameSync } from './sync/useOnlineGameSync';
import type { BoardKind, OnlineGame } from './types';

/** The game that the address names, and the ways into and out of one. */
export function useOpenGame<Game extends OnlineGame>(kind: BoardKind, userId: number) {
  const [params, setParams] = useSearchParams();
  // A missing parameter gives 0 and a word gives NaN; both become null, which means no game.
  const gameId = Number(params.get('game')) || null;
  const sync = useOnlineGameSync<Game>(userId, gameId, kind);
  return {
    gameId,
    game: sync.game,
    sync,
    openById: (id: number) => setParams({ game: String(id) }),
    open(game: Game): void {
      // The record is handed over before the address changes, since the new id makes a new sync.
      keepOpenedBoard(`${kind}:${userId}`, game);
      setParams({ game: String(game.id) });
    },
    close: () => setParams({}),
  };
}
