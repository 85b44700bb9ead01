import { namedInLine } from '../../src/app/personNames.ts';
import { notify } from '../app/notify.ts';
import { worksHere } from '../app/staffNotices.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { linkInYear } from '../directory/schoolYear.ts';
import { type OpenLoad, recordsOfSection } from './reach.ts';

type Term = Pick<OpenLoad, 'id'> & { period: number };

/** In the class of today. */
type ReportedLearner = {
  id: number;
  spoken_name: string;
  list_name: string;
  section_id: number;
  section_name: string;
  adviser_id: number | null;
};

/** Remembers what families and the adviser have read, before the term is reopened. */
export function keepReadGrades({ db }: Call, { id, period }: Term): void {
  db.run(
    `INSERT OR REPLACE INTO withdrawn_grades (load_id, period, grades)
     SELECT load_id, period, grades FROM finalized_terms WHERE load_id = ? AND period = ?`,
    [id, period],
  );
}

/** Tells those who have read another grade, or put it on a report card. */
export function tellOfCorrectedGrades(
  call: Call,
  load: OpenLoad,
  grades: Record<string, number | null>,
): void {
  const { db, viewer } = call;
  const term = [load.id, load.period];
  const read = db.get<{ grades: string }>(
    'SELECT grades FROM withdrawn_grades WHERE load_id = ? AND period = ?',
    term,
  );
  if (!read) return;
  db.run('DELETE FROM withdrawn_grades WHERE load_id = ? AND period = ?', term);
  const before = JSON.parse(read.grades) as Record<string, number>;
  // Who has changed classes since gets the grade there.
  const corrected = Object.entries(grades)
    .filter(([learner, grade]) => (before[learner] ?? null) !== grade)
    .map(([learner]) => Number(learner));
  if (corrected.length === 0) return;
  const learners = db.all<ReportedLearner>(
    `SELECT l.id, l.spoken_name, l.list_name, p.section_id, s.section_name, s.adviser_id
     FROM learners l JOIN class_places p ON p.learner_id = l.id AND p.school_year_id = :year
     JOIN sections s ON s.id = p.section_id
     WHERE l.id IN (SELECT value FROM json_each(:corrected)) ORDER BY l.sort_name`,
    { year: viewer.school_year_id, corrected: JSON.stringify(corrected) },
  );
  const of = `${load.subject_name}, Term ${load.period}`;
  const linkTo = (record: number, period: number | undefined) =>
    linkInYear(`/class-record?load=${record}&period=${period}`, viewer.school_year_id);
  // The family and the adviser of who has changed classes can open the record of the present one alone.
  const pathTo = ({ section_id }: ReportedLearner) => {
    if (section_id === load.section_id) return linkTo(load.id, load.period);
    const records = recordsOfSection(db, viewer, section_id, 'staff');
    const found = records.find(({ subject_id }) => subject_id === load.subject_id) ?? load;
    // A class that was opened later shows the grade in the terms that it has.
    const period = found.periods.includes(load.period) ? load.period : found.periods[0];
    return linkTo(found.id, period);
  };
  for (const learner of learners) {
    notify(
      call,
      { learner: learner.id, parentsOf: learner.id },
      {
        title: learner.id in before ? 'A released grade was corrected' : 'A missing grade was released',
        body: `${learner.spoken_name} · ${of}`,
        path: pathTo(learner),
      },
    );
  }
  for (const [adviserId, advised] of groupedBy(learners, ({ adviser_id }) => adviser_id)) {
    const adviser = db.get<{ id: number }>(
      `SELECT u.id FROM users u WHERE u.teacher_id = ? AND u.id <> ? AND ${worksHere}`,
      [adviserId, viewer.account.id],
    );
    if (!adviser) continue;
    const [first] = advised;
    const names = namedInLine(advised.map(({ list_name }) => list_name));
    notify(
      call,
      { user: adviser.id },
      {
        title: 'Released grades were corrected',
        body: `${first.section_name} · ${of}: ${names}`,
        path: pathTo(first),
        tone: 'warning',
      },
    );
  }
}
