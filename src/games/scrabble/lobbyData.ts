import { useEffect } from 'react';
import { listen } from '@/app/events';
import { readScrabble, type StatsQuery } from './api';
import { useScrabble, useScrabbleState } from './ScrabbleContext';
import type { Scrabble } from './scrabbleStore';
import { isPractice, type ScrabbleLobby, type ScrabbleState } from './state';

/** Which figures the leaderboards show now. */
export function statsQuery({
  section,
  game,
  choices,
}: Pick<ScrabbleState, 'section' | 'game' | 'choices'>): StatsQuery {
  const category = choices.leaderboard === 'ranked' ? 'ranked' : 'classic';
  const withClock = (play_mode: string, minutes: string | number | null | undefined) => ({
    play_mode,
    category,
    ...(minutes && { turn_minutes: minutes }),
  });
  if (section === 'highscores') return withClock(choices.scoreFormat, choices.scoreClock);
  if (game && !isPractice(game)) return withClock(game.play_mode, game.turn_minutes);
  const mode = choices.format === 'team' ? 'team' : 'individual';
  return withClock(mode, game ? null : choices.minutes);
}

/** What fails leaves its part as it was, and says nothing: the next time brings it. */
export async function refreshScrabbleLobby(scrabble: Scrabble): Promise<void> {
  const state = scrabble.get();
  async function take<Part extends keyof ScrabbleLobby>(part: Part, params?: Record<string, unknown>) {
    const path = part === 'games' ? '' : part;
    const value = await readScrabble<ScrabbleLobby[Part]>(path, { params }).catch(() => null);
    if (value !== null) scrabble.set({ lobby: { ...scrabble.get().lobby, [part]: value } });
  }
  await Promise.all([
    take('games'),
    take('stats', statsQuery(state)),
    take('lobby', { q: state.choices.search }),
    take('watch'),
    take('ghosts'),
    take('tournaments'),
  ]);
}

const pause = 15_000;
const pauseWhileTyping = 350;

/** Keeps the lobby's lists current, also for the panels of an open game. */
export function useLobbyData(): void {
  const scrabble = useScrabble();
  const inputs = useScrabbleState((state) => JSON.stringify([statsQuery(state), state.choices.search]));
  const isSearching = useScrabbleState(({ choices }) => choices.search !== '');
  // biome-ignore lint/correctness/useExhaustiveDependencies: other inputs need other figures
  useEffect(() => {
    const refresh = () => void refreshScrabbleLobby(scrabble);
    const first = setTimeout(refresh, isSearching ? pauseWhileTyping : 0);
    const timer = setInterval(() => {
      if (!document.hidden) refresh();
    }, pause);
    const stop = listen('nimbra:scrabble-games-changed', refresh);
    return () => {
      clearTimeout(first);
      clearInterval(timer);
      stop();
    };
  }, [scrabble, inputs, isSearching]);
}
