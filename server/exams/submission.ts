import { Reply } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { oneOf, optional, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import {
  type Attempt,
  answersWith,
  isSentAgain,
  pagesOfSubmission,
  refused,
  requireAttempt,
  storeAnswers,
} from './attempts.ts';
import { outageOf } from './learningSystem.ts';
import { navigationOf, questionsOf } from './pages.ts';
import { pointsFor } from './questions.ts';

/** The client watches the learner from the third second on; what comes sooner is an event of the start. */
const watchedAfter = 2_000;

/**
 * Grades an attempt and records its score. The first submission that gets so far stands: sent again, or blank from another
 * device, it gets its receipt, while other answers are refused and stay on their device. An attempt that was begun in time
 * is taken however late it comes, and flagged.
 */
export function submitAttempt(call: Call): Reply {
  const { db, now } = call;
  const { attempt, exam } = requireAttempt(call);
  const pages = pagesOfSubmission(attempt, exam);
  if (attempt.finished_at) {
    const isBlank = call.body.answered_count === 0;
    if (isBlank || isSentAgain(call, attempt, pages)) return receiptOf(db, attempt, exam.max_grade);
    throw refused('This examination was handed in from another device already.');
  }
  const { integrity_reason } = readFields(call.body, {
    integrity_reason: optional(oneOf('screen_switch', 'screenshot')),
  });
  if (integrity_reason && now.getTime() - Date.parse(attempt.opened_at) < watchedAfter) {
    throw refused('The exam monitor is still initializing.');
  }
  if (!integrity_reason && navigationOf(db, exam, attempt).has_next_page) {
    throw refused('This attempt still has unanswered pages. Continue through every page before submitting.');
  }
  const answers = answersWith(call, attempt, pages);
  storeAnswers(db, attempt, answers);
  db.run(
    `UPDATE exam_attempts SET integrity_reason = iif(submitted_at IS NULL, :integrity_reason, integrity_reason),
       submitted_at = COALESCE(submitted_at, :now) WHERE id = :id`,
    { integrity_reason, now: now.toISOString(), id: attempt.id },
  );
  const outage = outageOf(db, 'grading');
  if (outage) return outage;

  const points = questionsOf(db, exam.id).map(({ slot, question }) =>
    pointsFor(question, answers, attempt.id, slot),
  );
  const score = Math.round(100 * points.reduce((sum, earned) => sum + earned, 0)) / 100;
  db.run('INSERT INTO exam_results (exam_id, learner_id, score) VALUES (?, ?, ?)', [
    exam.id,
    attempt.learner_id,
    score,
  ]);
  db.run('UPDATE exam_attempts SET finished_at = ? WHERE id = ?', [now.toISOString(), attempt.id]);
  return receiptOf(db, attempt, exam.max_grade);
}

/** The number of the receipt is that of the attempt, under which the school finds its answers again. */
function receiptOf(db: Database, { id: receipt_id, exam_id, learner_id }: Attempt, max_score: number): Reply {
  const result = db.get<{ score: number }>(
    'SELECT score FROM exam_results WHERE exam_id = ? AND learner_id = ?',
    [exam_id, learner_id],
  );
  return new Reply({
    message: 'Your exam was submitted successfully.',
    data: {
      finished: true,
      synchronized: true,
      recorded: true,
      receipt_id,
      score: result?.score ?? null,
      max_score,
    },
  });
}
