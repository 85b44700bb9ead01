import { useCallback, useEffect } from 'react';
import { usePoll } from '@/app/http/usePoll';
import { readScrabble, type StatsQuery } from './api';
import { useScrabble, useScrabbleState } from './ScrabbleContext';
import type { Scrabble } from './scrabbleStore';
import { isPractice, type ScrabbleLobby, type ScrabbleState } from './state';

/** Which figures the leaderboards show now. */
function statsQuery({
  section,
  game,
  choices,
}: Pick<ScrabbleState, 'section' | 'game' | 'choices'>): StatsQuery {
  const category = choices.leaderboard === 'ranked' ? 'ranked' : 'classic';
  const withClock = (play_mode: string, minutes: string | number | null | undefined) => ({
    play_mode,
    category,
    // A match has a number there, a choice a text.
    ...(minutes && { turn_minutes: String(minutes) }),
  });
  if (section === 'highscores') return withClock(choices.scoreFormat, choices.scoreClock);
  if (game && !isPractice(game)) return withClock(game.play_mode, game.turn_minutes);
  const mode = choices.format === 'team' ? 'team' : 'individual';
  return withClock(mode, game ? null : choices.minutes);
}

type Part = keyof ScrabbleLobby;

/** What an answer depends on. */
const paramsOf = (part: Part, state: ScrabbleState): Record<string, unknown> | undefined => {
  if (part === 'stats') return statsQuery(state);
  return part === 'lobby' ? { q: state.choices.search } : undefined;
};

/** What fails leaves its part as it was, and says nothing: the next time brings it. */
async function readPart<Name extends Part>(scrabble: Scrabble, part: Name): Promise<void> {
  const params = paramsOf(part, scrabble.get());
  const path = part === 'games' ? '' : part;
  const value = await readScrabble<ScrabbleLobby[Name]>(path, { params }).catch(() => null);
  // Another choice has been made, and asked about, meanwhile.
  const isLate = JSON.stringify(paramsOf(part, scrabble.get())) !== JSON.stringify(params);
  if (value !== null && !isLate) scrabble.set({ lobby: { ...scrabble.get().lobby, [part]: value } });
}

const unchosen: Part[] = ['games', 'watch', 'ghosts', 'tournaments'];

/** Beside an open game only its own panels are in sight; whoever closes it asks for the rest. */
function partsInSight({ game }: ScrabbleState): Part[] {
  if (!game) return [...unchosen, 'stats', 'lobby'];
  return game.status === 'waiting' ? ['games', 'stats', 'lobby'] : ['games', 'stats'];
}

export async function refreshScrabbleLobby(scrabble: Scrabble): Promise<void> {
  await Promise.all(partsInSight(scrabble.get()).map((part) => readPart(scrabble, part)));
}

/** Reads these parts at first, and again when `choice` has changed. */
function useParts(parts: Part[], choice: string, wait = 0): void {
  const scrabble = useScrabble();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice has another answer
  useEffect(() => {
    const timer = setTimeout(() => {
      for (const part of parts) void readPart(scrabble, part);
    }, wait);
    return () => clearTimeout(timer);
  }, [scrabble, choice]);
}

const pauseWhileTyping = 350;

/** Keeps the lobby's lists current, also for the panels of an open game. */
export function useLobbyData(): void {
  const scrabble = useScrabble();
  const figures = useScrabbleState((state) => JSON.stringify(statsQuery(state)));
  const search = useScrabbleState(({ choices }) => choices.search);
  useParts(unchosen, '');
  useParts(['stats'], figures);
  useParts(['lobby'], search, search ? pauseWhileTyping : 0);

  const reload = useCallback(() => refreshScrabbleLobby(scrabble), [scrabble]);
  usePoll({ loading: false, reload }, { every: 15_000, events: ['nimbra:scrabble-games-changed'] });
}
