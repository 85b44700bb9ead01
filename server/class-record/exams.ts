/*
 * Brings examination scores into a class record, either from stored results or from a list in the
 * request. importScores finds the load, the exam and a column that the exam may have already.
 * Without such a column it creates the item first and then stores the scores under its id; with
 * one it hands over to renewScores, which changes only what differs and wasn't typed. The exam's
 * id is written to the column in both cases, so that a later import finds it again.
 */
import { counted, grouped } from '../../src/app/ui/counted.ts';
import { Reply } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound } from '../core/errors.ts';
import { id, listOf, number, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import type { Call } from '../core/request.ts';
import { createItem } from './assessments.ts';
import { type Column, columnOf, type Exam, resultsFor } from './examResults.ts';
import { learnersOf } from './formerClasses.ts';
import { type OpenLoad, requireOwnLoad, requireUnfinalized } from './reach.ts';
import { scoreCorrection } from './rubricScores.ts';
import { requireInRange } from './scores.ts';

/**
 * Makes an examination of the class record from the scores of the learning system, or from a list of scores. Imported
 * again, an exam brings its new results; what the teacher has typed since stays.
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
  const known = exam ? columnOf(db, load, exam) : undefined;
  // Without an exam the list from the request is used, and a request without a list creates a
  // column with no scores.
  const results = exam ? requireResults(db, load, exam, known) : (sent.scores ?? []);
  if (exam && known) {
    // An older column may have been found by its title and highest score. Once it carries the
    // exam's id, a change of either no longer hides it.
    nameExam(db, known.id, exam);
    return renewScores(call, load, known, results);
  }
  // Results of an exam have been narrowed down to this class already, while a list can name
  // anyone.
  if (!exam) requireEnrolled(db, load, results);
  // The fields after the spread override what was sent. An exam worth 40 gives 40 even if the
  // request says 50, and with neither the highest score is 100.
  const item = {
    ...body,
    component: 'quarterly_exam',
    title: sent.title ?? exam?.title ?? '',
    highest_possible_score: exam?.max_grade ?? sent.highest_possible_score ?? 100,
  };
  const item_id = createItem({ ...call, body: item }, load);
  if (exam) nameExam(db, item_id, exam);
  // A learner without a score gets no row, but a 0 is stored.
  const scored = results.filter(({ score }) => score !== null);
  for (const { student_id, score } of scored) {
    requireInRange(item, score);
    // Scores from a list count as typed, so a renewal leaves them as they are.
    const given = { score, is_imported: exam ? 1 : 0 };
    storeNewest(call, 'grade_scores', { item_id, learner_id: student_id }, given, recordedAt);
  }
  return new Reply({
    message: `“${item.title}” was imported with the scores of ${counted(scored.length, 'learner')}.`,
    data: { id: item_id },
  });
}

function requireEnrolled(db: Database, load: OpenLoad, results: readonly Result[]): void {
  const enrolled = new Set(learnersOf(db, load).map(({ id }) => id));
  // One learner from outside the class is enough to refuse the whole list.
  if (results.some(({ student_id }) => !enrolled.has(student_id))) {
    throw invalid({ scores: ['A learner in the list is not enrolled in this class.'] });
  }
}

const nameExam = (db: Database, item: number, exam: Exam) =>
  db.run('UPDATE grade_items SET exam_id = ? WHERE id = ?', [exam.id, item]);

type Result = { student_id: number; score: number | null };

function requireResults(db: Database, load: OpenLoad, exam: Exam, known: Column | undefined): Result[] {
  const results = resultsFor(db, load, exam, known);
  // Scores that count from another class are left out here, or they would count twice. If that
  // leaves none, the length of results tells whether they came along from elsewhere or there were
  // none to begin with.
  const own = results.filter(({ is_elsewhere }) => !is_elsewhere);
  if (own.length) return own;
  throw invalid({
    exam_id: [
      results.length
        ? 'The scores of this examination have come along from other classes already.'
        : 'No learner of this class has a score in this examination yet.',
    ],
  });
}

/** What was typed, if only on a device that hasn't sent it yet, is newer than any result. */
function renewScores(call: Call, load: OpenLoad, column: Column, results: readonly Result[]): Reply {
  const { db, recordedAt, corrections } = call;
  requireUnfinalized(db, [load.id], load.period);
  // Rows without the is_imported mark count as imported if they were recorded at the same moment
  // as the column.
  const stored = db.all<{ learner: number; score: number | null; recorded_at: string; is_imported: number }>(
    `SELECT learner_id AS learner, score, recorded_at, COALESCE(is_imported, recorded_at = ?) AS is_imported
     FROM grade_scores WHERE item_id = ?`,
    [column.recorded_at, column.id],
  );
  const before = new Map(stored.map((one) => [one.learner, one]));
  // A learner without a row differs from any result, and isn't typed either, so the score is
  // added. With stored scores of 20 imported, 25 typed and none, and results of 23 for all three,
  // other has 3, typed has 1, and the loop writes 2.
  const other = results.filter(({ student_id, score }) => before.get(student_id)?.score !== score);
  const typed = other.filter(({ student_id }) => before.get(student_id)?.is_imported === 0);
  const within = `${load.subject_name}, ${load.section_name}, Term ${load.period}`;
  let added = 0;
  for (const { student_id, score } of other.filter((result) => !typed.includes(result))) {
    requireInRange(column, score);
    const former = before.get(student_id);
    const key = { item_id: column.id, learner_id: student_id };
    // The old time is kept instead of the time of this import. Otherwise a score typed earlier on
    // a device that is still offline would lose against the result when it arrives.
    const since = former?.recorded_at ?? column.recorded_at;
    storeNewest(call, 'grade_scores', key, { score, is_imported: 1 }, since);
    // A stored null is passed as undefined, just like a missing row.
    const replaced = scoreCorrection(student_id, former?.score ?? undefined, score);
    if (replaced) corrections.made.push({ ...replaced, of: column.title, within, recordedAt });
    else added += 1;
  }
  // In the example above this is 3 - 1 - 1 = 1.
  const renewed = other.length - typed.length - added;
  // This is also true when nothing had to be written.
  corrections.areAll = added === 0;
  call.event.details = `${load.subject_name}, ${load.section_name}: ${column.title}, ${counted(added, 'score')}`;
  return new Reply({
    message: renewalText(column.title, added, renewed, typed.length),
    data: { id: column.id },
  });
}

function renewalText(title: string, added: number, renewed: number, typed: number): string {
  const more = added === 1 ? 'the score of 1 more learner' : `the scores of ${grouped(added)} more learners`;
  // Counts of 0 turn into falsy parts and are filtered out. With 0 added, 5 renewed and 2 typed,
  // two sentences remain; with nothing at all, the text below steps in.
  const parts = [
    added && `“${title}” has ${more} now.`,
    renewed && `${counted(renewed, 'score')} of “${title}” took the new result.`,
    typed === 1 && `1 score of “${title}” differs from the result and was left as it was typed.`,
    typed > 1 &&
      `${counted(typed, 'score')} of “${title}” differ from the results and were left as they were typed.`,
  ].filter(Boolean);
  return parts.join(' ') || `“${title}” has all scores of this examination already.`;
}

function requireExam(db: Database, examId: number, subjectId: number): Exam {
  // An exam of another subject is answered like one that doesn't exist.
  const exam = db.get<Exam>('SELECT * FROM exams WHERE id = ? AND subject_id = ?', [examId, subjectId]);
  if (!exam) throw notFound('This examination was not found for the subject.');
  return exam;
}
