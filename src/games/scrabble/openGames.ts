import { useCallback, useEffect, useRef } from 'react';
import { useSearchParams } from 'react-router';
import { now } from '@/app/dates/clock';
import { announce } from '@/app/events';
import { replyStatus } from '@/app/http/send';
import { usePoll } from '@/app/http/usePoll';
import { getScrabbleMatch } from './api';
import { refreshScrabbleLobby } from './lobbyData';
import { useScrabble, useScrabbleState } from './ScrabbleContext';
import { isPractice } from './state';

/** A player waits at the board: a request that takes longer is given up and made again. */
const patience = 10_000;

/** The address names the open online game: a link opens it, and a reload brings it back. */
export function useGameOfAddress(): void {
  const scrabble = useScrabble();
  const [params, setParams] = useSearchParams();
  const named = Number(params.get('game')) || null;
  const open = useScrabbleState(({ game }) => (game && !isPractice(game) ? game.id : null));
  const last = useRef(open);

  useEffect(() => {
    if (named === null || scrabble.get().game?.id === named) return;
    let isGone = false;
    const before = scrabble.get().game;
    getScrabbleMatch(named).then(
      (game) => {
        // Meanwhile the player may have begun something else.
        if (!isGone && scrabble.get().game === before) scrabble.open(game);
      },
      () => undefined,
    );
    return () => {
      isGone = true;
    };
  }, [scrabble, named]);

  useEffect(() => {
    const former = last.current;
    last.current = open;
    if (open === former) return;
    setParams(open === null ? {} : { game: String(open) }, { replace: true });
  }, [open, setParams]);
}

/** Nobody can leave a match that is no longer there, or a seat that was freed on another device. */
const endings: Record<number, string> = {
  403: 'You no longer have a seat in this room.',
  404: 'This match has been deleted.',
};

/** News of an online game that runs or waits; a hidden page asks for none. */
export function useMatchPoll(): void {
  const scrabble = useScrabble();
  const id = useScrabbleState(({ game }) =>
    game && !isPractice(game) && game.status !== 'finished' ? game.id : null,
  );
  const reload = useCallback(async () => {
    if (id === null) return;
    const { game: shown } = scrabble.get();
    try {
      const game = await getScrabbleMatch(id, { timeout: patience });
      // What was asked before the player's own pause or vote doesn't know of it.
      if (scrabble.get().game === shown) scrabble.update(game);
    } catch (failure) {
      const notice = endings[replyStatus(failure) ?? 0];
      if (!notice || scrabble.get().game !== shown) return;
      scrabble.close();
      scrabble.set({ notice });
      void refreshScrabbleLobby(scrabble);
    }
  }, [scrabble, id]);
  usePoll({ loading: id === null, reload }, { every: 4_000 });
}

/** After each play of an online game everybody reads for a moment. */
export function useReviewWindow(): void {
  const scrabble = useScrabble();
  const end =
    useScrabbleState(({ game }) => (game && !isPractice(game) ? game.review_ends_at : null)) ?? null;
  useEffect(() => {
    const left = end ? Date.parse(end) - now().getTime() : 0;
    scrabble.set({ isReviewing: left > 0 });
    if (left <= 0) return;
    const timer = setTimeout(() => scrabble.set({ isReviewing: false }), left);
    return () => clearTimeout(timer);
  }, [scrabble, end]);
}

/** The shell shows the player's level: it may have risen. */
export function useProfileNews(): void {
  const finished = useScrabbleState(({ game }) =>
    game && !isPractice(game) && game.status === 'finished' ? game.id : null,
  );
  useEffect(() => {
    if (finished !== null) announce('nimbra:scrabble-profile-updated');
  }, [finished]);
}
