import { getAuthToken } from '@/app/http/apiClient';
import { describeRequestError, refusalCode } from '@/app/http/reply';
import { createStore } from '@/app/store';
import { captureDeviceLocation } from '@/attendance/deviceLocation';
import { sendWaitingExams } from '../../waitingExams';
import { launchExam, openExamSession } from '../api';
import type { ExamListEntry, ExamResponses, IntegrityReason } from '../records';
import { type Attempt, openAttempt } from './attempt';
import { type Answering, catalogue, type ExamState } from './examState';
import { viewOf } from './examView';
import { armedAfter } from './integrityMonitor';
import { savePendingExamSubmission } from './submissionStore';
import { createSynchronizer } from './synchronizer';

export type ExamRun = ReturnType<typeof createExamRun>;

type LaunchableExam = Pick<ExamListEntry, 'id' | 'provider' | 'subject_name' | 'title'>;

/** A learner's way through an examination, for as long as the page is open. */
export function createExamRun(actorId: number) {
  const state = createStore<ExamState>(catalogue);
  let attempt: Attempt | null = null;
  const synchronizer = createSynchronizer(actorId, state, (attemptId) =>
    attempt?.id === attemptId ? (error) => showQuestions({ error }) : null,
  );

  async function launch(exam: LaunchableExam) {
    const now = state.get();
    if (now.phase !== 'catalogue' || now.launching !== null) return;
    const launching: ExamState = { ...catalogue, launching: exam.id };
    state.set(launching);
    // An earlier submission may have been found meanwhile: it goes first.
    const show = (next: ExamState) => state.get() === launching && state.set(next);
    try {
      // The teacher may have changed where it is taken since the list was read.
      const launched = await launchExam(exam).catch(async (failure) => {
        if (refusalCode(failure) !== 'not_at_school') throw failure;
        return launchExam(exam, await captureDeviceLocation({ force: true }));
      });
      const title = [exam.subject_name, exam.title].filter(Boolean).join(' · ');
      show({ phase: 'warning', launch: launched, title, starting: false, error: '' });
    } catch (failure) {
      const error = describeRequestError(failure, 'The Quillet exam could not be opened.');
      show({ ...catalogue, error });
    }
  }

  async function start() {
    const now = state.get();
    if (now.phase !== 'warning' || now.starting) return;
    state.set({ ...now, starting: true, error: '' });
    try {
      const session = await openExamSession(now.launch.exam_id);
      const exam = { ...session.exam, title: now.title || session.exam.title };
      attempt = await openAttempt(actorId, { ...session, exam });
      showQuestions();
    } catch (failure) {
      const error = describeRequestError(failure, 'The Quillet attempt could not be started.');
      state.set({ ...now, error });
    }
  }

  function showQuestions(now: Partial<Answering> = {}) {
    if (!attempt) return;
    const [session, position] = [attempt.session(), attempt.position()];
    const idle = { loading: false, submitting: false, error: '' };
    state.set({ phase: 'answering', session, position, ...idle, ...now });
  }

  /** Shows another question, once the answers are safe on the device. */
  async function turnTo(position: number) {
    const now = state.get();
    if (now.phase !== 'answering' || now.loading || now.submitting || !attempt) return;
    const isKept = await attempt.turnTo(position);
    if (state.get() !== now) return;
    showQuestions({
      error: isKept ? '' : 'This device has no room left to keep your answers. Keep this exam open.',
    });
  }

  async function openNextPage(now: Answering, left: Attempt) {
    state.set({ ...now, loading: true, error: '' });
    let error = '';
    try {
      await left.openNextPage();
    } catch (failure) {
      error = describeRequestError(
        failure,
        'The next exam question could not be opened. Your current answer is still on this page; try again.',
      );
    }
    const then = state.get();
    // The exam may have been submitted meanwhile, because the learner has left it.
    if (then.phase === 'answering' && !then.submitting && attempt === left) showQuestions({ error });
  }

  const store = (left: Attempt, reason: IntegrityReason) => {
    const payload = left.payload(reason);
    const { answered_count, question_count } = payload;
    const { id, title } = left.session().exam;
    return savePendingExamSubmission({
      actor_id: actorId,
      payload,
      exam: { id, title },
      answered_count,
      question_count,
      in_words: left.inWords(),
    });
  };

  async function submit(reason: IntegrityReason = null) {
    const now = state.get();
    if (now.phase !== 'answering' || now.submitting || !attempt) return;
    // The sign-in page is about to take this one's place: the learner hasn't left the exam.
    if (reason && !getAuthToken()) return;
    if (!reason && now.loading) return;
    if (!reason && viewOf(now.session).hasNextPage) return openNextPage(now, attempt);
    const submission = await handIn(now, attempt, reason);
    if (submission) await synchronizer.send(submission);
  }

  /** Stores the answers as they are to be sent. Null when the device can't keep them: the exam then stays open. */
  async function handIn(now: Answering, left: Attempt, reason: IntegrityReason) {
    state.set({ ...now, submitting: true, error: '' });
    try {
      return await store(left, reason);
    } catch {
      showQuestions({
        error:
          'Tavrel could not protect a local copy of your answers. Keep this exam open and free storage before submitting again.',
      });
      return null;
    }
  }

  /** Whether leaving now would hand in the exam. Just after its start, and once the session has ended, nothing does. */
  function isHeld(): boolean {
    const now = state.get();
    const isOpen = now.phase === 'answering' && !now.submitting && getAuthToken() !== null;
    return isOpen && (attempt?.shownFor() ?? 0) >= armedAfter;
  }

  /**
   * Hands in the exam of a learner who leaves it by a link and has been asked; the next visit shows the receipt. Answers
   * whether the learner may go.
   */
  async function leave(): Promise<boolean> {
    const now = state.get();
    if (now.phase !== 'answering' || now.submitting || !attempt) return true;
    const submission = await handIn(now, attempt, 'screen_switch');
    if (!submission) return false;
    attempt = null;
    state.set(catalogue);
    void sendWaitingExams(actorId);
    return true;
  }

  /**
   * The page is here. Returns the function for when it goes: an exam that nobody has handed in by then stays open, as
   * after a crash. So it is when the session ends.
   */
  function open(): () => void {
    const close = synchronizer.open();
    return () => {
      close();
      attempt = null;
      state.set(catalogue);
    };
  }

  function returnToCatalogue() {
    attempt = null;
    state.set(catalogue);
    void synchronizer.restore();
  }

  return {
    state,
    open,
    launch,
    start,
    answer: (responses: ExamResponses, inWords?: () => string[]) => attempt?.answer(responses, inWords),
    answers: (): ExamResponses => attempt?.answers() ?? {},
    /** How many questions there are, and how many have an answer. */
    progress: () => attempt?.payload(null) ?? { answered_count: 0, question_count: 0 },
    turnTo,
    submit,
    isHeld,
    leave,
    synchronize: synchronizer.send,
    returnToCatalogue,
  };
}
