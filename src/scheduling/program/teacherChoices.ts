import { groupedBy } from '@/app/groupedBy';
import { directoryPersonName, joinPersonName, type PersonName, spokenName } from '@/app/personNames';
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

/** Why a name of the school is no choice for any class. */
export function poolProblem(teachers: readonly ReferenceTeacher[], text: string): string | undefined {
  const typed = text.trim().toLowerCase();
  const named = teachers.find(
    (teacher) =>
      teacher.lacks_pool &&
      [teacherChoiceLabel, directoryPersonName, spokenName, joinPersonName, shortName].some(
        (nameOf) => nameOf(teacher).toLowerCase() === typed,
      ),
  );
  return named && `${spokenName(named)} has no class program pool. Set it on the teacher's record.`;
}

const shortName = ({ firstname, lastname }: PersonName) => joinPersonName({ firstname, lastname });

/** The name as official sheets print it. */
export function teacherFullName(teacher: PersonName | null | undefined): string {
  return joinPersonName(teacher ?? {}).toUpperCase();
}
