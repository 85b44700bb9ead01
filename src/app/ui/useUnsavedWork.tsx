import { useCallback, useEffect, useRef } from 'react';
import { useBlocker } from 'react-router';
import { holdUnsavedWork } from './unfinishedForms';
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
  const isKept = useRef(true);
  isKept.current = unsaved;
  const blocker = useBlocker(
    ({ currentLocation, nextLocation }) =>
      isKept.current && currentLocation.pathname !== nextLocation.pathname,
  );

  const mayLeave = useCallback(async () => {
    if (isKept.current && !(await confirmAction(question))) return false;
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
    const release = holdUnsavedWork();
    return () => {
      window.removeEventListener('beforeunload', ask);
      release();
    };
  }, [unsaved]);

  return { mayLeave, leaveQuestion: confirmationModal };
}
