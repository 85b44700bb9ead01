import { useCallback, useEffect, useRef, useState } from 'react';
import { useBlocker } from 'react-router';
import { holdUnsavedWork } from './unsavedPages';
import { useConfirmDialog } from './useConfirmDialog';

const question = {
  title: 'Leave without saving?',
  text: 'What you have entered here has not been saved and would be lost.',
  confirmLabel: 'Discard',
  danger: true,
};

/**
 * For a page with a button that saves: asks before what was entered on it is left behind. Its own choices ask by
 * `mayLeave`.
 */
export function useUnsavedWork(unsaved: boolean) {
  const { confirmAction, confirmationModal } = useConfirmDialog();
  /** Whoever has let go of it isn't asked again, however long the way off the page takes. */
  const isLetGo = useRef(false);
  if (!unsaved) isLetGo.current = false;
  const isKept = useRef(true);
  isKept.current = unsaved && !isLetGo.current;
  const blocker = useBlocker(
    ({ currentLocation, nextLocation }) =>
      isKept.current && currentLocation.pathname !== nextLocation.pathname,
  );

  const mayLeave = useCallback(async () => {
    if (isKept.current && !(await confirmAction(question))) return false;
    isLetGo.current = true;
    isKept.current = false;
    return true;
  }, [confirmAction]);

  useEffect(() => {
    if (blocker.state !== 'blocked') return;
    void mayLeave().then((isFree) => (isFree ? blocker.proceed() : blocker.reset()));
  }, [blocker, mayLeave]);

  useEffect(() => {
    if (!unsaved) return;
    const ask = (event: BeforeUnloadEvent) => event.preventDefault();
    window.addEventListener('beforeunload', ask);
    const release = holdUnsavedWork(mayLeave);
    return () => {
      window.removeEventListener('beforeunload', ask);
      release();
    };
  }, [unsaved, mayLeave]);

  return { mayLeave, leaveQuestion: confirmationModal };
}

/** For a page with several forms, each of which says by `useUnsavedPart` what it holds. `tell` is for `UnsavedParts`. */
export function useUnsavedParts() {
  const [parts, setParts] = useState<readonly string[]>([]);
  const tell = useCallback((part: string, unsaved: boolean) => {
    setParts((was) => [...was.filter((other) => other !== part), ...(unsaved ? [part] : [])]);
  }, []);
  const unsaved = parts.length > 0;
  return { ...useUnsavedWork(unsaved), unsaved, tell };
}
