import { namedInLine } from '../../src/app/personNames.ts';
import { notify } from '../app/notify.ts';
import { worksHere } from '../app/staffNotices.ts';
import type { Call } from '../core/request.ts';
import type { OpenLoad } from './reach.ts';

type Term = Pick<OpenLoad, 'id'> & { period: number };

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
  const corrected = Object.entries(JSON.parse(read.grades))
    // Who has changed classes since gets the grade there.
    .filter(([learner, grade]) => learner in grades && grades[learner] !== grade)
    .map(([learner]) => Number(learner));
  if (corrected.length === 0) return;
  const learners = db.all<{ id: number; name: string; list_name: string }>(
    `SELECT id, spoken_name AS name, list_name FROM learners
     WHERE id IN (SELECT value FROM json_each(?)) ORDER BY sort_name`,
    [JSON.stringify(corrected)],
  );
  const path = `/class-record?load=${load.id}&period=${load.period}`;
  const of = `${load.subject_name}, Term ${load.period}`;
  for (const { id, name } of learners) {
    notify(
      call,
      { learner: id, parentsOf: id },
      { title: 'A released grade was corrected', body: `${name} · ${of}`, path },
    );
  }
  const adviser = db.get<{ id: number }>(
    `SELECT u.id FROM users u WHERE u.teacher_id = ? AND u.id <> ? AND ${worksHere}`,
    [load.adviser_id, viewer.account.id],
  );
  if (!adviser) return;
  const names = namedInLine(learners.map(({ list_name }) => list_name));
  const title = 'Released grades were corrected';
  notify(
    call,
    { user: adviser.id },
    { title, body: `${load.section_name} · ${of}: ${names}`, path, tone: 'warning' },
  );
}
