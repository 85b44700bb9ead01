/*
 * Gathers the facts that link an account to the section, learner or load of a request; it decides
 * nothing itself. What the request leaves out comes as null, and the facts about it are then false
 * without a lookup. Temporary designations depend on the account alone.
 */
import type { Links } from '../core/accessDecisions.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { isInForce } from '../directory/employment.ts';
import { advisorySections, linkedLearnerIds, sectionsInReach } from '../directory/reach.ts';
import { isTaught } from '../scheduling/standing.ts';

/** How an account was linked to the class, the learner or the teaching load that it asked for. */
export const linksOf: Links = (db, viewer, { section, learner, load }, now) => {
  // The null checks below matter for comparisons too: without them, a null learner would match a
  // null student_id. The load is matched by section and subject, so another load of the teacher
  // for the same class and subject also counts.
  const { teacher_id, student_id, school_id } = viewer.account;
  return {
    effective_on: manilaDate(now),
    roles: viewer.roles,
    assigned_school_id: school_id,
    advisory_section: section !== null && advisorySections(db, viewer).some(({ id }) => id === section),
    authorized_section: section !== null && sectionsInReach(db, viewer, section).length > 0,
    teacher_load_assigned:
      load !== null &&
      db.get(
        `SELECT 1 FROM teaching_loads n JOIN teaching_loads l ON l.section_id = n.section_id AND l.subject_id = n.subject_id
         WHERE n.id = ? AND l.teacher_id = ? AND ${isTaught}`,
        [load, teacher_id],
      ) !== undefined,
    learner_identity: learner !== null && learner === student_id,
    family_relationship: learner !== null && linkedLearnerIds(db, viewer).includes(learner),
    temporary_designations: teacher_id ? temporaryDesignations(db, teacher_id) : [],
  };
};

/**
 * Only a designation with an end date counts as temporary; an open-ended one is left out.
 */
function temporaryDesignations(db: Database, teacher: number): string[] {
  return db
    .all<{ name: string }>(
      `SELECT d.name FROM teacher_designations d
       WHERE d.teacher_id = ? AND d.effective_end IS NOT NULL AND ${isInForce} ORDER BY d.place`,
      [teacher],
    )
    .map(({ name }) => name);
}
