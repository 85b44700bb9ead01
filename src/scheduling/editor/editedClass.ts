import { calendarDate } from '../calendarModel';
import { teacherChoiceLabel } from '../program/teacherChoices';
import type { ProgramSection, ReferenceSubject, ReferenceTeacher } from '../programApi';
import { clockMinutes, clockText } from '../programClock';
import {
  entrySubject,
  entryTeacherId,
  type ProgramSubject,
  plannedDates,
  type ScheduleEntry,
} from '../programEntries';
import type { ScheduleBody, ScheduleSuggestion } from './api';

/** A class in the schedule editor. */
export type EditedClass = {
  /** None for a new one. */
  id?: number | string;
  /** Narrows the sections; with a section chosen, its own grade counts. */
  grade_level: string;
  section_id: string;
  /** The term. */
  semester: string;
  offered_terms: number[];
  day_of_week: string;
  /** The days of a subject that is planned as a whole. */
  days: string[];
  subject_id: string;
  teacher_id: string;
  /** What stands in the teacher's field. */
  teacher_query: string;
  room: string;
  time_start: string;
  time_end: string;
  effective_start: string;
  effective_end: string;
};

export function blankClass(term: number, section: ProgramSection | undefined): EditedClass {
  return {
    grade_level: '',
    section_id: String(section?.id ?? ''),
    semester: String(term),
    offered_terms: [term],
    day_of_week: 'Monday',
    days: ['Tuesday', 'Wednesday', 'Thursday', 'Friday'],
    subject_id: '',
    teacher_id: '',
    teacher_query: '',
    room: '',
    time_start: '07:30',
    time_end: '08:30',
    effective_start: '',
    effective_end: '',
  };
}

/** What choosing a suggested teacher and time puts into the form. */
export function suggestedFields(
  { teacher_id, teacher_name, day_of_week, time_start, time_end }: ScheduleSuggestion,
  teachers: readonly ReferenceTeacher[],
) {
  const known = teachers.find(({ id }) => id === teacher_id);
  return {
    teacher_id: String(teacher_id),
    teacher_query: known ? teacherChoiceLabel(known) : teacher_name,
    day_of_week,
    time_start,
    time_end,
  };
}

export function editedClassOf(entry: ScheduleEntry, term: number, teacherLabel: string): EditedClass {
  const { effective_start, effective_end } = plannedDates(entry);
  return {
    id: entry.id,
    grade_level: '',
    section_id: String(entry.section_id ?? ''),
    semester: String(entry.semester ?? term),
    offered_terms: entry.offered_terms ?? [entry.semester ?? term],
    day_of_week: entry.day,
    days: [],
    subject_id: String(entrySubject(entry).id ?? ''),
    teacher_id: String(entryTeacherId(entry) ?? ''),
    teacher_query: teacherLabel,
    room: entry.room ?? '',
    time_start: clockText(entry.time_start),
    time_end: clockText(entry.time_end),
    effective_start: calendarDate(effective_start),
    effective_end: calendarDate(effective_end),
  };
}

/** The first year that a label such as "2026-2027" names; 0 without one. */
export const startOfSchoolYear = (label: string) => Number(/\d{4}/.exec(label)?.[0] ?? 0);

/** The curriculum that a grade follows: Senior High changes over with the years. */
export function programCurriculum(grade: number, yearStart: number): 'matatag' | 'sshs' | 'k12' {
  if (grade < 11) return 'matatag';
  return yearStart >= 2027 || grade === 11 ? 'sshs' : 'k12';
}

const named = (text: string | null | undefined, name: string) => text?.toLowerCase() === name;

/** Those of the grade and its curriculum; all when there are none. */
export function subjectsFor(
  subjects: readonly ReferenceSubject[],
  grade: number,
  yearStart: number,
): readonly ReferenceSubject[] {
  const curriculum = programCurriculum(grade, yearStart);
  const fitting = subjects.filter(
    (subject) =>
      (!subject.grade_level || Number(subject.grade_level) === grade) &&
      named(subject.curriculum, curriculum),
  );
  return fitting.length > 0 ? fitting : subjects;
}

export function teachersFor(
  teachers: readonly ReferenceTeacher[],
  grade: number,
  chosen: string,
): ReferenceTeacher[] {
  const group = levelGroup(grade);
  return teachers.filter(({ id, level_groups }) => level_groups?.includes(group) || String(id) === chosen);
}

export const levelGroup = (grade: number) => (grade >= 11 ? 'shs' : 'jhs');

/** From 2027 on, Senior High plans a subject for all its days at once. */
export function usesSubjectPlan(
  subject: ProgramSubject | undefined,
  grade: number,
  yearStart: number,
): boolean {
  return yearStart >= 2027 && grade >= 11 && named(subject?.curriculum, 'sshs');
}

/** Subjects of which the Grade 12 report card has one line for several terms. */
export function offersSf9Terms(subject: ProgramSubject | undefined, grade: number): boolean {
  if (grade !== 12 || !named(subject?.curriculum, 'k12')) return false;
  return (
    named(subject?.category, 'specialized') || /elective|immersion|techpro/i.test(subject?.subject_type ?? '')
  );
}

export function bodyOf(
  edited: EditedClass,
  schoolYearId: number | undefined,
  hasOffering: boolean,
): ScheduleBody {
  return {
    school_year_id: schoolYearId,
    semester: Number(edited.semester),
    effective_start: edited.effective_start || null,
    effective_end: edited.effective_end || null,
    section_id: Number(edited.section_id),
    subject_id: Number(edited.subject_id),
    teacher_id: Number(edited.teacher_id),
    day_of_week: edited.day_of_week,
    time_start: edited.time_start,
    time_end: edited.time_end,
    room: edited.room || null,
    ...(hasOffering && { offered_terms: edited.offered_terms }),
  };
}

/** How long a class to look for may last: the time of the form within half an hour and three hours. */
export function wantedMinutes({
  time_start,
  time_end,
}: Pick<EditedClass, 'time_start' | 'time_end'>): number {
  const minutes = (clockMinutes(time_end) ?? 480) - (clockMinutes(time_start) ?? 420);
  return Math.min(Math.max(minutes || 60, 30), 180);
}
