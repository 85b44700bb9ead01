import type { Database } from '../core/database.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import { idList } from './reach.ts';
import { wayOut } from './stays.ts';

export type RosterLearner = {
  id: number;
  lrn: string;
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  name: string;
  sex: string;
  profile_photo_ready: boolean;
  /** The first day in the section and, after an exit, the last one and how it came. */
  enrollment_date: string;
  attendance_end_date: string | null;
  exit_type: string | null;
  /** After an exit, the first day in the next class of the year. */
  next_class_on: string | null;
  /** All times in the section of a learner who has come back to it. */
  stays?: { start: string; end: string | null }[];
};

/** In SQL: whether there is a photo of a learner, their own or the school's. */
export const hasPhoto = (learner = 'l.id') =>
  `EXISTS (SELECT 1 FROM photos p WHERE p.owner_type IN ('student', 'school_photo') AND p.owner_id = ${learner})`;

/** In SQL: the boys first. */
export const sexOrder = 'l.sex DESC';

/**
 * The learners on a section's class list, the boys first, as every printed list has them. With a span, those who were in it
 * then, whoever is there now. A page on which the present class looks back asks for that too, the class record also for
 * `others` who were in the section until then.
 */
export function rosterOf(
  db: Database,
  sectionId: number,
  span?: Span,
  { withPresent = !span, others = [] }: { withPresent?: boolean; others?: number[] } = {},
): RosterLearner[] {
  return db
    .all<Omit<RosterLearner, 'stays'> & { entry: string; stays: string | null }>(
      `SELECT l.id, l.lrn, l.firstname, l.middlename, l.lastname, l.suffix, l.sex,
         l.list_name AS name,
         e.enrolled_on AS enrollment_date, e.exit_date AS attendance_end_date, ${wayOut} AS exit_type,
         iif(e.exit_date IS NULL, NULL, (SELECT MIN(n.enrolled_on) FROM enrollments n WHERE n.learner_id = e.learner_id
           AND n.school_year_id = e.school_year_id AND n.enrolled_on > e.exit_date)) AS next_class_on,
         ${hasPhoto()} AS profile_photo_ready,
         -- Of a learner who has come back, the entry that counts in the span.
         max(iif(e.enrolled_on <= :end, 1, 0) || e.enrolled_on) AS entry,
         iif(COUNT(*) > 1, json_group_array(json_object('start', e.enrolled_on, 'end', e.exit_date)), NULL) AS stays
       FROM enrollments e JOIN learners l ON l.id = e.learner_id
       WHERE e.section_id = :section AND (
         (e.enrolled_on <= :end AND (COALESCE(e.exit_date, :start) >= :start
           OR l.id IN (SELECT value FROM json_each(:others))))
         ${withPresent ? 'OR e.id IN (SELECT id FROM class_lists WHERE section_id = :section)' : ''})
       GROUP BY l.id
       ORDER BY ${sexOrder}, l.sort_name`,
      { section: sectionId, start: span?.start ?? null, end: span?.end ?? null, others: idList(others) },
    )
    .map(({ entry: _, stays, ...learner }) => ({
      ...learner,
      ...(stays && { stays: JSON.parse(stays) }),
      profile_photo_ready: Boolean(learner.profile_photo_ready),
    }));
}
