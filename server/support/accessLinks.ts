import type { Links } from '../core/accessDecisions.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { advisorySections, linkedLearnerIds, sectionsInReach } from '../directory/reach.ts';

/** How an account was linked to the class, the learner or the teaching load that it asked for. */
export const linksOf: Links = (db, viewer, { section, learner, load }, now) => {
  const today = manilaDate(now);
  const { teacher_id, student_id, school_id } = viewer.account;
  return {
    effective_on: today,
    roles: viewer.roles,
    assigned_school_id: school_id,
    advisory_section: section !== null && advisorySections(db, viewer).some(({ id }) => id === section),
    authorized_section: section !== null && sectionsInReach(db, viewer, section).length > 0,
    teacher_load_assigned:
      load !== null &&
      db.get('SELECT 1 FROM teaching_loads WHERE id = ? AND teacher_id = ?', [load, teacher_id]) !==
        undefined,
    learner_identity: learner !== null && learner === student_id,
    family_relationship: learner !== null && linkedLearnerIds(db, viewer).includes(learner),
    temporary_designations: teacher_id ? designationsOn(db, teacher_id, today) : [],
  };
};

function designationsOn(db: Database, teacher: number, today: string): string[] {
  return db
    .all<{ name: string }>(
      `SELECT name FROM teacher_designations
       WHERE teacher_id = :teacher AND effective_end >= :today AND COALESCE(effective_start, '') <= :today
       ORDER BY place`,
      { teacher, today },
    )
    .map(({ name }) => name);
}
