/*
 * Drives the exams page while a submission is on its way: the stored entry goes to the server, and
 * the outcome becomes the next page state and a change in the store. `open` starts a visit and
 * lets `restore` pick up what an earlier one left; `restore` hands over to `send`, which also runs
 * from the timer and when the connection returns. The visit's abort signal tells work that is
 * still running that its page has gone.
 */
import { deviceIsOffline } from '@/app/http/retryable';
import type { Store } from '@/app/store';
import type { ExamState, Synchronizing } from './examState';
import { forgetAnswers, keepAnswers } from './keptAnswers';
import {
  findPendingExamSubmission,
  type PendingExamSubmission,
  removePendingExamSubmission,
  savePendingExamSubmission,
  shownAttempt,
} from './submissionStore';
import { submitExamAttempt, unconfirmedNews } from './submitExamAttempt';

const firstPause = 5_000;
const longestPause = 60_000;

/**
 * Takes stored submissions to the server, one at a time, again and again with growing pauses. `questionsOf` answers how
 * to show the questions of an attempt again, if they are still here.
 */
export function createSynchronizer(
  actorId: number,
  state: Store<ExamState>,
  questionsOf: (attemptId: number) => ((error: string) => void) | null,
) {
  // Replaced by each `open`, so running work must hold on to the signal it began with.
  let page = new AbortController();
  let sending = false;
  let pause = firstPause;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function send(submission: PendingExamSubmission): Promise<void> {
    if (sending) return;
    clearTimeout(timer);
    const now = state.get();
    // A retry carries on the message that is already shown. A first try straight from an exam
    // starts with `tried` false.
    const { tried, message } =
      now.phase === 'synchronizing' ? now : { tried: now.phase === 'catalogue', message: '' };
    const shown: Synchronizing = {
      phase: 'synchronizing',
      submission,
      sending: false,
      tried: true,
      message,
      error: '',
    };
    // No timer is set while offline: the `online` event starts the next try.
    if (deviceIsOffline()) return state.set({ ...shown, ...unconfirmedNews() });

    const { signal } = page;
    sending = true;
    state.set({ ...shown, sending, tried });
    // The signal also decides what a confirmation leaves behind: with the page open the entry is
    // removed, otherwise its receipt is stored for `restore` to show.
    const outcome = await submitExamAttempt(submission, () => !signal.aborted);
    // `sending` is left alone here, since by now it may belong to a newer visit; `open` has reset
    // it for that one.
    if (signal.aborted) return;
    sending = false;
    if (outcome.kind === 'confirmed') {
      await forgetAnswers(actorId, submission.attempt_id);
      state.set({ phase: 'ended', exam: submission.exam, recorded: true, message: outcome.message });
    } else if (outcome.kind === 'reopened') {
      await reopen(submission, outcome.error).catch(() => state.set({ ...shown, error: outcome.error }));
    } else if (outcome.kind === 'refused') {
      // `created_at` stays the same, so this replaces the stored entry as the same submission. The
      // refusal keeps `restore` and `onConnection` from sending it again.
      const refused = { ...submission, refusal: outcome.error };
      await savePendingExamSubmission(refused).catch(() => undefined);
      state.set({
        ...shown,
        submission: refused,
        message:
          'The Quillet server did not accept this submission. Your answers stay on this device: show this message to your teacher.',
        error: outcome.error,
      });
    } else {
      state.set({ ...shown, message: outcome.message, error: outcome.error });
      // The pauses run 5, 10, 20, 40 and then 60 seconds, until the connection returns and they
      // start over.
      timer = setTimeout(() => void send(submission), pause);
      pause = Math.min(2 * pause, longestPause);
    }
  }

  /** The attempt is still open, and goes on with the answers that were to be submitted. */
  async function reopen({ attempt_id, payload, exam }: PendingExamSubmission, error: string) {
    const show = questionsOf(attempt_id);
    // Kept before the submission is removed: if this write fails, the answers still stand in the
    // submission, and `send` shows the error.
    if (!show) await keepAnswers(actorId, attempt_id, { answers: payload.responses, page: -1, position: 0 });
    await removePendingExamSubmission(actorId, attempt_id);
    if (show) show(error);
    else state.set({ phase: 'ended', exam, recorded: false, message: error });
  }

  /** Goes on with a submission that an earlier visit has left. */
  async function restore(): Promise<void> {
    const { signal } = page;
    const submission = await findPendingExamSubmission(actorId).catch(() => undefined);
    // The page may have closed or the learner opened an exam during the read, and neither may be
    // overridden.
    if (!submission || signal.aborted || state.get().phase !== 'catalogue') return;
    const { exam, receipt } = submission;
    // The server confirmed this one while no page was open, so it is shown once and not sent.
    if (receipt) {
      state.set({ phase: 'ended', exam, recorded: true, message: receipt });
      return removePendingExamSubmission(actorId, submission.attempt_id).catch(() => undefined);
    }
    const shown = { phase: 'synchronizing' as const, submission, sending: false, tried: true };
    if (deviceIsOffline()) {
      return state.set({
        ...shown,
        message: 'Connect to the internet to synchronize your exam answers and score to the Quillet server.',
        error: 'This device is offline. Synchronization will resume automatically.',
      });
    }
    const message =
      'A previous submission is waiting for the Quillet server. Synchronize now to confirm the score.';
    // Set before `send`, which takes its message from the current state.
    state.set({ ...shown, message, error: '' });
    await send(submission);
  }

  function onConnection() {
    const now = state.get();
    pause = firstPause;
    if (now.phase === 'synchronizing' && !now.submission.refusal) void send(now.submission);
  }

  /** Returns the function for when the page goes. */
  function open(): () => void {
    page = new AbortController();
    sending = false;
    window.addEventListener('online', onConnection);
    // Subscribed before `restore` runs, so that the attempt it puts on the page is noted too.
    const stopNoting = state.subscribe(() => {
      const now = state.get();
      shownAttempt.id = now.phase === 'synchronizing' ? now.submission.attempt_id : null;
    });
    void restore();
    return () => {
      stopNoting();
      shownAttempt.id = null;
      // A request under way is not cancelled; the signal only ends further tries and keeps its
      // outcome off the page.
      page.abort();
      clearTimeout(timer);
      window.removeEventListener('online', onConnection);
    };
  }

  return { open, restore, send };
}
