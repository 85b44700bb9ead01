import { useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import { announce } from '@/app/events';
import { sanOf } from '../rules/chess/position';
import { writeGameCache } from '../table/sync/gameCache';
import { useOnlineGameSync } from '../table/sync/useOnlineGameSync';
import type { ChessMatch } from '../table/types';
import { type ChessPracticeGame, rebuildChessGame, resigned, withMove } from './practice';
import type { SavedGame } from './savedGames';
import { usePractice } from './usePractice';

export type ChessStep = { from: string; to: string; promotion?: string };

/** The open game: the online match that the address names, else the practice game of this device. */
export function useChessGame(userId: number, onError: (text: string) => void) {
  const [params, setParams] = useSearchParams();
  const matchId = Number(params.get('game')) || null;
  const sync = useOnlineGameSync<ChessMatch>(userId, matchId, 'chess');
  const practice = usePractice(userId, onError);
  const game: ChessMatch | ChessPracticeGame | null = matchId ? sync.game : practice.game;
  const [isFlipped, setIsFlipped] = useState(game?.my_color === 'b');

  const finished = matchId && sync.game?.status === 'finished';
  useEffect(() => {
    if (finished) announce('nimbra:chess-profile-updated');
  }, [finished]);

  function play(step: ChessStep): void {
    try {
      if (!matchId) practice.setGame((now) => now && withMove(now, step));
      else if (sync.game) sync.submit({ san: sanOf(sync.game.fen, step), expected_fen: sync.game.fen });
    } catch (failure) {
      onError(failure instanceof Error ? failure.message : 'That move is not legal.');
    }
  }

  function openPractice(next: ChessPracticeGame): void {
    practice.setGame(next);
    setIsFlipped(next.my_color === 'b');
    setParams({}, { replace: true });
  }

  return {
    game,
    sync,
    saved: practice.saved,
    isOnline: matchId !== null,
    isFlipped,
    flip: () => setIsFlipped(!isFlipped),
    play,

    openMatch(match: ChessMatch): void {
      // The board then opens with it, instead of waiting for the server again.
      writeGameCache(`chess:${userId}`, match);
      setIsFlipped(match.my_color === 'b');
      setParams({ game: String(match.id) });
    },
    openMatchById: (id: number) => setParams({ game: String(id) }),

    openPractice,
    /** Answers whether the saved game could be replayed. */
    resume(saved: SavedGame): boolean {
      const game = rebuildChessGame(saved);
      if (game) openPractice(game);
      return game !== null;
    },
    resignPractice: () => practice.setGame((now) => now && resigned(now)),

    close(): void {
      practice.forget();
      setParams({}, { replace: true });
    },
  };
}

export type OpenChessGame = ReturnType<typeof useChessGame>;
