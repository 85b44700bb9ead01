import { nowIso } from '@/app/dates/clock';
import { getAuthToken, isUnauthorized } from '@/app/http/apiClient';
import { describeRequestError } from '@/app/http/reply';
import { deviceIsOffline, mayPass } from '@/app/http/retryable';
import { createStore } from '@/app/store';
import { readMatch, sendAction } from '../api';
import type { BoardKind, OnlineGame } from '../types';
import {
  type ActionFields,
  gamesWithUnsentAction,
  newGameRequestId,
  type PendingGameAction,
  readGameCache,
  removeGameCache,
  writeGameCache,
} from './gameCache';
import { applyOptimisticAction } from './optimisticAction';
import { createRetryPause } from './retryPause';
import { syncTexts as texts } from './syncTexts';

export type SyncState<Game extends OnlineGame> = {
  game: Game | null;
  pending: PendingGameAction<Game> | null;
  status: string;
  /** What the last failure says; empty while all is well. */
  error: string;
  /** The server has failed the action again and again, and may never take it. */
  isStuck: boolean;
};

/** One stay at the board. What is answered after its end, or after the session in which it was asked, is dropped. */
type Stay = { hasEnded: boolean; isSending: boolean; poll: AbortController | null };
const newStay = (): Stay => ({ hasEnded: false, isSending: false, poll: null });

/** The game that is open: the server's record, and on it the player's own action until the server has confirmed it. */
export function createGameSync<Game extends OnlineGame>(
  kind: BoardKind,
  userId: number,
  gameId: number | null,
) {
  const owner = `${kind}:${userId}`;
  const kept = gameId === null ? null : readGameCache<Game>(owner, gameId);
  const store = createStore<SyncState<Game>>({
    game: kept?.game ?? null,
    pending: kept?.pending ?? null,
    status: kept ? texts.loaded : texts.checking,
    error: '',
    isStuck: false,
  });
  const retry = createRetryPause();
  let stay = newStay();
  /** The device keeps a board without the former ones. */
  let isWhole = false;
  let isActionKept = true;
  /** What the player has decided on while another action was under way. */
  let resignation: ActionFields | null = null;

  function change(part: Partial<SyncState<Game>>): void {
    const state = store.get();
    const next = { ...state, ...part };
    const isSame = Object.keys(part).every(
      (key) => next[key as keyof typeof next] === state[key as keyof typeof state],
    );
    if (!isSame) store.set(next);
  }

  function asker(own: Stay): () => boolean {
    const token = getAuthToken();
    return () => !own.hasEnded && getAuthToken() === token;
  }

  /** What was asked before is older than what is shown from now on. */
  function dropPoll(): void {
    stay.poll?.abort();
    stay.poll = null;
  }

  const stamped = (record: Game): Game => (kind === 'chess' ? { ...record, cached_at: nowIso() } : record);

  function setGame(record: Game | null): void {
    dropPoll();
    const game = record && stamped(record);
    change({ game });
    if (!game) return;
    isWhole = true;
    // An action that waits stays on the device, also that of another tab.
    writeGameCache(owner, game, readGameCache<Game>(owner, game.id)?.pending);
  }

  /** The action has been answered; `game` is the board after that. */
  function settle(
    { gameId: id, data }: PendingGameAction<Game>,
    game: Game | null,
    status: string,
    error = '',
  ): void {
    dropPoll();
    retry.end();
    change({ game, pending: null, status, isStuck: false, ...(error && { error }) });
    // Another tab may have had the answer before, and have done the next thing already.
    const kept = readGameCache<Game>(owner, id)?.pending;
    if (!kept || kept.data.request_id === data.request_id) {
      if (game) writeGameCache(owner, game);
      else removeGameCache(owner, id);
    }
    const next = resignation;
    resignation = null;
    if (next && game?.status !== 'finished') submit(next);
  }

  /** The board is again what it was before the action, until the server tells how it stands. */
  function rollBack(pending: PendingGameAction<Game>, error = ''): void {
    settle(pending, pending.before ?? store.get().game, texts.refused, error);
    void refresh();
  }

  async function flush(): Promise<void> {
    const { pending } = store.get();
    if (!pending || stay.isSending || deviceIsOffline()) return;
    const own = stay;
    const isSameSession = asker(own);
    const isAwaited = () => isSameSession() && store.get().pending === pending;
    own.isSending = true;
    change({ status: isActionKept ? texts.kept : texts.notKept });
    try {
      const record = await sendAction(kind, pending);
      if (!isAwaited()) return;
      isWhole = true;
      settle(pending, stamped(record), texts.synced);
    } catch (failure) {
      if (!isAwaited()) return;
      // Without a session it waits for the next one of its account.
      if (mayPass(failure) || isUnauthorized(failure)) {
        retry.begin(failure);
        change({ status: isActionKept ? texts.waiting : texts.notKept, isStuck: retry.isStuck() });
        return;
      }
      rollBack(pending, describeRequestError(failure));
    } finally {
      own.isSending = false;
    }
  }

  async function refresh(): Promise<void> {
    const { game, pending } = store.get();
    if (gameId === null || (pending && game) || stay.poll) return;
    if (deviceIsOffline()) {
      change({ status: texts.offline, ...(!game && { error: texts.notHere }) });
      return;
    }
    const own = stay;
    const poll = new AbortController();
    own.poll = poll;
    const isAwaited = asker(own);
    try {
      const record = await readMatch<Game>(kind, gameId, isWhole ? game?.version : undefined, poll.signal);
      if (!isAwaited() || own.poll !== poll) return;
      const isNews =
        !('unchanged' in record) && (!game || kind === 'chess' || record.version >= game.version);
      if (isNews) setGame(record);
      // A failure was told only as long as there was no board.
      change({ ...(!pending && { status: texts.synced }), ...(!game && { error: '' }) });
    } catch (failure) {
      if (!isAwaited() || own.poll !== poll) return;
      change({ status: texts.reconnecting, ...(!game && { error: describeRequestError(failure) }) });
    } finally {
      if (own.poll === poll) own.poll = null;
    }
  }

  /** Shows the action at once and sends it. While another one waits, only a resignation counts: it follows that one. */
  function submit(fields: ActionFields): void {
    const { game, pending } = store.get();
    if (fields.action === 'resign' && pending && pending.data.action !== 'resign') resignation = fields;
    if (!game || pending) return;
    const data = { ...fields, version: game.version, request_id: newGameRequestId() };
    const action: PendingGameAction<Game> = { gameId: game.id, before: game, data };
    const shown = applyOptimisticAction(game, fields);
    dropPoll();
    isActionKept = writeGameCache(owner, shown, action);
    change({ game: shown, pending: action, error: '', status: isActionKept ? texts.kept : texts.notKept });
    void flush();
  }

  return {
    store,
    setGame,
    refresh,
    submit,

    /** Gives up an action that the server doesn't take. */
    takeBack(): void {
      const { pending } = store.get();
      if (pending) rollBack(pending);
    },

    /** Sends what waits, else asks for news. `atOnce` when something has made another try worthwhile. */
    proceed(atOnce = false): void {
      if (atOnce || retry.isOver()) void flush();
      void refresh();
    },

    /** Returns what ends the stay. */
    start(): () => void {
      const own = newStay();
      stay = own;
      return () => {
        own.hasEnded = true;
        own.poll?.abort();
      };
    },
  };
}

/** Sends what was done in games that are no longer open, or before the last sign-out. */
export function sendUnsentActions(kind: BoardKind, userId: number, openGame: number | null = null): void {
  for (const id of gamesWithUnsentAction(`${kind}:${userId}`)) {
    if (id !== openGame) createGameSync(kind, userId, id).proceed(true);
  }
}
