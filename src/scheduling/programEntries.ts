import { cleanText } from '@/app/http/cleanText';
import { clockMinutes } from './programClock';

export const weekdayNames: readonly string[] = Object.freeze([
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
  'Sunday',
]);

type Id = number | string | null;

export type ProgramSubject = {
  id?: Id;
  name?: string | null;
  code?: string | null;
  category?: string | null;
  subject_type?: string | null;
  curriculum?: string | null;
  grade_level?: number | string | null;
};

type ProgramTeacher = { id?: Id; name?: string | null; profile_photo_ready?: boolean | null };

export type SectionMetrics = {
  learners?: number | null;
  male?: number | null;
  female?: number | null;
  /** The share of periods attended. */
  percentage?: number | null;
};

/** Limits within the term; empty for all of it. */
export type ClassDates = { effective_start?: string | null; effective_end?: string | null };

/** One occurrence of a subject in a class or teacher program, as the server sends it. */
export type ScheduleEntry = ClassDates & {
  /** Rows of a workbook that isn't published yet have texts. */
  id: number | string;
  /** The same for all entries of a class, which has one for each stretch of days. */
  class_id?: Id;
  day: string;
  time_start: string;
  time_end: string;
  subject?: ProgramSubject | null;
  section_id?: Id;
  section_name?: string | null;
  section?: { section_name?: string | null; grade?: { level?: number | null } | null } | null;
  grade_level?: number | string | null;
  teacher?: ProgramTeacher | null;
  teacher_id?: Id;
  /** Rooms are told apart by this text alone. */
  room?: string | null;
  /** Learning by activity sheets, without a room. */
  is_async?: boolean | null;
  weekly_hours?: number | null;
  /** `available` at any time; anything else is self-paced. */
  async_availability?: string | null;
  /** Those of the whole class, when a substitute has it in between: it is changed as one. */
  class_dates?: ClassDates;
  duration_minutes?: number | null;
  semester?: number | null;
  offered_terms?: number[] | null;
  can_update_location?: boolean | null;
  staffing_marked?: boolean | null;
  section_metrics?: SectionMetrics | null;

  // A subject may also come as flat fields.
  subject_id?: Id;
  subject_name?: string | null;
  subject_code?: string | null;
  subject_category?: string | null;
  subject_type?: string | null;
  subject_curriculum?: string | null;
  subject_grade_level?: number | string | null;
};

/** A teacher's proposal for the own program, before anything is filled in. */
export const blankReviewEntry = Object.freeze({
  schedule_id: '',
  section_id: '',
  subject_id: '',
  semester: 1,
  day_of_week: 'Monday',
  time_start: '07:00',
  time_end: '08:00',
  room: '',
});

export function entrySubject(entry: ScheduleEntry): ProgramSubject {
  return (
    entry.subject ?? {
      id: entry.subject_id,
      name: entry.subject_name,
      code: entry.subject_code,
      category: entry.subject_category,
      subject_type: entry.subject_type,
      curriculum: entry.subject_curriculum,
      grade_level: entry.subject_grade_level,
    }
  );
}

/** The days for which an occurrence was planned: those of the whole class, or of what is different for some days only. */
export const plannedDates = (entry: ScheduleEntry): ClassDates => entry.class_dates ?? entry;

export function entrySectionName(entry: ScheduleEntry): string | null {
  return cleanText(entry.section_name) ?? cleanText(entry.section?.section_name);
}

export function entryTeacherId({ teacher, teacher_id }: ScheduleEntry): number | string | null {
  return teacher?.id ?? teacher_id ?? null;
}

export function entryTeacherKey(entry: ScheduleEntry): number | string {
  return entryTeacherId(entry) ?? entry.teacher?.name ?? '';
}

export function entrySubjectKey(entry: ScheduleEntry): number | string {
  const { id, code, name } = entrySubject(entry);
  return id ?? code ?? name ?? '';
}

/** The section that holds a subsection: "Grade 11 - Rizal (STEM A)" is part of "Grade 11 - Rizal". */
export function sectionBaseLabel(name: string | null | undefined): string {
  return (name || 'Section').replace(/\s*\([^()]*\)\s*$/, '').trim();
}

/** The catalogue in which a subject stands. */
export function curriculumKey(subject: ProgramSubject | null | undefined): 'k12' | 'sshs' | 'matatag' {
  const curriculum = (subject?.curriculum ?? '').toLowerCase();
  return curriculum === 'sshs' || curriculum === 'matatag' ? curriculum : 'k12';
}

const weekdayOrder = new Map(weekdayNames.map((day, index) => [day, index]));

/** By weekday, then by the clock; of one hour, what comes first in the year. */
export function compareProgramEntries(a: ScheduleEntry, b: ScheduleEntry): number {
  return (
    (weekdayOrder.get(a.day) ?? 99) - (weekdayOrder.get(b.day) ?? 99) ||
    (clockMinutes(a.time_start) ?? 9999) - (clockMinutes(b.time_start) ?? 9999) ||
    (clockMinutes(a.time_end) ?? 9999) - (clockMinutes(b.time_end) ?? 9999) ||
    (a.effective_start || '').localeCompare(b.effective_start || '') ||
    Number(a.id) - Number(b.id) ||
    0
  );
}
