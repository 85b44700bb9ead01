import { openOverlaps } from '../openOverlaps';
import { clockMinutes, clockText } from '../programClock';
import {
  entrySectionName,
  entrySubject,
  entrySubjectKey,
  type ScheduleEntry,
  weekdayNames,
} from '../programEntries';
import { isTaughtIn } from '../subjectFit';
import { wholeClasses } from '../wholeClasses';

import type {
  MyProgramReview,
  ReviewSection,
  ReviewSubject,
  ScheduleChangeRequest,
  ScheduleProposal,
} from './api';

/** A teacher's proposal as it is typed. */
export type Proposed = {
  /** Empty for a new entry. */
  schedule_id: string;
  section_id: string;
  subject_id: string;
  semester: number;
  day_of_week: string;
  time_start: string;
  time_end: string;
  room: string;
};

const dayOf = (entry: ScheduleEntry & { day_of_week?: string }) => entry.day_of_week ?? entry.day;

/**
 * Whether the program comes to its teacher unasked: until it was confirmed, then only with a change that waits for the
 * teacher, or with classes of this term that are in each other's way.
 */
export function awaitsTeacher(review: MyProgramReview): boolean {
  const { teacher, reviewed_at, requests, entries, current_term } = review;
  const isWaiting = ({ status, is_requester, can_review, approved }: ScheduleChangeRequest) =>
    status === 'pending' && (approved ? is_requester : can_review);
  const ofTerm = entries
    .filter(({ semester }) => semester === (current_term ?? 1))
    .map((entry) => ({ ...entry, teacher_id: teacher.id }));
  return !reviewed_at || requests.some(isWaiting) || openOverlaps(ofTerm).length > 0;
}

/** Words of the search as one text, in what a person sees of the class. */
function matches(entry: ScheduleEntry, search: string): boolean {
  const seen = [entrySectionName(entry), entrySubject(entry).name, dayOf(entry), entry.room].map(
    (text) => text ?? '',
  );
  return seen.join(' ').toLowerCase().includes(search.trim().toLowerCase());
}

export const foundIn = (entries: readonly ScheduleEntry[], search: string) =>
  entries.filter((entry) => matches(entry, search));

/** All of a term that can be looked at, also what isn't published yet. */
export function managedEntries(
  { entries, preview_entries }: MyProgramReview,
  term: number,
  search: string,
): ScheduleEntry[] {
  const all: (ScheduleEntry & { period?: number })[] = [...entries, ...preview_entries];
  return foundIn(
    all.filter(({ semester, period }) => (semester ?? period) === term),
    search,
  );
}

export function figuresOf(entries: readonly ScheduleEntry[]): { label: string; value: number }[] {
  const distinct = (values: unknown[]) => new Set(values.filter(Boolean)).size;
  const classes = wholeClasses(entries);
  const minutes = classes.map(({ time_start, time_end }) =>
    Math.max(0, (clockMinutes(time_end) ?? 0) - (clockMinutes(time_start) ?? 0)),
  );
  return [
    { label: 'Schedule entries', value: classes.length },
    { label: 'Subjects', value: distinct(entries.map(entrySubjectKey)) },
    {
      label: 'Sections',
      value: distinct(entries.map((entry) => entry.section_id ?? entrySectionName(entry))),
    },
    { label: 'Rooms', value: distinct(entries.map(({ room }) => room)) },
    { label: 'Weekly minutes', value: minutes.reduce((sum, length) => sum + length, 0) },
  ];
}

export const entriesByDay = (entries: readonly ScheduleEntry[]) =>
  weekdayNames
    .slice(0, 5)
    .map((label) => ({ label, total: wholeClasses(entries).filter(({ day }) => day === label).length }));

/** Those of the section's grade and curriculum; none before a section is chosen. */
export function subjectsOf(
  subjects: readonly ReviewSubject[],
  section: ReviewSection | undefined,
): ReviewSubject[] {
  return section ? subjects.filter((subject) => isTaughtIn(subject, section)) : [];
}

/** The catalogue in which the section's subjects stand. */
export const curriculumPath = ({ curriculum_code, grade_level }: ReviewSection) =>
  `/curriculum/${curriculum_code || (grade_level <= 8 ? 'matatag' : 'k12')}`;

export function proposalOf(entry: ScheduleEntry, term: number): Proposed {
  return {
    schedule_id: String(entry.id),
    semester: entry.semester ?? term,
    section_id: String(entry.section_id ?? ''),
    subject_id: String(entrySubject(entry).id ?? ''),
    day_of_week: dayOf(entry) || 'Monday',
    time_start: clockText(entry.time_start) || '07:00',
    time_end: clockText(entry.time_end) || '08:00',
    room: entry.room ?? '',
  };
}

export function bodyOf(
  { schedule_id, section_id, subject_id, ...rest }: Proposed,
  { teacher, school_year }: MyProgramReview,
): ScheduleProposal {
  return {
    ...rest,
    ...(schedule_id && { schedule_id }),
    section_id: Number(section_id),
    subject_id: Number(subject_id),
    teacher_id: teacher.id,
    school_year_id: school_year.id,
  };
}
