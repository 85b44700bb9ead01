import type { ReferenceTeacher } from '../programApi';
import { entryTeacherId, type ScheduleEntry } from '../programEntries';

export function teacherChoiceLabel({ lastname, firstname, employee_id }: ReferenceTeacher): string {
  return `${lastname}, ${firstname}${employee_id ? ` · ${employee_id}` : ''}`;
}

export function teachersOf(
  teachers: readonly ReferenceTeacher[],
  entries: readonly ScheduleEntry[],
): ReferenceTeacher[] {
  const teaching = new Set(entries.map((entry) => String(entryTeacherId(entry) ?? '')));
  return teachers.filter(({ id }) => teaching.has(String(id)));
}

export function findTeacher(
  teachers: readonly ReferenceTeacher[],
  text: string,
): ReferenceTeacher | undefined {
  const typed = text.trim().toLowerCase();
  return teachers.find((teacher) => teacherChoiceLabel(teacher).toLowerCase() === typed);
}

type TeacherName = {
  firstname?: string | null;
  middlename?: string | null;
  lastname?: string | null;
  suffix?: string | null;
};

/** The name as official sheets print it. */
export function teacherFullName(teacher: TeacherName | null | undefined): string {
  const { firstname, middlename, lastname, suffix } = teacher ?? {};
  return [firstname, middlename, lastname, suffix].filter(Boolean).join(' ').toUpperCase();
}
