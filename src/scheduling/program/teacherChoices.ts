/*
 * Turns teachers into choice texts and typed text back into a teacher. A list has to go through
 * toldApart first, since findTeacher takes the first match and would otherwise never reach a
 * second teacher of the same text. When no choice fits, poolProblem looks through the wider list
 * for a reason to show.
 */
import { groupedBy } from '@/app/groupedBy';
import { directoryPersonName, joinPersonName, type PersonName, spokenName } from '@/app/personNames';
import { finderOf } from '@/app/textSearch';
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
    // The position helps only if no namesake shares it. A lone teacher without one passes this
    // test too, and then gets the record number below.
    const isOnlyOne = namesakes.filter(({ position }) => position === teacher.position).length === 1;
    // A copy is returned, so the given list stays as it was.
    return { ...teacher, apart: (isOnlyOne && teacher.position) || `record ${teacher.id}` };
  });
}

export function teachersOf(
  teachers: readonly ReferenceTeacher[],
  entries: readonly ScheduleEntry[],
): ReferenceTeacher[] {
  // Ids are compared as text, so 7 and "7" match. An entry without a teacher adds an empty text,
  // which matches no number.
  const teaching = new Set(entries.map((entry) => String(entryTeacherId(entry) ?? '')));
  return teachers.filter(({ id }) => teaching.has(String(id)));
}

export function findTeacher(
  teachers: readonly ReferenceTeacher[],
  text: string,
): ReferenceTeacher | undefined {
  // The whole label has to be typed; part of a name finds nobody.
  const typed = text.trim().toLowerCase();
  return teachers.find((teacher) => choiceKey(teacher) === typed);
}

/** Why somebody of the school, whom the text names and none of the choices, can't be chosen for a class of the pool. */
export function poolProblem(
  teachers: readonly ReferenceTeacher[],
  choices: readonly ReferenceTeacher[],
  text: string,
  pool: 'jhs' | 'shs',
): string | undefined {
  const hasWords = finderOf(text);
  const isNamed = (teacher: ReferenceTeacher) => hasWords(teacherChoiceLabel(teacher));
  // Silent as soon as the text fits any choice, since the user can still pick that one.
  if (!text.trim() || choices.some(isNamed)) return undefined;
  // A teacher without level groups isn't held to be elsewhere; only a filled list that leaves out
  // the pool counts.
  const isElsewhere = ({ level_groups }: ReferenceTeacher) =>
    level_groups?.length && !level_groups.includes(pool);
  const named = teachers.find((teacher) => (teacher.lacks_pool || isElsewhere(teacher)) && isNamed(teacher));
  if (!named) return undefined;
  // The missing pool goes first, as one teacher can meet both conditions and gets a single
  // message.
  return named.lacks_pool
    ? `${spokenName(named)} has no class program pool. Set it on the teacher's record.`
    : `${spokenName(named)} isn't in the ${pool.toUpperCase()} pool. On the teacher's record, set “Class program pool” to “Both JHS and SHS”.`;
}

/** The name as official sheets print it. */
export function teacherFullName(teacher: PersonName | null | undefined): string {
  return joinPersonName(teacher ?? {}).toUpperCase();
}
