/*
 * Decides for whom someone may organise and which accounts a scope takes in. The first question is
 * answered from the viewer's role and classes, the second by a piece of SQL about the account `u`.
 * Listing candidates and checking one player use that same piece, so whoever is listed also passes
 * the check under the same scope and eligibility. A query that takes it in must name the users
 * table `u` and pass the values returned with it.
 */
import { managers } from '../../core/callers.ts';
import type { Call } from '../../core/request.ts';
import { isLimited, sectionsInReach } from '../../directory/reach.ts';
import { isTaught } from '../../scheduling/standing.ts';
import { isFamily } from '../table/families.ts';

export type Scope = {
  scope_type: 'subsection' | 'section' | 'grade' | 'school';
  /**
   * Used for sections and subsections; a null matches no section, so mayOrganise refuses it.
   */
  section_id: number | null;
  /**
   * Read only when the scope is a grade.
   */
  grade_level_id: number | null;
};

type Section = { id: number; grade: number; name: string };

/** Staff organise for the classes that they reach, learners for their own. */
function ownSections(call: Call): Section[] {
  const { db, viewer } = call;
  // Learners count only by their stays in the viewer's school year, so a class of another year
  // gives no right.
  const ids =
    viewer.viewerMode === 'staff'
      ? sectionsInReach(db, viewer).map(({ id }) => id)
      : db
          .all<{ section_id: number }>(
            'SELECT section_id FROM stays_now WHERE learner_id = ? AND school_year_id = ?',
            [viewer.account.student_id, viewer.school_year_id],
          )
          .map(({ section_id }) => section_id);
  // The ids travel as one JSON parameter, which keeps the statement the same for any number of
  // them; an empty list gives no sections. Inactive sections drop out here.
  return db.all<Section>(
    `SELECT s.id, g.level AS grade, s.section_name AS name
     FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.id IN (SELECT value FROM json_each(?)) AND s.is_active = 1 ORDER BY g.level, s.section_name`,
    [JSON.stringify(ids)],
  );
}

export function organiserRights(call: Call) {
  // School and grade need a manager whose reach isn't limited; a limited one can still organise
  // for sections.
  const isManager = managers.include(call.viewer) && !isLimited(call.viewer);
  // Families get no sections, and so cannot create anything unless they are managers.
  const sections = call.viewer.viewerMode === 'family' ? [] : ownSections(call);
  const permissions = {
    can_create: isManager || sections.length > 0,
    can_school: isManager,
    can_grade: isManager,
    can_section: sections.length > 0,
  };
  return { permissions, sections };
}

/** Among what an organiser chooses the players of a tournament. */
export function organiserOptions(call: Call) {
  const { permissions, sections } = organiserRights(call);
  const grades = permissions.can_grade ? call.db.all('SELECT id, name FROM grade_levels ORDER BY level') : [];
  return { permissions, sections, grades };
}

/**
 * For a section, even a manager needs it to be among the sections found for them. The right to a
 * grade covers every grade, so its id isn't looked at.
 */
export function mayOrganise(call: Call, { scope_type, section_id }: Scope): boolean {
  const { permissions, sections } = organiserRights(call);
  if (scope_type === 'school') return permissions.can_school;
  if (scope_type === 'grade') return permissions.can_grade;
  return sections.some(({ id }) => id === section_id);
}

/**
 * In SQL: whether the account `u` is within a scope. `:section`, `:grade` and `:year` say where; teachers belong to the
 * classes that they advise or teach.
 */
const within: Record<Scope['scope_type'], string> = {
  school: 'TRUE',
  grade: `(EXISTS (SELECT 1 FROM stays_now e JOIN sections s ON s.id = e.section_id
      WHERE e.learner_id = u.student_id AND e.school_year_id = :year AND s.grade_level_id = :grade)
    OR EXISTS (SELECT 1 FROM teaching_loads l JOIN sections s ON s.id = l.section_id
      WHERE l.teacher_id = u.teacher_id AND s.school_year_id = :year AND s.grade_level_id = :grade AND ${isTaught})
    OR EXISTS (SELECT 1 FROM sections s
      WHERE s.adviser_id = u.teacher_id AND s.school_year_id = :year AND s.grade_level_id = :grade))`,
  section: `(EXISTS (SELECT 1 FROM stays_now e WHERE e.learner_id = u.student_id AND e.section_id = :section)
    OR EXISTS (SELECT 1 FROM teaching_loads l WHERE l.teacher_id = u.teacher_id AND l.section_id = :section
      AND ${isTaught})
    OR EXISTS (SELECT 1 FROM sections s WHERE s.adviser_id = u.teacher_id AND s.id = :section))`,
  subsection: '',
};
// A subsection is matched just as a section is. The record can't refer to its own entry while it
// is being built, so the text is copied afterwards.
within.subsection = within.section;

/**
 * Keep these keys in step with `eligibilities` below: a choice without a condition here would be
 * treated as students.
 */
const roles: Record<string, string> = {
  students: 'u.student_id IS NOT NULL',
  teachers: 'u.teacher_id IS NOT NULL',
  everyone: '(u.student_id IS NOT NULL OR u.teacher_id IS NOT NULL)',
};

export const eligibilities = {
  students: 'Students',
  teachers: 'Teachers',
  everyone: 'Students and teachers',
} as const;

export function eligiblePlayers({ viewer }: Call, scope: Scope, eligibility: string) {
  // Only active accounts of the viewer's school that aren't family accounts pass. The values hold
  // just what the chosen text names: a school scope gives `school` alone, a grade scope adds
  // `grade` and `year`, a section adds `section`.
  return {
    where: `u.is_active = 1 AND u.school_id = :school AND NOT ${isFamily('u')} AND ${roles[eligibility] ?? roles.students}
      AND ${within[scope.scope_type]}`,
    values: {
      school: viewer.school_id,
      ...(scope.scope_type !== 'school' && scope.scope_type !== 'grade' && { section: scope.section_id }),
      ...(scope.scope_type === 'grade' && { grade: scope.grade_level_id, year: viewer.school_year_id }),
    },
  };
}

export function isEligible(
  call: Call,
  scope: Scope,
  eligibility: string,
  user = call.viewer.account.id,
): boolean {
  // The same condition as for the list, narrowed to one account; no row means not eligible.
  const { where, values } = eligiblePlayers(call, scope, eligibility);
  return Boolean(call.db.get(`SELECT 1 FROM users u WHERE u.id = :user AND ${where}`, { ...values, user }));
}
