import type { Database } from '../core/database.ts';
import { idList } from '../directory/reach.ts';
import { learnersOf } from './formerClasses.ts';
import type { OpenLoad } from './reach.ts';

export type Exam = {
  id: number;
  school_year_id: number;
  subject_id: number;
  /** None when every class with the subject takes it. */
  section_id: number | null;
  title: string;
  max_grade: number;
};

/** An examination as it stands in a class record. */
export type Column = { id: number; title: string; highest_possible_score: number; recorded_at: string };

/** In SQL. Columns of earlier releases don't name their exam: it is told by its title, and by scores that came with the column. */
const isOfExam = `(i.exam_id = :exam OR i.exam_id IS NULL AND i.component = 'quarterly_exam' AND i.title = :title
  AND i.highest_possible_score = :highest
  AND EXISTS (SELECT 1 FROM grade_scores s WHERE s.item_id = i.id AND s.recorded_at = i.recorded_at))`;

const namesOf = ({ id, title, max_grade }: Exam) => ({ exam: id, title, highest: max_grade });

export function columnOf(db: Database, { id: load, period }: OpenLoad, exam: Exam): Column | undefined {
  return db.get<Column>(
    `SELECT id, title, highest_possible_score, recorded_at FROM grade_items i
     WHERE load_id = :load AND period = :period AND ${isOfExam} ORDER BY exam_id IS NULL, id`,
    { load, period, ...namesOf(exam) },
  );
}

type Result = {
  student_id: number;
  score: number;
  /** It stands in the record of another class already, and counts from there. */
  is_elsewhere: number;
};

/**
 * The results that belong in a class record: those of its learners, of everyone who was in the class that the examination was
 * made for, and whatever the column has already, since it counts in the next class too.
 */
export function resultsFor(db: Database, load: OpenLoad, exam: Exam, column: Column | undefined): Result[] {
  return db.all<Result>(
    `SELECT r.learner_id AS student_id, r.score, r.learner_id NOT IN (${scoredInColumn}) AND EXISTS (
       SELECT 1 FROM grade_scores g JOIN grade_items i ON i.id = g.item_id
       JOIN teaching_loads l ON l.id = i.load_id JOIN sections s ON s.id = l.section_id
       WHERE g.learner_id = r.learner_id AND g.score IS NOT NULL AND i.period = :period AND s.id <> :section
         AND s.school_year_id = :year AND l.subject_id = :subject AND ${isOfExam}) AS is_elsewhere
     FROM exam_results r WHERE r.exam_id = :exam AND (r.learner_id IN (SELECT value FROM json_each(:listed))
       OR r.learner_id IN (SELECT learner_id FROM once_listed WHERE section_id = :section AND section_id = :examined)
       OR r.learner_id IN (${scoredInColumn}))`,
    {
      section: load.section_id,
      examined: exam.section_id,
      subject: load.subject_id,
      year: exam.school_year_id,
      period: load.period,
      column: column?.id ?? null,
      listed: idList(learnersOf(db, load).map(({ id }) => id)),
      ...namesOf(exam),
    },
  );
}

const scoredInColumn = 'SELECT learner_id FROM grade_scores WHERE item_id = :column';
