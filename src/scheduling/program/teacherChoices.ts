import { groupedBy } from '@/app/groupedBy';
import { directoryPersonName, joinPersonName, type PersonName } from '@/app/personNames';
import type { ReferenceTeacher } from '../programApi';
import { entryTeacherId, type ScheduleEntry } from '../programEntries';

export function teacherChoiceLabel(teacher: ReferenceTeacher): string {
  return [directoryPersonName(teacher), teacher.employee_id, teacher.apart].filter(Boolean).join(' · ');
}

/** What is typed counts without capitals. */
const choiceKey = (teacher: ReferenceTeacher) => teacherChoiceLabel(teacher).toLowerCase();

/** A choice is known by its text, so no two teachers may have the same. */
export function toldApart(teachers: readonly ReferenceTeacher[]): ReferenceTeacher[] {
  const byText = groupedBy(teachers, choiceKey);
  return teachers.map((teacher) => {
    const namesakes = byText.get(choiceKey(teacher)) ?? [];
    if (namesakes.length < 2) return teacher;
    const isOnlyOne = namesakes.filter(({ position }) => position === teacher.position).length === 1;
    return { ...teacher, apart: (isOnlyOne && teacher.position) || `record ${teacher.id}` };
  });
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
  return teachers.find((teacher) => choiceKey(teacher) === typed);
}

/** The name as official sheets print it. */
export function teacherFullName(teacher: PersonName | null | undefined): string {
  return joinPersonName(teacher ?? {}).toUpperCase();
}
