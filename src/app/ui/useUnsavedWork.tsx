import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { isAnswerLost, newestLostAnswer } from '@/app/http/lostAnswers';
import { askBeforeClosing } from '@/app/saving/askBeforeClosing';
import { discardTypedTexts } from '@/app/saving/unfinishedTexts';
import { leaveQuestion } from './lossQuestion';
import { holdUnsavedWork } from './unsavedPages';
import { useHeldParts } from './unsavedParts';
import { useConfirmDialog } from './useConfirmDialog';
import { useWayOff } from './useWayOff';

/**
 * For a page with a button that saves: asks before what was entered on it is left behind. Its own choices ask by
 * `mayLeave`.
 */
export function useUnsavedWork(unsaved: boolean) {
  const { confirmAction, confirmationModal } = useConfirmDialog();
  const [lostBefore] = useState(newestLostAnswer);
  /** False once the user has let go of it, however long the way off the page takes. */
  const isKept = useRef(false);
  const mayLeave = useCallback(async () => {
    if (isKept.current) {
      if (!(await confirmAction(leaveQuestion(isAnswerLost(lostBefore))))) return false;
      discardTypedTexts();
    }
    isKept.current = false;
    return true;
  }, [confirmAction, lostBefore]);

  useWayOff(() => isKept.current, mayLeave);

  useLayoutEffect(() => {
    if (!unsaved) return;
    const keep = () => {
      isKept.current = true;
    };
    keep();
    // The way off the page may have failed, and the user goes on here.
    window.addEventListener('input', keep);
    window.addEventListener('beforeunload', askBeforeClosing);
    const release = holdUnsavedWork(mayLeave);
    return () => {
      isKept.current = false;
      window.removeEventListener('input', keep);
      window.removeEventListener('beforeunload', askBeforeClosing);
      release();
    };
  }, [unsaved, mayLeave]);

  return { mayLeave, leaveQuestion: confirmationModal };
}

/** For a page with several forms, each of which says by `useUnsavedPart` what it holds. `holdPart` is for `UnsavedParts`. */
export function useUnsavedParts() {
  const { unsaved, holdPart } = useHeldParts();
  return { ...useUnsavedWork(unsaved), unsaved, holdPart };
}
