/*
 * Holds the device's practice game in React state and drives it with effects: one saves it, one
 * lets the bot answer and one charges the clock of the side to move. Bot and clock change the
 * state through updater functions that first check that the same game is still active, because a
 * move, a timeout or another game may have come in between. When the game isn't open, both get
 * null and stop, while the state itself stays.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { describeRequestError } from '@/app/http/reply';
import { pageStorage } from '@/app/storage';
import { chooseChessBotMove } from '../rules/chess/bot';
import { sideToMove } from '../rules/chess/position';
import { type ChessPracticeGame, withMove, withTimePassed } from './practice';
import { chessPracticeHistory, chessSoloStore, keepInHistory, ownGames, type SavedGame } from './savedGames';

const storageFailure = 'Could not save this bot game. Device storage may be full or unavailable.';
const botPause = 500;
const tick = 250;

/** The practice game on this device: kept with each change, with its bot and its clocks. It rests while it isn't open. */
export function usePractice(userId: number, isOpen: boolean, onError: (text: string) => void) {
  const [game, setGame] = useState(() => chessSoloStore.read(userId));
  const [saved, setSaved] = useState<SavedGame[]>(() =>
    ownGames(chessPracticeHistory.read(pageStorage('local')), userId),
  );
  // The callback sits in a ref so that a new function from the parent reaches the effects without
  // restarting the bot's pause or the saving.
  const tell = useRef(onError);
  tell.current = onError;

  const keep = useCallback(
    (played: ChessPracticeGame) => {
      const history = keepInHistory(played, userId);
      if (history) setSaved(ownGames(history, userId));
      else tell.current(storageFailure);
    },
    [userId],
  );
  const kept = useRef<ChessPracticeGame>(null);
  useEffect(() => {
    if (!game) return;
    if (!chessSoloStore.write(game, userId)) tell.current(storageFailure);
    // The whole history is too much to write for each second of a clock.
    const { id, moves, status } = kept.current ?? {};
    // `moves` is compared by identity: `withMove` makes a new array, while `withTimePassed` passes
    // the old one on. A mere clock tick therefore ends here, but a timeout changes the status and
    // gets through.
    if (id === game.id && moves === game.moves && status === game.status) return;
    kept.current = game;
    keep(game);
  }, [game, userId, keep]);

  useBot(isOpen ? game : null, setGame, tell);
  useClocks(isOpen ? game : null, setGame);

  /** Another game, or none, takes the place of this one, which can be resumed. */
  function replace(next: ChessPracticeGame | null): void {
    // Clock ticks don't reach the history, so the game that leaves is written once more with its
    // present clocks.
    if (game) keep(game);
    // The saving effect does nothing for null, so the stored game has to be removed here, or it
    // would be back when the page is next opened.
    if (!next) chessSoloStore.remove();
    setGame(next);
  }
  return { game, setGame, saved, replace };
}

type SetGame = (update: (game: ChessPracticeGame | null) => ChessPracticeGame | null) => void;

function useBot(
  game: ChessPracticeGame | null,
  setGame: SetGame,
  tell: { current: (text: string) => void },
): void {
  // The effect below depends on these single fields and not on the game, which is a new object
  // after each clock tick. Otherwise every charged second would cancel a bot that is still
  // thinking and start its pause again.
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
    // Clearing the timer stops a bot that is still pausing. One that is already choosing can't be
    // stopped, so `isGone` makes its answer be ignored.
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
    let since = performance.now();
    const timer = setInterval(() => {
      const seconds = Math.floor((performance.now() - since) / 1000);
      if (seconds < 1) return;
      // Moves on by the charged whole seconds only, so the rest isn't lost: at 1.25 seconds one is
      // charged and 0.25 counts towards the next. If the interval fires late, several seconds are
      // charged at once.
      since += seconds * 1000;
      setGame((game) => (game?.id === id && game.status === 'active' ? withTimePassed(game, seconds) : game));
    }, tick);
    return () => clearInterval(timer);
  }, [runs, id, setGame]);
}
