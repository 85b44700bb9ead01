import { useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import { announce } from '@/app/events';
import { sanOf, sideToMove } from '../rules/chess/position';
import type { ChessMatch } from '../table/types';
import { useOpenGame } from '../table/useOpenGame';
import { type ChessPracticeGame, rebuildChessGame, resigned, withMove } from './practice';
import type { SavedGame } from './savedGames';
import { usePractice } from './usePractice';

export type ChessStep = { from: string; to: string; promotion?: string };

/** The open game: the online match that the address names, else the practice game of this device. */
export function useChessGame(userId: number, onError: (text: string) => void) {
  const [, setParams] = useSearchParams();
  const { gameId: matchId, sync, open, openById } = useOpenGame<ChessMatch>('chess', userId);
  const practice = usePractice(userId, matchId === null, onError);
  const game: ChessMatch | ChessPracticeGame | null = matchId ? sync.game : practice.game;
  /** The game whose board is seen from the other side. Players have their own pieces before them. */
  const [turned, setTurned] = useState<ChessMatch['id'] | ChessPracticeGame['id'] | null>(null);
  const isTurned = game !== null && turned === game.id;

  const finished = sync.game?.status === 'finished' ? matchId : null;
  useEffect(() => {
    if (finished) announce('nimbra:chess-profile-updated');
  }, [finished]);

  function play(step: ChessStep): void {
    // Time may have run out while a promotion was being chosen.
    if (game?.status !== 'active' || sideToMove(game.fen) !== game.my_color) return;
    onError('');
    try {
      if ('code' in game) sync.submit({ san: sanOf(game.fen, step), expected_fen: game.fen });
      else practice.setGame(withMove(game, step));
    } catch (failure) {
      onError(failure instanceof Error ? failure.message : 'That move is not legal.');
    }
  }

  function openPractice(next: ChessPracticeGame): void {
    practice.replace(next);
    setParams({}, { replace: true });
  }

  return {
    game,
    sync,
    saved: practice.saved,
    matchId,
    isFlipped: (game?.my_color === 'b') !== isTurned,
    flip: () => setTurned(isTurned ? null : (game?.id ?? null)),
    play,

    openMatch: open,
    openMatchById: openById,

    openPractice,
    /** Answers whether the saved game could be replayed. */
    resume(saved: SavedGame): boolean {
      // Of the one that is still here, the history may have older clocks.
      const game = saved.id === practice.game?.id ? practice.game : rebuildChessGame(saved);
      if (game) openPractice(game);
      return game !== null;
    },
    resignPractice: () => practice.setGame((now) => now && resigned(now)),

    close(): void {
      practice.replace(null);
      setParams({}, { replace: true });
    },
  };
}

export type OpenChessGame = ReturnType<typeof useChessGame>;
