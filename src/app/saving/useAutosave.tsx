import { type ReactNode, startTransition, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { type BlockerFunction, type Location, useBlocker } from 'react-router';
import { describeRequestError } from '@/app/http/reply';
import { RequestError, writesOutlivePage } from '@/app/http/send';
import { deviceIsOffline, mayPass } from '@/app/offline/retryable';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { discardQuestion, offerUnsavedWork, unsavedWorkChanged } from './unsavedWork';
import { createWaitingEdits, type Place, type SavingState, type SendEdits } from './waitingEdits';

export type Autosave<P extends Place, E> = {
  /** Keeps an edit and sends it with the others when the user pauses. */
  put: (place: P, id: string, edit: E) => void;
  waitingFor: (place: P) => ReadonlyMap<string, E>;
  /** Sends now, to `place` even if nothing waits there; false when something could not be sent. */
  flush: (place?: P) => Promise<boolean>;
  /**
   * Call before the page reloads its data, changes its selection or writes what depends on the edits. Sends them; if
   * that fails, the user decides whether to go on without them. False means: stay.
   */
  settle: () => Promise<boolean>;
  state: SavingState;
  /** Why the last sending failed; empty otherwise. */
  error: string;
  /** The question that `settle` asks; the page renders it. */
  question: ReactNode;
  asking: boolean;
};

type Options<P extends Place, E> = {
  delay: number;
  send: SendEdits<P, E>;
  eyebrow: string;
  /** False while the edits are half done: then they only go out when the page moves on or the user saves. */
  ready?: () => boolean;
  /** True for a change of address that takes the edits off the screen; by default, another page. */
  leaves?: (from: Location, to: Location) => boolean;
  /** The user went on without the edits: the page no longer shows what it should. */
  onDiscard?: () => void;
};

const firstPause = 5_000;
const longestPause = 300_000;

/** Sending again can't change the mind of a server that has refused. */
const isRefusal = (failure: unknown) => failure instanceof RequestError && !mayPass(failure);

/** About as many as a request can carry that outlives its page. */
const lastEditsLimit = 300;

const opensOtherPage = (from: Location, to: Location) => from.pathname !== to.pathname;

/** Saves a page's edits by itself, and lets none be lost when the page moves on, is left or is closed. */
export function useAutosave<P extends Place, E>(options: Options<P, E>): Autosave<P, E> {
  const { delay, eyebrow } = options;
  const [saving, setSaving] = useState({ state: 'saved' as SavingState, failure: null as unknown });
  const { confirmAction, confirmationModal, confirmationOpen } = useConfirmDialog({ eyebrow });
  const latest = useRef(options);
  const standing = useRef(saving);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const pause = useRef(firstPause);
  const open = useRef(true);

  useEffect(() => {
    latest.current = options;
  });

  const edits = useMemo(() => {
    const waiting = createWaitingEdits<P, E>({
      send: (...sent) => latest.current.send(...sent),
      onChange(state, failure) {
        if (standing.current.state === state && standing.current.failure === failure) return;
        const next = { state, failure };
        standing.current = next;
        // The first edit draws the page in any case; what follows must not hold up the next key.
        if (state === 'waiting') setSaving(next);
        else startTransition(() => setSaving(next));
        unsavedWorkChanged();
        if (state === 'saved') pause.current = firstPause;
        if (state === 'failed' && open.current && !isRefusal(failure)) {
          clearTimeout(timer.current);
          timer.current = setTimeout(() => void waiting.flush(), pause.current);
          pause.current = Math.min(pause.current * 2, longestPause);
        }
      },
    });
    return waiting;
  }, []);

  const flush = useCallback(
    (place?: P) => {
      clearTimeout(timer.current);
      return edits.flush(place);
    },
    [edits],
  );

  const put = useCallback(
    (place: P, id: string, edit: E) => {
      edits.put(place, id, edit);
      clearTimeout(timer.current);
      timer.current = setTimeout(() => {
        if (latest.current.ready?.() ?? true) void flush();
      }, delay);
    },
    [edits, flush, delay],
  );

  const settle = useCallback(async () => {
    if (await flush()) return true;
    const goOn = await confirmAction(discardQuestion);
    if (goOn) {
      edits.discard();
      latest.current.onDiscard?.();
    }
    return goOn;
  }, [flush, confirmAction, edits]);

  // The user may choose yet another page while edits are sent: only the newest choice counts. A busy page draws the
  // router's news late, so the choice is noted here.
  const newestChoice = useRef('');
  const blocker = useBlocker(
    useCallback<BlockerFunction>(
      ({ currentLocation, nextLocation }) => {
        const { leaves = opensOtherPage } = latest.current;
        newestChoice.current = nextLocation.key;
        return edits.size > 0 && leaves(currentLocation, nextLocation);
      },
      [edits],
    ),
  );
  useEffect(() => {
    if (blocker.state !== 'blocked') return;
    let shown = true;
    void settle().then((leave) => {
      if (!shown || newestChoice.current !== blocker.location.key) return;
      if (leave) blocker.proceed();
      else blocker.reset();
    });
    return () => {
      shown = false;
    };
  }, [blocker, settle]);

  useEffect(() => {
    open.current = true;
    const hasFailed = () => standing.current.state === 'failed';
    const onConnection = () => {
      if (hasFailed() && !isRefusal(standing.current.failure)) void flush();
    };
    // A phone may end a hidden page without a word, so what waits goes out at once.
    const onHidden = () => {
      if (document.visibilityState === 'hidden') edits.flushAtOnce();
    };
    const onUnload = (event: BeforeUnloadEvent) => {
      if (edits.size === 0) return;
      const arrives = !hasFailed() && pause.current === firstPause && !deviceIsOffline();
      edits.flushAtOnce();
      // Of what may not get out in time, the browser warns the user.
      if (!arrives || !writesOutlivePage() || edits.size > lastEditsLimit) event.preventDefault();
    };
    document.addEventListener('visibilitychange', onHidden);
    window.addEventListener('pagehide', edits.flushAtOnce);
    window.addEventListener('beforeunload', onUnload);
    window.addEventListener('online', onConnection);
    const withdraw = offerUnsavedWork({ settle, flush, state: () => standing.current.state });
    return () => {
      open.current = false;
      document.removeEventListener('visibilitychange', onHidden);
      window.removeEventListener('pagehide', edits.flushAtOnce);
      window.removeEventListener('beforeunload', onUnload);
      window.removeEventListener('online', onConnection);
      withdraw();
      void flush();
    };
  }, [edits, flush, settle]);

  return {
    put,
    waitingFor: edits.of,
    flush,
    settle,
    state: saving.state,
    error: saving.state === 'failed' ? describeRequestError(saving.failure) : '',
    question: confirmationModal,
    asking: confirmationOpen,
  };
}
