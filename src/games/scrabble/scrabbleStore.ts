import { describeRequestError } from '@/app/http/reply';
import { createStore } from '@/app/store';
import { RuleViolation } from '../rules/ruleViolation';
import type { ScrabbleGame } from '../rules/scrabble/types';
import { getScrabbleMatch } from './api';
import {
  isPractice,
  myRack,
  openingState,
  type ScrabbleSection,
  type ScrabbleState,
  type WordReviewEntry,
} from './state';

const emptyHand = { draft: [], selectedTile: null, exchange: null, blank: null };
/** Nothing that lay over the former game comes up over the next one. */
const emptyTable = {
  ...emptyHand,
  reviews: [],
  achievement: null,
  profiledSeat: null,
  isLeaving: false,
  isChatting: false,
  isInviting: false,
};

/** What the player reads of a failure: the rule that was broken, or the server's words. */
export const failureText = (failure: unknown) =>
  failure instanceof RuleViolation ? failure.message : describeRequestError(failure);

/**
 * Everything that the page knows, with the changes that several of its rooms make. What only one room does stands there,
 * as functions that take this store.
 */
export function createScrabble(userId: number, firstName: string, section: ScrabbleSection) {
  const store = createStore(openingState(userId, firstName, section));
  const set = (part: Partial<ScrabbleState>) => store.set({ ...store.get(), ...part });

  /** A reply with fewer moves than are shown was on its way when somebody played. */
  function isOlder(game: ScrabbleGame): boolean {
    const shown = store.get().game;
    return shown !== null && shown.id === game.id && game.moves.length < shown.moves.length;
  }

  const actions = {
    set,

    /** Shows a game in place of whatever was open. */
    open: (game: ScrabbleGame) => set({ game, ...emptyTable }),

    /** News of the open game; news of another one comes too late. */
    update(game: ScrabbleGame): void {
      const { game: shown, draft } = store.get();
      if (shown?.id !== game.id || isOlder(game)) return;
      // The tiles have been played after all, though the reply was lost: what lay there was of the former rack.
      if (myRack(shown).join() !== myRack(game).join()) set({ game, ...emptyHand });
      else if (draft.some(({ index }) => game.board[index])) {
        set({ game, draft: draft.filter(({ index }) => !game.board[index]) });
      } else set({ game });
    },

    close: () => set({ game: null, ...emptyTable }),

    /** After a play, an exchange or a pass. */
    emptyHand: () => set(emptyHand),

    /** One write at a time; a failure is told. Answers whether it was done. */
    async write(work: () => Promise<unknown>): Promise<boolean> {
      if (store.get().busy) return false;
      set({ busy: true, error: '', notice: '' });
      try {
        await work();
        return true;
      } catch (failure) {
        set({ error: failureText(failure) });
        return false;
      } finally {
        set({ busy: false });
      }
    },

    async openMatch(id: number): Promise<boolean> {
      return actions.write(async () => {
        actions.open(await getScrabbleMatch(id));
        set({ invitees: [] });
      });
    },

    async printing(print: () => Promise<void>): Promise<void> {
      set({ isPrinting: true });
      try {
        await print();
      } finally {
        // A phone hides the page for its print dialog only after this.
        setTimeout(() => set({ isPrinting: false }), 2_000);
      }
    },

    review(...entries: WordReviewEntry[]): void {
      set({ reviews: [...store.get().reviews, ...entries] });
    },
  };

  return { ...store, ...actions, isPractice: () => isPractice(store.get().game) };
}

export type Scrabble = ReturnType<typeof createScrabble>;
