import { useCallback, useEffect, useRef } from 'react';
import { dismissRoom, dismissRoomAtPageEnd } from '../api';
import type { GameKind } from '../types';
import type { AnyRoom } from './RoomVotesPanel';

/**
 * Tells the server that the player has left the room, however they leave. The function that it returns is for leaving by
 * the page's own button; it never fails.
 */
export function useDismissEmptyRoom(kind: GameKind, game: AnyRoom | null): () => Promise<void> {
  const room = useRef<number | null>(null);
  room.current = game && !game.local ? Number(game.id) : null;

  const leave = useCallback(async () => {
    if (room.current !== null) await dismissRoom(kind, room.current).catch(() => undefined);
  }, [kind]);

  useEffect(() => {
    const closePage = () => {
      if (room.current !== null) dismissRoomAtPageEnd(kind, room.current);
    };
    window.addEventListener('pagehide', closePage);
    return () => {
      window.removeEventListener('pagehide', closePage);
      void leave();
    };
  }, [kind, leave]);

  return leave;
}
