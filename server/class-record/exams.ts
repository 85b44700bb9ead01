import { Reply } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound } from '../core/errors.ts';
import { id, listOf, number, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import type { Call } from '../core/request.ts';
import { createItem } from './assessments.ts';
import { learnersOf } from './formerClasses.ts';
import { type OpenLoad, requireOwnLoad, requireUnfinalized } from './reach.ts';
import { requireInRange } from './scores.ts';

type Exam = { id: number; subject_id: number; title: string; max_grade: number };

/**
 * Makes an examination of the class record from the scores of the learning system, or from a list of scores. Imported
 * again, an exam brings only what its column still lacks: the rest is the teacher's by now.
 */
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
  const known = exam && columnOf(db, load, exam);
  if (known) {
    nameExam(db, known.id, exam);
    return addScores(call, load, known, results);
  }
  const item = {
    ...body,
    component: 'quarterly_exam',
    title: sent.title ?? exam?.title ?? '',
    highest_possible_score: exam?.max_grade ?? sent.highest_possible_score ?? 100,
  };
  const item_id = createItem({ ...call, body: item }, load);
  if (exam) nameExam(db, item_id, exam);
  const scored = results.filter(({ score }) => score !== null);
  for (const { student_id, score } of scored) {
    requireInRange(item, score);
    storeNewest(call, 'grade_scores', { item_id, learner_id: student_id }, { score }, recordedAt);
  }
  const learners = scored.length === 1 ? '1 learner' : `${scored.length} learners`;
  return new Reply({
    message: `“${item.title}” was imported with the scores of ${learners}.`,
    data: { id: item_id },
  });
}

type Column = { id: number; title: string; highest_possible_score: number };

/** Columns of earlier releases don't name their exam: it is told by its title, and by scores that came with the column. */
function columnOf(db: Database, { id: load, period }: OpenLoad, exam: Exam): Column | undefined {
  return db.get<Column>(
    `SELECT id, title, highest_possible_score FROM grade_items i
     WHERE load_id = :load AND period = :period AND (exam_id = :exam
       OR exam_id IS NULL AND component = 'quarterly_exam' AND title = :title AND highest_possible_score = :highest
         AND EXISTS (SELECT 1 FROM grade_scores s WHERE s.item_id = i.id AND s.recorded_at = i.recorded_at))
     ORDER BY exam_id IS NULL, id`,
    { load, period, exam: exam.id, title: exam.title, highest: exam.max_grade },
  );
}

const nameExam = (db: Database, item: number, exam: Exam) =>
  db.run('UPDATE grade_items SET exam_id = ? WHERE id = ?', [exam.id, item]);

type Result = { student_id: number; score: number | null };

function addScores(call: Call, load: OpenLoad, column: Column, results: readonly Result[]): Reply {
  const { db, recordedAt } = call;
  requireUnfinalized(db, [load.id], load.period);
  const scored = db.all<{ id: number }>('SELECT learner_id AS id FROM grade_scores WHERE item_id = ?', [
    column.id,
  ]);
  const known = new Set(scored.map(({ id }) => id));
  const added = results.filter(({ student_id }) => !known.has(student_id));
  for (const { student_id, score } of added) {
    requireInRange(column, score);
    storeNewest(call, 'grade_scores', { item_id: column.id, learner_id: student_id }, { score }, recordedAt);
  }
  call.event.details = `${load.subject_name}, ${load.section_name}: ${column.title}, ${added.length} scores`;
  const more =
    added.length === 1 ? 'the score of 1 more learner' : `the scores of ${added.length} more learners`;
  return new Reply({
    message: added.length
      ? `“${column.title}” has ${more} now.`
      : `“${column.title}” has all scores of this examination already.`,
    data: { id: column.id },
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
