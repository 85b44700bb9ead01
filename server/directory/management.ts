import { manilaDate } from '../core/clock.ts';
import { invalid } from '../core/errors.ts';
import { flag, id, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { requireGovernance } from './chartAccess.ts';
import { serving, servingToday } from './chartPeople.ts';
import { designationKeyOf, heldDesignations, replaceDesignations } from './governance.ts';
import { gradesCoordinated } from './organizationTiers.ts';
import { keepFormerHeads } from './schoolHeads.ts';
import { staffCatalogs } from './staffCatalogs.ts';

/** The positions of the school's catalogue, and those that its teachers hold already. */
export function positionOptions(call: Call): string[] {
  const held = serving(call).map(({ position }) => position);
  return [...new Set([...staffCatalogs(call).positions.map(({ name }) => name), ...held])];
}

/** Gives a teacher a position, and the coordination of one grade or of none. */
export function saveManagement(call: Call): null {
  const { db, body, event, viewer, now } = call;
  requireGovernance(call);
  const { teacher_id, position, is_grade_level_coordinator, grade_level_id } = readFields(body, {
    teacher_id: id,
    position: text(100),
    is_grade_level_coordinator: flag,
    grade_level_id: optional(id),
  });
  if (!servingToday(call).some((teacher) => teacher.id === teacher_id)) {
    throw invalid({ teacher_id: ['Choose a teacher who serves at this school.'] });
  }
  if (!positionOptions(call).includes(position)) {
    throw invalid({ position: ['Choose a position of the school’s list.'] });
  }
  const grade = db.get<{ level: number }>('SELECT level FROM grade_levels WHERE id = ?', [grade_level_id]);
  if (is_grade_level_coordinator && !grade) {
    throw invalid({ grade_level_id: ['Choose the grade level to coordinate.'] });
  }
  event.subject_id = String(teacher_id);
  keepFormerHeads(db, viewer.school_id);
  db.run('UPDATE teachers SET position = ? WHERE id = ?', [position, teacher_id]);

  const level = is_grade_level_coordinator ? grade?.level : undefined;
  // Whoever coordinates this grade beside another keeps both.
  const present = servingToday(call).find((teacher) => teacher.id === teacher_id)?.designations ?? null;
  if (level && gradesCoordinated(present).includes(level)) return null;
  const held = heldDesignations(db, teacher_id);
  const today = manilaDate(now);
  // What has ended stays on the charts of its year.
  const others = held.filter(({ name, effective_start, effective_end }) => {
    const grades = gradesCoordinated(name);
    const isPresent = (effective_start ?? today) <= today && (effective_end ?? today) >= today;
    return grades.length === 0 || !(isPresent || (level && grades.includes(level)));
  });
  replaceDesignations(db, teacher_id, others);
  if (!level) return null;
  // A duty that had ended begins anew, without its former period.
  const duty = `Grade ${level} Coordinator`;
  replaceDesignations(db, teacher_id, [...others, { key: designationKeyOf(duty), name: duty }]);
  return null;
}
