import type { SectionProgram, TeacherProgram } from '../programApi';
import type { ScheduleEntry } from '../programEntries';
import { teacherFullName } from './teacherChoices';

/** One official program sheet: a program record with those of its entries that are shown. */
export type ProgramSheetRecord = {
  /** A section's id, or "teacher-" and the teacher's. */
  id: string;
  name: string;
  entries: ScheduleEntry[];
} & ({ view: 'class'; program: SectionProgram } | { view: 'teacher'; program: TeacherProgram });

export function teacherSheet(program: TeacherProgram): ProgramSheetRecord {
  const { teacher, entries } = program;
  return { view: 'teacher', id: `teacher-${teacher.id}`, name: teacherFullName(teacher), program, entries };
}

export function classSheet(
  program: SectionProgram,
  isShown: (entry: ScheduleEntry) => boolean,
): ProgramSheetRecord {
  const { section, entries } = program;
  return {
    view: 'class',
    id: String(section.id),
    name: section.section_name,
    program,
    entries: entries.filter(isShown),
  };
}
