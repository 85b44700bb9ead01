import { Reply } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound } from '../core/errors.ts';
import { id, listOf, number, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import type { Call } from '../core/request.ts';
import { createItem } from './assessments.ts';
import { learnersOf } from './formerClasses.ts';
import { requireOwnLoad } from './reach.ts';
import { requireInRange } from './scores.ts';

type Exam = { id: number; subject_id: number; title: string; max_grade: number };

/** Makes an examination of the class record from the scores of the learning system, or from a list of scores. */
export function importScores(call: Call) {
  const { db, body, recordedAt } = call;
  const sent = readFields(body, {
    load_id: id,
    period: wholeNumber(1, 3),
    exam_id: optional(id),
    title: optional(text()),
    highest_possible_score: optional(number()),
    scores: optional(listOf({ student_id: id, score: optional(number()) })),
  });
  const load = requireOwnLoad(call, sent.period, sent.load_id);
  const exam = sent.exam_id ? requireExam(db, sent.exam_id, load.subject_id) : null;
  const enrolled = new Set(learnersOf(db, load).map((learner) => learner.id));
  const results = exam
    ? resultsOf(db, exam.id).filter(({ student_id }) => enrolled.has(student_id))
    : (sent.scores ?? []);
  if (exam && !results.length) {
    throw invalid({ exam_id: ['No learner of this class has a score in this examination yet.'] });
  }
  if (results.some(({ student_id }) => !enrolled.has(student_id))) {
    throw invalid({ scores: ['A learner in the list is not enrolled in this class.'] });
  }
  const item = {
    ...body,
    component: 'quarterly_exam',
    title: sent.title ?? exam?.title ?? '',
    highest_possible_score: exam?.max_grade ?? sent.highest_possible_score ?? 100,
  };
  const item_id = createItem({ ...call, body: item }, load);
  const scored = results.filter(({ score }) => score !== null);
  for (const { student_id, score } of scored) {
    requireInRange(item, score);
    storeNewest(db, 'grade_scores', { item_id, learner_id: student_id }, { score }, recordedAt);
  }
  const learners = scored.length === 1 ? '1 learner' : `${scored.length} learners`;
  return new Reply({
    message: `“${item.title}” was imported with the scores of ${learners}.`,
    data: { id: item_id },
  });
}

function requireExam(db: Database, examId: number, subjectId: number): Exam {
  const exam = db.get<Exam>('SELECT * FROM exams WHERE id = ? AND subject_id = ?', [examId, subjectId]);
  if (!exam) throw notFound('This examination was not found for the subject.');
  return exam;
}

function resultsOf(db: Database, examId: number) {
  return db.all<{ student_id: number; score: number }>(
    'SELECT learner_id AS student_id, score FROM exam_results WHERE exam_id = ?',
    [examId],
  );
}
