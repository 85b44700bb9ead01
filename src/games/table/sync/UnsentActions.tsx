/*
 * Sends the actions that the device still holds for a user's games, and renders nothing. It looks
 * through the storage when mounted and again at each call by `keepTrying`, leaving out the game
 * named in the address.
 */
import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import { keepTrying } from '@/app/http/keepTrying';
import { deviceIsOffline } from '@/app/http/retryable';
import type { BoardKind } from '../types';
import { gamesWithUnsentAction } from './gameCache';

const kinds: BoardKind[] = ['chess', 'generals', 'battle-generals', 'dama', 'damath'];
const pause = 15_000;

/** Loads the rules of the games only when something waits. */
async function sendWaiting(userId: number, openGame: number | null): Promise<void> {
  const waiting = kinds.filter((kind) =>
    gamesWithUnsentAction(`${kind}:${userId}`).some((id) => id !== openGame),
  );
  // This check comes before the import, so being offline costs no failed load; what waits is found
  // again at a later try.
  if (waiting.length === 0 || deviceIsOffline()) return;
  const { sendUnsentActions } = await import('./gameSync');
  for (const kind of waiting) sendUnsentActions(kind, userId, openGame);
}

export function UnsentActions({ userId }: { userId: number }) {
  const [params] = useSearchParams();
  // Its own page sends what is done there.
  const openGame = Number(params.get('game')) || null;
  useEffect(() => {
    const send = () => void sendWaiting(userId, openGame).catch(() => undefined);
    send();
    return keepTrying(send, pause);
  }, [userId, openGame]);
  return null;
}
