import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { type Location, useBlocker } from 'react-router';
import { describeRequestError } from '@/app/http/reply';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { discardQuestion, offerUnsavedWork } from './unsavedWork';
import { createWaitingEdits, type Place, type SavingState } from './waitingEdits';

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
  send: (place: P, edits: Map<string, E>) => Promise<void>;
  eyebrow: string;
  /** False while the edits are half done: then they only go out when the page moves on or the user saves. */
  ready?: () => boolean;
  /** True for a change of address that takes the edits off the screen; by default, another page. */
  leaves?: (from: Location, to: Location) => boolean;
  /** The user went on without the edits: the page no longer shows what it should. */
  onDiscard?: () => void;
};

const opensOtherPage = (from: Location, to: Location) => from.pathname !== to.pathname;

/** Saves a page's edits by itself, and lets none be lost when the page moves on or is left. */
export function useAutosave<P extends Place, E>(options: Options<P, E>): Autosave<P, E> {
  const { delay, eyebrow, leaves = opensOtherPage } = options;
  const [saving, setSaving] = useState({ state: 'saved' as SavingState, failure: null as unknown });
  const { confirmAction, confirmationModal, confirmationOpen } = useConfirmDialog({ eyebrow });
  const latest = useRef(options);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    latest.current = options;
  });

  const edits = useMemo(
    () =>
      createWaitingEdits<P, E>({
        send: (place, waiting) => latest.current.send(place, waiting),
        onChange: (state, failure) =>
          setSaving((was) => (was.state === state && was.failure === failure ? was : { state, failure })),
      }),
    [],
  );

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
  const blocker = useBlocker(({ currentLocation, nextLocation }) => {
    newestChoice.current = nextLocation.key;
    return edits.size > 0 && leaves(currentLocation, nextLocation);
  });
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
    // A phone may end a hidden page without a word, so what waits goes out at once.
    const onHidden = () => {
      if (document.visibilityState === 'hidden') void flush();
    };
    const onUnload = (event: BeforeUnloadEvent) => {
      if (edits.size > 0) event.preventDefault();
    };
    document.addEventListener('visibilitychange', onHidden);
    window.addEventListener('beforeunload', onUnload);
    const withdraw = offerUnsavedWork({ settle, flush });
    return () => {
      document.removeEventListener('visibilitychange', onHidden);
      window.removeEventListener('beforeunload', onUnload);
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
