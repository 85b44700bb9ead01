/*
 * Ties the life of a game sync to a mounted component. The sync's store feeds the rendered state,
 * while a timer and two browser events drive it forward until the component goes or another game
 * is chosen.
 */
import { useEffect, useMemo } from 'react';
import { useStored } from '@/app/store';
import type { BoardKind, OnlineGame } from '../types';
import { removeOutdatedBoards } from './gameCache';
import { createGameSync, type SyncState } from './gameSync';

const interval = 1200;

/** The game on the screen, kept in step with the server. It survives a reload, a closed tab and days offline. */
export function useOnlineGameSync<Game extends OnlineGame = OnlineGame>(
  userId: number,
  gameId: number | null,
  kind: BoardKind = 'generals',
) {
  const sync = useMemo(() => createGameSync<Game>(kind, userId, gameId), [kind, userId, gameId]);
  const state = useStored(sync.store, (whole): SyncState<Game> => whole);

  // The sync is started before the first hurry. A new kind, user or game makes a new sync, so the
  // cleanup stops the old one and its timer and listeners.
  useEffect(() => {
    const stop = sync.start();
    removeOutdatedBoards();
    const hurry = () => sync.proceed(true);
    hurry();
    // Ticks in a hidden tab are skipped; visibilitychange catches up when the tab is shown again.
    const timer = setInterval(() => {
      if (!document.hidden) sync.proceed();
    }, interval);
    window.addEventListener('online', hurry);
    document.addEventListener('visibilitychange', hurry);
    return () => {
      stop();
      clearInterval(timer);
      window.removeEventListener('online', hurry);
      document.removeEventListener('visibilitychange', hurry);
    };
  }, [sync]);

  const { setGame, submit, takeBack, refresh } = sync;
  return { ...state, setGame, submit, takeBack, refresh };
}
