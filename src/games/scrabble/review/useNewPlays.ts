/*
 * Watches the open game in the store and answers its changes with sounds, review entries and a
 * short-lived achievement. Two refs remember, while the component is mounted, which move was seen
 * last and which finished games have been handled. The achievement that the first effect sets is
 * what starts the timer of the second.
 */
import { useEffect, useRef } from 'react';
import { now } from '@/app/dates/clock';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { playGameEndSound, playMoveSound } from '../sounds/effects';
import { moveSoundInfo } from '../sounds/moveSoundInfo';
import { mySeat } from '../state';
import { achievementTier, isTopScore, moveKey, reviewOf } from './newPlays';

const popTime = 3_200;

/** Shows and sounds what has just been played; a game that is opened doesn't replay its last move. */
export function useNewPlays(): void {
  const scrabble = useScrabble();
  const game = useScrabbleState((state) => state.game);
  const achievement = useScrabbleState((state) => state.achievement);
  const seen = useRef<{ game: ScrabbleId; key: string } | null>(null);
  const ended = useRef(new Set<ScrabbleId>());

  useEffect(() => {
    if (!game) return;
    const [move] = game.moves;
    const former = seen.current;
    const key = move ? moveKey(move) : '';
    // Stored before the checks below, so a game seen for the first time only leaves its mark.
    // Going from game 4 to game 5 stops at the id check; the next new key in game 5 passes.
    seen.current = { game: game.id, key };
    if (!move || former?.game !== game.id || former.key === key) return;
    const review = reviewOf(game, move);
    if (!review) return;
    const { isMusicOn, reviews } = scrabble.get();
    if (isMusicOn) playMoveSound(moveSoundInfo(move), isTopScore(game.moves));
    scrabble.review({ ...review, ...(reviews.length === 0 && { openedAt: now().getTime() }) });
    const tier = achievementTier(move);
    if (tier > 0) scrabble.set({ achievement: { key, tier, name: review.name } });
  }, [scrabble, game]);

  useEffect(() => {
    if (!achievement) return;
    const timer = setTimeout(() => scrabble.set({ achievement: null }), popTime);
    // A second achievement within the 3.2 seconds cancels the first timer and so gets its full
    // time.
    return () => clearTimeout(timer);
  }, [scrabble, achievement]);

  useEffect(() => {
    if (game?.status !== 'finished' || ended.current.has(game.id)) return;
    // Marked even while the music is off, so a later change to the same game doesn't sound its
    // end.
    ended.current.add(game.id);
    if (scrabble.get().isMusicOn) playGameEndSound((game.winner_seats ?? []).includes(mySeat(game)));
  }, [scrabble, game]);
}

type ScrabbleId = string | number;
