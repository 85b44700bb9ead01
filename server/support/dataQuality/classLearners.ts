/*
 * Reads the learners now in the given sections, with the details that rules look at, in a single
 * query. The list is remembered by its sections, so rules that go through the same ones share it.
 */
import type { EnrollmentStatus } from '../../../src/directory/records.ts';
import { manyRows } from '../../core/manyRows.ts';
import { hasGuardian } from '../../directory/learnerDetails.ts';
import { idList } from '../../directory/reach.ts';
import { hasPhoto } from '../../directory/roster.ts';
import type { Scope } from './rule.ts';

export type ClassLearner = {
  id: number;
  name: string;
  lrn: string;
  firstname: string;
  lastname: string;
  sex: string;
  birthdate: string;
  learner_tags: string;
  grade_level: number;
  section_id: number;
  section_name: string;
  enrollment_date: string;
  enrollment_status: EnrollmentStatus;
  /**
   * A number rather than a boolean, since SQLite gives the result of a condition as 1 or 0.
   */
  has_photo: number;
  has_guardian: number;
};

/**
 * Names the fifteen columns of the query below, in the same order. This list, the select and
 * `ClassLearner` have to change together.
 */
const columns = [
  ...(['id', 'name', 'lrn', 'firstname', 'lastname', 'sex', 'birthdate', 'learner_tags'] as const),
  ...(['grade_level', 'section_id', 'section_name', 'enrollment_date', 'enrollment_status'] as const),
  ...(['has_photo', 'has_guardian'] as const),
];

/** Who is in the sections now. Several rules go through them. */
export function classLearners({ db, sections }: Pick<Scope, 'db' | 'sections'>): ClassLearner[] {
  // The query depends on nothing but these ids, which is why they are enough for the name under
  // which the result is remembered.
  const ids = idList(sections.map(({ id }) => id));
  return db.remembered(`learners of ${ids}`, () =>
    manyRows<ClassLearner>(
      db,
      columns,
      `SELECT l.id, l.list_name AS name, l.lrn, l.firstname, l.lastname, l.sex, l.birthdate, l.learner_tags,
         g.level AS grade_level, s.id AS section_id, s.section_name, e.enrolled_on AS enrollment_date,
         e.enrollment_status, ${hasPhoto()} AS has_photo, ${hasGuardian} AS has_guardian
       FROM stays_now e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
       JOIN grade_levels g ON g.id = s.grade_level_id
       WHERE e.section_id IN (SELECT value FROM json_each(:ids))
       ORDER BY g.level, s.section_name, l.list_name, l.id`,
      { ids },
    ),
  );
}
