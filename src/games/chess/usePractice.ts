import { useCallback, useEffect, useRef, useState } from 'react';
import { now } from '@/app/dates/clock';
import { describeRequestError } from '@/app/http/reply';
import { pageStorage } from '@/app/storage';
import { chooseChessBotMove } from '../rules/chess/bot';
import { sideToMove } from '../rules/chess/position';
import { type ChessPracticeGame, withMove, withTimePassed } from './practice';
import { chessPracticeHistory, chessSoloStore, keepChessGame, ownGames, type SavedGame } from './savedGames';

const storageFailure = 'Could not save this bot game. Device storage may be full or unavailable.';
const botPause = 500;
const tick = 250;

/** The practice game on this device: kept with each change, with its bot and its clocks. */
export function usePractice(userId: number, onError: (text: string) => void) {
  const [game, setGame] = useState(() => chessSoloStore.read(userId));
  const [saved, setSaved] = useState<SavedGame[]>(() =>
    ownGames(chessPracticeHistory.read(pageStorage('local')), userId),
  );
  const tell = useRef(onError);
  tell.current = onError;

  useEffect(() => {
    if (!game) return;
    const history = keepChessGame(game, userId);
    if (history) setSaved(ownGames(history, userId));
    else tell.current(storageFailure);
  }, [game, userId]);

  useBot(game, setGame, tell);
  useClocks(game, setGame);

  const forget = useCallback(() => {
    chessSoloStore.remove();
    setGame(null);
  }, []);
  return { game, setGame, saved, forget };
}

type SetGame = (update: (game: ChessPracticeGame | null) => ChessPracticeGame | null) => void;

function useBot(
  game: ChessPracticeGame | null,
  setGame: SetGame,
  tell: { current: (text: string) => void },
): void {
  const { id, fen = '', status, my_color, bot_level = '', ghost_moves } = game ?? {};
  const played = game?.moves.length ?? 0;
  const isDue = status === 'active' && sideToMove(fen) !== my_color;
  useEffect(() => {
    if (!isDue) return;
    let isGone = false;
    const timer = setTimeout(async () => {
      try {
        const san = await chooseChessBotMove(fen, bot_level, ghost_moves, played);
        if (isGone || !san) return;
        // Time may have run out meanwhile.
        setGame((now) =>
          now?.id === id && now?.fen === fen && now.status === 'active' ? withMove(now, san) : now,
        );
      } catch (failure) {
        tell.current(describeRequestError(failure, failure instanceof Error ? failure.message : undefined));
      }
    }, botPause);
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
  }, [isDue, id, fen, bot_level, ghost_moves, played, setGame, tell]);
}

/** Time away from the game isn't charged: a resumed one goes on from its saved clocks. */
function useClocks(game: ChessPracticeGame | null, setGame: SetGame): void {
  const { id, status, time_seconds } = game ?? {};
  const runs = status === 'active' && Boolean(time_seconds);
  useEffect(() => {
    if (!runs || !id) return;
    let since = now().getTime();
    const timer = setInterval(() => {
      const seconds = Math.floor((now().getTime() - since) / 1000);
      if (seconds < 1) return;
      since += seconds * 1000;
      setGame((game) => (game?.id === id && game.status === 'active' ? withTimePassed(game, seconds) : game));
    }, tick);
    return () => clearInterval(timer);
  }, [runs, id, setGame]);
}
