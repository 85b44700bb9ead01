/*
 * Loads the user's level in each game, and again for another user. Scrabble and chess also reload
 * when their profile event arrives.
 */
import { useEffect } from 'react';
import { listen } from '@/app/events';
import { useLoad } from '@/app/http/useLoad';
import { getGameLevel } from '@/games/api';

/**
 * Kept outside the hook so that every render passes the same object.
 */
const lasting = { isLasting: true };

/** The user's level in the three games that keep one. */
export function useGameLevels(userId: number) {
  const scrabble = useLoad((signal) => getGameLevel('scrabble', signal), [userId], lasting);
  const chess = useLoad((signal) => getGameLevel('chess', signal), [userId], lasting);
  const generals = useLoad((signal) => getGameLevel('generals', signal), [userId], lasting);

  useEffect(() => listen('nimbra:scrabble-profile-updated', () => void scrabble.reload()), [scrabble.reload]);
  useEffect(() => listen('nimbra:chess-profile-updated', () => void chess.reload()), [chess.reload]);

  return { scrabble: scrabble.data, chess: chess.data, generals: generals.data };
}
