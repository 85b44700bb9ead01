import { openExamPage } from '../api';
import type { ExamResponses, ExamSession, ExamSubmitPayload, IntegrityReason } from '../records';
import { viewOf } from './examView';
import { createAnswerKeeper, readKeptAnswers } from './keptAnswers';
import { countAnsweredQuestions, withAnswers, withSlots } from './responses';

export type Attempt = Awaited<ReturnType<typeof openAttempt>>;

/** The answers of an attempt that is being written, each of them on the device as soon as it is given. */
export async function openAttempt(actorId: number, opened: ExamSession) {
  let session = opened;
  const pageNumber = () => Number(session.navigation?.current_page ?? 0);
  const keeper = createAnswerKeeper(actorId, session.attempt.id);
  const kept = await readKeptAnswers(actorId, session.attempt.id);
  const last = Math.max(0, viewOf(session).questions.length - 1);
  let position = kept?.page === pageNumber() ? Math.min(kept.position, last) : 0;
  // Another device may have been used before.
  let answers = withAnswers(session.attempt.answers ?? {}, kept?.answers ?? {});
  let shown: ExamResponses = {};
  let readShown: () => string[] = () => [];
  const inWords: string[] = [];
  let shownSince = performance.now();

  const keep = () => keeper.keep({ answers, position, page: pageNumber() });

  return {
    id: session.attempt.id,
    session: () => session,
    position: () => position,
    /** All answers so far, for fields that are drawn anew. */
    answers: () => answers,

    /** How long the learner has had the shown page, in milliseconds, also when the device's clock is put right. */
    shownFor: () => performance.now() - shownSince,

    /** Takes the answers of all shown questions as they stand now, with the function that reads them in words. */
    answer(responses: ExamResponses, words = readShown): void {
      shown = responses;
      readShown = words;
      answers = withAnswers(answers, shown);
      keep();
    },

    /** Goes to another question. Tells whether all answers are safe on the device. */
    turnTo(next: number): Promise<boolean> {
      position = next;
      keep();
      return keeper.settled();
    },

    /** Hands in the shown page for the next one. */
    async openNextPage(): Promise<void> {
      const next = await openExamPage({
        exam_id: session.exam.id,
        attempt_id: session.attempt.id,
        page: pageNumber() + 1,
        responses: withSlots(shown),
      });
      inWords.push(...readShown());
      session = { ...session, pages: [next.page], navigation: next.navigation };
      position = 0;
      shown = {};
      shownSince = performance.now();
      keep();
    },

    /** For people, while the page shows them. */
    inWords: () => [...inWords, ...readShown()],

    payload(integrity_reason: IntegrityReason): ExamSubmitPayload {
      const responses = withSlots(answers);
      return {
        exam_id: session.exam.id,
        attempt_id: session.attempt.id,
        responses,
        answered_count: countAnsweredQuestions(responses),
        question_count: viewOf(session).total,
        integrity_reason,
      };
    },
  };
}
