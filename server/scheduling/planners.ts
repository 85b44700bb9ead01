/*
 * Settles who plans the classes of which section. Holders of the planning capability get the
 * sections within their reach, and coordinators those of the grades that their designations in
 * force name. `requirePlanned` makes a guard of this, while `leadersOf` goes the other way, from a
 * grade to the accounts that lead it.
 */
import { coordinatedGrades } from '../../src/directory/appointments.ts';
import type { Callers } from '../core/callers.ts';
import { holders } from '../core/callers.ts';
import { forbidden, notFound } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { designationsInForce, isServing } from '../directory/employment.ts';
import {
  isLimited,
  officeSections,
  type SectionRow,
  sectionsInReach,
  sectionsOfGrades,
} from '../directory/reach.ts';

/** Who plans the classes of the whole school. */
export const planning = 'tavrel.schedules.write';
/** With those who coordinate a grade and plan its classes; `requirePlanned` tells whose section it is. */
export const planners: Callers = holders(planning, 'tavrel.encode');

export function coordinatedSections({ db, viewer }: Call): SectionRow[] {
  if (!viewer.capabilities.has('tavrel.encode')) return [];
  // An account without a teacher matches no row here, and is then treated like a teacher without
  // designations.
  const teacher = db.get<{ designations: string | null }>(
    `SELECT ${designationsInForce} AS designations FROM teachers t WHERE t.id = ?`,
    [viewer.account.teacher_id],
  );
  return sectionsOfGrades(db, viewer, coordinatedGrades(teacher?.designations ?? null));
}

/** The section, when the viewer plans its classes. */
export function requirePlanned(call: Call, sectionId: number): SectionRow {
  const { db, viewer } = call;
  const isManager = viewer.capabilities.has(planning);
  const managed = isLimited(viewer) ? officeSections(db, viewer) : sectionsInReach(db, viewer, sectionId);
  // The capability decides which list counts: a manager's own coordinated grades add nothing to
  // the managed sections.
  const own = isManager ? managed : coordinatedSections(call);
  const section = own.find(({ id }) => id === sectionId);
  if (section) return section;
  // For a manager, a section out of reach looks the same as one that doesn't exist; others are
  // told that they lack the right.
  if (isManager) throw notFound('This section was not found.');
  throw forbidden('You may not plan the classes of this section.');
}

/** The principal and who coordinates the grade. */
export function leadersOf({ db, viewer }: Call, grade: number): number[] {
  // The join leaves out accounts that belong to no teacher.
  const holding = db.all<{ id: number; designations: string | null }>(
    `SELECT u.id, ${designationsInForce} AS designations FROM users u JOIN teachers t ON t.id = u.teacher_id
     WHERE u.is_active = 1 AND ${isServing} AND t.school_id = ?`,
    [viewer.school_id],
  );
  return holding
    .filter(
      ({ designations }) =>
        /school principal/i.test(designations ?? '') || coordinatedGrades(designations).includes(grade),
    )
    .map((leader) => leader.id);
}
