import { dateLabel } from '../../../src/app/dates/calendarDates.ts';
import { notify } from '../../app/notify.ts';
import { manilaDate } from '../../core/clock.ts';
import type { Call } from '../../core/request.ts';

/** With a learner who changes class, the open records go to another adviser: nobody else may acknowledge them. */
export function tellNewAdviser(call: Call, learner: number, section: number, first: string): void {
  const open = call.db.all<{ report_no: string; user: number }>(
    `SELECT r.report_no, u.id AS user FROM anecdotal_learners a
     CROSS JOIN anecdotal_records r ON r.id = a.record_id
     CROSS JOIN sections s ON s.id = :section AND s.school_id = r.school_id AND s.school_year_id = r.school_year_id
     JOIN users u ON u.teacher_id = s.adviser_id
     WHERE a.learner_id = :learner AND r.archived_at IS NULL AND r.status NOT IN ('resolved', 'closed')`,
    { learner, section },
  );
  const news =
    first > manilaDate(call.now)
      ? { title: 'An open anecdotal record will come to your class', on: ` · ${dateLabel(first)}` }
      : { title: 'An open anecdotal record has come to your class', on: '' };
  for (const { report_no, user } of open) {
    notify(call, { user }, { title: news.title, body: report_no + news.on, path: '/anecdotal' });
  }
}
