import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { type News, notify } from '../app/notify.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call } from '../core/request.ts';

/** Where a family's submission is reviewed; its number follows. */
export const reviewPath = '/parents?family_request=';

export const reviewNews = (request: number, learner: string, place: string): News => ({
  title: 'Family details to review',
  body: `${learner} · ${place}`,
  path: reviewPath + request,
  tone: 'warning',
});

type Waiting = { id: number; name: string; section_name: string; first: string; user: number };

/**
 * With a learner who changes class, or with the whole class, what their families have sent goes to another adviser. One who
 * is just being named doesn't stand on the section's record yet.
 */
export function tellNextReviewer(
  call: Call,
  section: number,
  { learner = null, adviser = null }: { learner?: number | null; adviser?: number | null },
): void {
  const today = manilaDate(call.now);
  const waiting = call.db.all<Waiting>(
    `SELECT r.id, l.spoken_name AS name, s.section_name, e.enrolled_on AS first, u.id AS user
     FROM sections s JOIN school_years y ON y.id = s.school_year_id AND y.end_date >= :today
     JOIN enrollments e ON e.section_id = s.id AND e.is_active = 1 AND e.learner_id = COALESCE(:learner, e.learner_id)
     JOIN learners l ON l.id = e.learner_id
     JOIN family_requests r ON r.learner_id = l.id AND r.status = 'pending'
     CROSS JOIN users u ON u.teacher_id = COALESCE(:adviser, s.adviser_id)
     WHERE s.id = :section AND NOT EXISTS (SELECT 1 FROM notifications n
       WHERE n.path = :path || r.id AND n.user_id = u.id AND n.read_at IS NULL)
     ORDER BY r.id`,
    { section, learner, adviser, today, path: reviewPath },
  );
  for (const { id, name, section_name, first, user } of waiting) {
    const place = first > today ? `${section_name}, from ${dateLabel(first)} on` : section_name;
    notify(call, { user }, reviewNews(id, name, place));
  }
}
