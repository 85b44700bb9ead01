/*
 * Runs what surrounds a practice board: it lets the bots move, stores the game after each change,
 * and records and reports it at the end. The store's game object drives it all: a bot's move puts
 * a new object there, which saves the game and, if another bot is next, starts the next timer.
 * Messages about sent reports wait until the word reviews and the achievement are gone.
 */
import { useEffect, useState } from 'react';
import { useNavigationType, useSearchParams } from 'react-router';
import { nowIso } from '@/app/dates/clock';
import { keepTrying } from '@/app/http/keepTrying';
import { botThinkingDelay, thinkOfScrabblePlay } from '../../rules/scrabble/bots';
import { applyScrabbleAction } from '../../rules/scrabble/game';
import { countsForPracticeXp } from '../../rules/scrabble/practice';
import { refreshScrabbleLobby } from '../lobbyData';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { failureText, type Scrabble } from '../scrabbleStore';
import { isPractice, type ScrabbleState } from '../state';
import { queuePracticeReport, sendPracticeReports } from './practiceReport';
import { keepOpenPractice, noteSoloGame, openPracticeOf } from './practiceStore';

/** The practice game whose bot is to move; it waits until the player has read and closed everything. */
function gameForBot({ game, lexicon, reviews, achievement, error, notice }: ScrabbleState) {
  // Turn 0 is the player's own seat. Without a lexicon a bot cannot look for words, so it waits
  // until one is loaded.
  if (!isPractice(game) || game.status !== 'active' || game.pause || game.turn === 0 || !lexicon) return null;
  return reviews.length > 0 || achievement || error || notice ? null : game;
}

/**
 * Thinking takes time, so the game is compared by identity afterwards. If the player paused,
 * resigned or opened another game meanwhile, the store holds a different object and the bot's move
 * is dropped instead of overwriting it.
 */
async function playBot(scrabble: Scrabble, isGone: () => boolean): Promise<void> {
  const game = gameForBot(scrabble.get());
  const { lexicon } = scrabble.get();
  if (!game || !lexicon) return;
  try {
    const placement = await thinkOfScrabblePlay(game, lexicon);
    if (isGone() || scrabble.get().game !== game) return;
    const action = placement ? ({ type: 'play', placement } as const) : ({ type: 'pass' } as const);
    const name = game.players[game.turn]?.name;
    scrabble.set({
      game: applyScrabbleAction(game, action, lexicon, { time: nowIso() }),
      ...(!placement && { notice: `${name} passed.` }),
    });
  } catch (failure) {
    scrabble.set({ error: failureText(failure) });
  }
}

/** Nothing covers the last play while its words are being read. */
function whenRead({ get, subscribe }: Scrabble, act: () => void): void {
  const isReading = () => get().reviews.length > 0 || get().achievement !== null;
  if (!isReading()) {
    act();
    return;
  }
  // The subscription ends before act runs, because act may change the store itself and would
  // otherwise be called again by its own change.
  const stop = subscribe(() => {
    if (isReading()) return;
    stop();
    act();
  });
}

/** Since the client was loaded. */
let hasBeenOpen = false;

/**
 * After a reload the board is there again. Whoever comes from another page meets the lobby, with its rooms and scores,
 * where the game is offered.
 */
function useReturnToBoard(): void {
  const scrabble = useScrabble();
  const { userId } = scrabble.get();
  const way = useNavigationType();
  const [params] = useSearchParams();
  // Decided once, on the first render: hasBeenOpen turns true right after it, and the address may
  // change later. A game or tournament in the address takes precedence over the stored practice
  // game.
  const [isReload] = useState(
    () => way === 'POP' && !hasBeenOpen && !params.has('game') && !params.has('tournament'),
  );
  useEffect(() => {
    hasBeenOpen = true;
    const kept = isReload && !scrabble.get().game ? openPracticeOf(userId) : null;
    if (kept) scrabble.open(kept);
  }, [scrabble, userId, isReload]);
}

const pause = 30_000;

/** Everything that a practice game needs beside its board: bots, a place on the device, its report. */
export function usePractice(): void {
  const scrabble = useScrabble();
  const game = useScrabbleState((state) => state.game);
  const due = useScrabbleState(gameForBot);
  const { userId } = scrabble.get();

  useReturnToBoard();

  // gameForBot returns the game itself, so this runs again for each new state in which a bot is
  // due. Opening a review, for instance, makes due null; the cleanup then stops the timer and
  // marks a bot that is already thinking as gone.
  useEffect(() => {
    if (!due) return;
    let isGone = false;
    const timer = setTimeout(() => void playBot(scrabble, () => isGone), botThinkingDelay());
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
  }, [scrabble, due]);

  // A finished game is stored too. It replaces the active one under the same account, and
  // openPracticeOf then no longer offers it.
  useEffect(() => {
    if (!isPractice(game)) return;
    keepOpenPractice(game, userId);
    if (game.status !== 'finished') return;
    noteSoloGame(game, userId);
  }, [game, userId]);

  const finished = isPractice(game) && game.status === 'finished' ? game : null;
  // The effect below depends on the id, not on the object, so it does not start over with each
  // move. While no game is finished the id is null and nothing is queued, but reports left from
  // earlier visits are still sent.
  const finishedId = finished?.id ?? null;
  useEffect(() => {
    const { game: open } = scrabble.get();
    // Queued before the first send, so the new result goes out with that pass. If it fails, the
    // report is still stored when keepTrying calls send again.
    if (isPractice(open) && open.id === finishedId && countsForPracticeXp(open))
      queuePracticeReport(open, userId);
    const send = () =>
      void sendPracticeReports(userId, (notice) => {
        whenRead(scrabble, () => scrabble.set({ notice }));
        void refreshScrabbleLobby(scrabble);
      });
    send();
    return keepTrying(send, pause);
  }, [scrabble, userId, finishedId]);
}
