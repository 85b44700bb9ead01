import { dateLabel } from '../../../src/app/dates/calendarDates.ts';
import { notify } from '../../app/notify.ts';
import { manilaDate } from '../../core/clock.ts';
import type { Call } from '../../core/request.ts';
import { settleRequest } from './requestNotices.ts';
import { asksToMove } from './schema.ts';

type Change = { learner: number | null; section_name: string | null; laterDay?: string | null };

/** "in Grade 7 Rosal now". */
export const placeText = ({ section_name, laterDay }: Omit<Change, 'learner'>) =>
  laterDay ? `in ${section_name} from ${dateLabel(laterDay)} on` : `in ${section_name} now`;

/** Tells a learner who has asked for another section that they are in it. */
export function tellOfApproval(call: Call, { learner, ...place }: Change, note: string | null = null): void {
  const news = {
    title: `You are ${placeText(place)}`,
    body: note ?? 'Your school has approved your request.',
  };
  notify(call, { learner }, { ...news, path: '/settings/profile' });
}

type Asked = { id: number; school_id: number; section_name: string; first: string; is_there: number };

/**
 * Whoever is moved by hand into the section that they have asked for has got what they wanted. Left waiting, the request
 * would come up again with the next change of class.
 */
export function settleSectionChange(call: Call, learner: number): void {
  const { db, viewer, now } = call;
  const asked = db.get<Asked>(
    `SELECT r.id, r.school_id, g.name || ' ' || s.section_name AS section_name, e.enrolled_on AS first,
       e.is_active AS is_there
     FROM learners l JOIN users u ON u.student_id = l.id
     JOIN registration_requests r ON r.identifier = l.lrn AND r.status = 'pending'
     JOIN sections s ON s.id = r.section_id JOIN grade_levels g ON g.id = s.grade_level_id
     JOIN enrollments e ON e.learner_id = l.id AND e.section_id = s.id
     WHERE l.id = ? AND ${asksToMove} AND (e.is_active = 1 OR e.exit_date >= date(r.created_at, '+8 hours'))
     ORDER BY e.is_active DESC`,
    [learner],
  );
  if (!asked) return;
  db.run(
    "UPDATE registration_requests SET status = 'approved', reviewed_by = ?, reviewed_at = ? WHERE id = ?",
    [viewer.account.id, now.toISOString(), asked.id],
  );
  settleRequest(call, asked);
  const { section_name, first, is_there } = asked;
  const laterDay = first > manilaDate(now) ? first : null;
  if (is_there) tellOfApproval(call, { learner, section_name, laterDay });
}
