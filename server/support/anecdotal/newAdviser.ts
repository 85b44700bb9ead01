import { dateLabel } from '../../../src/app/dates/calendarDates.ts';
import { notify } from '../../app/notify.ts';
import { manilaDate } from '../../core/clock.ts';
import type { Call } from '../../core/request.ts';

/** In SQL, of a record `r`: whether somebody still has to see to it. */
export const isOpen = "r.archived_at IS NULL AND r.status NOT IN ('resolved', 'closed')";

const willCome = 'An open anecdotal record will come to your class';

/** With a learner who changes class, the open records go to another adviser: nobody else may acknowledge them. */
export function tellNewAdviser(call: Call, learner: number, section: number, first: string): void {
  const open = call.db.all<{ report_no: string; user: number }>(
    `SELECT r.report_no, u.id AS user FROM anecdotal_learners a
     CROSS JOIN anecdotal_records r ON r.id = a.record_id
     CROSS JOIN sections s ON s.id = :section AND s.school_id = r.school_id AND s.school_year_id = r.school_year_id
     JOIN users u ON u.teacher_id = s.adviser_id
     WHERE a.learner_id = :learner AND ${isOpen}`,
    { learner, section },
  );
  const news =
    first > manilaDate(call.now)
      ? { title: willCome, on: ` · ${dateLabel(first)}` }
      : { title: 'An open anecdotal record has come to your class', on: '' };
  for (const { report_no, user } of open) {
    notify(call, { user }, { title: news.title, body: report_no + news.on, path: '/anecdotal' });
  }
}

/** A new record goes to the next adviser, too, when a learner's move is entered already. */
export function tellComingAdvisers(call: Call, record: number): void {
  const coming = call.db.all<{ report_no: string; first: string; user: number }>(
    `SELECT r.report_no, MIN(e.enrolled_on) AS first, u.id AS user FROM anecdotal_records r
     JOIN anecdotal_learners a ON a.record_id = r.id
     JOIN enrollments e ON e.learner_id = a.learner_id AND e.school_year_id = r.school_year_id
       AND e.is_active = 1 AND e.enrolled_on > ?
     JOIN sections s ON s.id = e.section_id JOIN users u ON u.teacher_id = s.adviser_id
     WHERE r.id = ? GROUP BY u.id`,
    [manilaDate(call.now), record],
  );
  for (const { report_no, first, user } of coming) {
    notify(
      call,
      { user },
      { title: willCome, body: `${report_no} · ${dateLabel(first)}`, path: '/anecdotal' },
    );
  }
}

/** Whoever is given a class has its open records, too. */
export function tellOfOpenRecords(call: Call, user: number, section: number): void {
  const open = call.db.all<{ report_no: string }>(
    `SELECT r.report_no FROM anecdotal_records r
     JOIN sections s ON s.id = :section AND s.school_id = r.school_id AND s.school_year_id = r.school_year_id
     WHERE ${isOpen} AND EXISTS (SELECT 1 FROM anecdotal_learners a JOIN class_places e ON e.learner_id = a.learner_id
       WHERE a.record_id = r.id AND e.section_id = s.id)
     ORDER BY r.id`,
    { section },
  );
  if (open.length === 0) return;
  const title =
    open.length === 1
      ? 'Your class has an open anecdotal record'
      : `Your class has ${open.length} open anecdotal records`;
  notify(
    call,
    { user },
    { title, body: open.map(({ report_no }) => report_no).join(', '), path: '/anecdotal' },
  );
}
