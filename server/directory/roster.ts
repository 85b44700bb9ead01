import type { Database } from '../core/database.ts';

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
};

/** In SQL: whether there is a photo of a learner, their own or the school's. */
export const hasPhoto = (learner = 'l.id') =>
  `EXISTS (SELECT 1 FROM photos p WHERE p.owner_type IN ('student', 'school_photo') AND p.owner_id = ${learner})`;

/** In SQL: the boys first. */
export const sexOrder = 'l.sex DESC';

/** The learners of a section, the boys first, as every printed list has them. */
export function rosterOf(db: Database, sectionId: number): RosterLearner[] {
  return db
    .all<RosterLearner>(
      `SELECT l.id, l.lrn, l.firstname, l.middlename, l.lastname, l.suffix, l.sex,
         l.lastname || ', ' || l.firstname AS name,
         e.enrolled_on AS enrollment_date, e.exit_date AS attendance_end_date, e.exit_type,
         ${hasPhoto()} AS profile_photo_ready
       FROM enrollments e JOIN learners l ON l.id = e.learner_id
       WHERE e.section_id = ? AND e.is_active = 1
       ORDER BY ${sexOrder}, l.lastname, l.firstname`,
      [sectionId],
    )
    .map((learner) => ({ ...learner, profile_photo_ready: Boolean(learner.profile_photo_ready) }));
}
