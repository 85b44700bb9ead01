import { nameLearner } from '../core/audit.ts';
import type { Database } from '../core/database.ts';
import { forbidden, notFound, RequestError } from '../core/errors.ts';
import { id, isRecord, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { questionsOf } from './pages.ts';
import { type Answers, slotOf } from './questions.ts';
import type { ExamRow } from './reach.ts';

export type Attempt = {
  id: number;
  exam_id: number;
  learner_id: number;
  opened_at: string;
  page: number;
  answers: string;
  submitted_at: string | null;
  finished_at: string | null;
};

export const refused = (message: string) => new RequestError(409, message);

/** Only learners themselves take an examination, each with the own account. */
export function ownLearner({ viewer, event }: Call): number {
  const { student_id } = viewer.account;
  if (!student_id) throw forbidden('Only the learner’s own account can take an examination.');
  nameLearner(event, [student_id]);
  return student_id;
}

export function attemptAt(db: Database, exam_id: number, learner_id: number): Attempt | undefined {
  return db.get<Attempt>('SELECT * FROM exam_attempts WHERE exam_id = ? AND learner_id = ?', [
    exam_id,
    learner_id,
  ]);
}

/** The learner's own attempt that a request names, with its examination. */
export function requireAttempt(call: Call): {
  attempt: Attempt;
  exam: Pick<ExamRow, 'id' | 'is_sequential' | 'max_grade'>;
} {
  const named = readFields(call.body, { exam_id: id, attempt_id: id });
  const attempt = attemptAt(call.db, named.exam_id, ownLearner(call));
  const exam = call.db.get<Pick<ExamRow, 'id' | 'is_sequential' | 'max_grade'>>(
    'SELECT id, is_sequential, max_grade FROM exams WHERE id = ?',
    [named.exam_id],
  );
  if (!exam || attempt?.id !== named.attempt_id) throw notFound('This attempt was not found.');
  return { attempt, exam };
}

type Pages = readonly [first: number, last: number];

/** The pages whose answers a submission may still change: in a sequential examination the open one and the one before. */
export const pagesOfSubmission = (
  { page }: Attempt,
  { is_sequential }: Pick<ExamRow, 'is_sequential'>,
): Pages => (is_sequential ? [page - 1, page] : [0, Number.POSITIVE_INFINITY]);

/** Of some answers, those to questions of these pages. */
function answersOn(db: Database, { id, exam_id }: Attempt, answers: unknown, [first, last]: Pages) {
  const open = new Set(
    questionsOf(db, exam_id)
      .filter(({ page }) => page >= first && page <= last)
      .map(({ slot }) => slot),
  );
  return Object.entries(isRecord(answers) ? answers : {})
    .filter(([name]) => open.has(slotOf(id, name) ?? 0))
    .map(([name, value]) => [name, String(value ?? '')] as const);
}

/**
 * The kept answers with those that came, for the questions of some pages. Earlier pages are closed in a sequential
 * examination, and later ones weren't shown.
 */
export function answersWith({ db, body }: Call, attempt: Attempt, pages: Pages): Answers {
  const slot = (name: string) => slotOf(attempt.id, name) ?? 0;
  const sent = answersOn(db, attempt, body.responses, pages);
  // A box that isn't ticked any more is missing among the fields of its question.
  const answered = new Set(sent.map(([name]) => slot(name)));
  const kept = Object.entries(JSON.parse(attempt.answers) as Answers).filter(
    ([name]) => !answered.has(slot(name)),
  );
  return Object.fromEntries([...kept, ...sent]);
}

/** Whether the answers that came are those that the attempt was finished with. */
export function isSentAgain({ db, body }: Call, attempt: Attempt, pages: Pages): boolean {
  const [sent, kept] = [body.responses, JSON.parse(attempt.answers)].map((answers) =>
    JSON.stringify(answersOn(db, attempt, answers, pages).sort()),
  );
  return sent === kept;
}

export function storeAnswers(
  db: Database,
  { id, page }: Pick<Attempt, 'id' | 'page'>,
  answers: Answers,
): void {
  db.run('UPDATE exam_attempts SET page = ?, answers = ? WHERE id = ?', [page, JSON.stringify(answers), id]);
}
