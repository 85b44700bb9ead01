import { type ReactNode, useCallback, useEffect, useLayoutEffect, useMemo } from 'react';
import { announce } from '@/app/events';
import { askBeforeClosing } from '@/app/saving/askBeforeClosing';
import { useAuth } from '@/app/session/useAuth';
import { pageStorage, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import { useStored } from '@/app/store';
import { MessageModal } from '@/app/ui/MessageModal';
import { holdUnsavedWork } from '@/app/ui/unsavedPages';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useWayOff } from '@/app/ui/useWayOff';
import { ExamEnd } from './ExamEnd';
import { ExamQuestions } from './ExamQuestions';
import { ExamWarning } from './ExamWarning';
import { createExamRun, type ExamRun } from './examRun';
import { isExamOpen } from './examState';
import { leaveQuestion } from './handInQuestions';
import { RefusedSubmissions } from './RefusedSubmissions';
import { SynchronizationPanel } from './SynchronizationPanel';
import './ExamHall.css';

type Props = {
  /** The list of examinations. It is drawn anew, and so loads again, after each examination. */
  children: (hall: { launch: ExamRun['launch']; launching: number | null }) => ReactNode;
};

/** Where a learner writes examinations: the list, or in its place the one that is open. */
export function ExamHall({ children }: Props) {
  const { user } = useAuth();
  const actorId = user?.id ?? 0;
  const run = useMemo(() => createExamRun(actorId), [actorId]);
  const state = useStored(run.state, (now) => now);
  useEffect(() => run.open(), [run]);
  useExamFlag(isExamOpen(state));
  const leaveDialog = useLeaveDialog(run, state.phase === 'answering');

  if (state.phase === 'answering') {
    return (
      <>
        <ExamQuestions run={run} state={state} />
        {leaveDialog}
      </>
    );
  }
  if (state.phase === 'synchronizing') return <SynchronizationPanel run={run} state={state} />;
  if (state.phase === 'ended') return <ExamEnd state={state} onReturn={run.returnToCatalogue} />;
  const launching = state.phase === 'catalogue' ? state.launching : null;
  return (
    <>
      <RefusedSubmissions actorId={actorId} onSend={run.synchronize} />
      {children({ launch: run.launch, launching })}
      {state.phase === 'warning' ? (
        <ExamWarning state={state} onStart={run.start} onClose={run.returnToCatalogue} />
      ) : (
        <MessageModal
          message={state.error && { text: state.error, type: 'error' }}
          eyebrow="Quillet Courses & Assessments"
          title="The exam could not be opened"
          onClose={run.returnToCatalogue}
        />
      )}
    </>
  );
}

/** Asks before a link, Back, a reload, another school year or the sign-out takes the learner out of an open exam. */
function useLeaveDialog(run: ExamRun, isAnswering: boolean): ReactNode {
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Quillet Courses & Assessments' });
  const mayLeave = useCallback(
    async () => !run.isHeld() || ((await confirmAction(leaveQuestion(run.progress()))) && run.leave()),
    [run, confirmAction],
  );
  useWayOff(run.isHeld, mayLeave);
  useLayoutEffect(() => (isAnswering ? holdUnsavedWork(mayLeave) : undefined), [isAnswering, mayLeave]);
  useEffect(() => {
    // Back may lead to a page from before a new sign-in, which only the browser can hold up.
    const ask = (event: BeforeUnloadEvent) => run.isHeld() && askBeforeClosing(event);
    window.addEventListener('beforeunload', ask);
    return () => window.removeEventListener('beforeunload', ask);
  }, [run]);
  return confirmationModal;
}

/** Tells the rest of the client that nothing may come up over the page. */
function useExamFlag(isOpen: boolean): void {
  useEffect(() => {
    const flag = 'nimbra.exam.active';
    const storage = pageStorage('session');
    if (isOpen) writeStorageSafely(storage, flag, '1');
    else removeStorageSafely(storage, flag);
    announce('nimbra:exam-state');
    return () => {
      removeStorageSafely(storage, flag);
      announce('nimbra:exam-state');
    };
  }, [isOpen]);
}
