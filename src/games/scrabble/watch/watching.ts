/*
 * Keeps a spectator's match current and feeds its words to the review queue. watchMatch opens a
 * match, useWatching asks for it again while it is active, and showWatched decides whether an
 * answer may replace the one in the store. Each replacement runs the second effect, which compares
 * the last move with the one seen before.
 */
import { useEffect, useRef } from 'react';
import { moveWordList } from '../../rules/scrabble/moves';
import type { ScrabbleMove } from '../../rules/scrabble/types';
import { readScrabble, type WatchedScrabble } from '../api';
import { wordsFrom } from '../review/study';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import type { Scrabble } from '../scrabbleStore';
import { playerAt } from '../state';

const pause = 4_000;

const getWatched = (id: number) => readScrabble<WatchedScrabble>(`watch/${id}`);

export const watchMatch = (scrabble: Scrabble, id: number): Promise<boolean> =>
  scrabble.write(async () => scrabble.set({ watched: await getWatched(id) }));

/** What comes for a match that is no longer watched is dropped. */
export function showWatched(scrabble: Scrabble, news: WatchedScrabble): void {
  const { watched } = scrabble.get();
  // Answers can overtake each other: with 12 moves shown, one with 11 is dropped. One with 12 is
  // taken, since other parts of the match may have changed.
  if (watched?.id === news.id && news.moves.length >= watched.moves.length) scrabble.set({ watched: news });
}

export function studyWatched(scrabble: Scrabble, word: string | undefined, move?: ScrabbleMove): void {
  if (!word) return;
  scrabble.review({
    source: 'history',
    name: 'Spectator word study',
    words: move ? wordsFrom(move, word) : [{ word }],
    ...(move && { points: move.points }),
    bonus: 0,
  });
}

/** Keeps a running match current, and opens the words of each new play. */
export function useWatching(): void {
  const scrabble = useScrabble();
  const watched = useScrabbleState((state) => state.watched);
  // Only the id, so that news of the same match does not restart the timer; null ends the polling.
  const running = watched?.status === 'active' ? watched.id : null;
  const seen = useRef<{ match: number; move: number | undefined } | null>(null);

  useEffect(() => {
    if (running === null) return;
    const timer = setInterval(async () => {
      const news = await getWatched(running).catch(() => null);
      if (news) showWatched(scrabble, news);
    }, pause);
    return () => clearInterval(timer);
  }, [scrabble, running]);

  useEffect(() => {
    const move = watched?.moves.at(-1);
    const former = seen.current;
    // Remembered before the returns below, so that moves which are no plays also count as seen.
    seen.current = watched && { match: watched.id, move: move?.id };
    if (watched?.status !== 'active' || move?.type !== 'play') return;
    // The first sight of a match only sets the memory: whoever joins at move 12 does not get that
    // move as news. The same last move in a later answer opens nothing either.
    if (former?.match !== watched.id || former.move === undefined || former.move === move.id) return;
    const words = moveWordList(move);
    if (words.length === 0) return;
    scrabble.review({
      id: `watch-${move.id}`,
      source: 'history',
      name: playerAt(watched, move.seat)?.name ?? 'Player',
      words,
      points: move.points,
      bonus: move.tiles_used === 7 ? 50 : 0,
    });
  }, [scrabble, watched]);
}
