import { weekdayName } from '@/app/dates/calendarDates';
import { finderOf } from '@/app/textSearch';
import type { AnecdotalOptions, AnecdotalRecordForm } from '../records';

type Section = AnecdotalOptions['sections'][number];

/** When the lists can't be loaded, a stored record can still be corrected with what it has. */
export const noLists: AnecdotalOptions = {
  can_create: false,
  can_manage: false,
  guidance_staff: [],
  sections: [],
  subjects: [],
  schedules: [],
  terms: [],
  students: [],
  locations: [],
  violation_categories: [],
  signatory_options: [],
  school_year: { year_label: '' },
};

/** In 2026 Grade 12 is the last class of the former curriculum. */
export function anecdotalCurriculumKey(
  section: Pick<Section, 'grade_level'> | undefined,
  yearLabel = '',
): AnecdotalOptions['subjects'][number]['curriculum'] {
  if (section && section.grade_level <= 10) return 'matatag';
  if (section?.grade_level === 11) return 'sshs';
  return yearLabel.startsWith('2026') ? 'k12' : 'sshs';
}

/** The subjects of a class. */
export function subjectsOf(
  { subjects, school_year }: Pick<AnecdotalOptions, 'subjects' | 'school_year'>,
  section: Pick<Section, 'grade_level'> | undefined,
) {
  const key = anecdotalCurriculumKey(section, school_year?.year_label);
  return subjects.filter(
    ({ grade_level, curriculum }) =>
      (!grade_level || grade_level === section?.grade_level) && curriculum?.toLowerCase() === key,
  );
}

/** The scheduled periods of a class on the day that is written about, or those of one subject. */
export function periodsOf(
  { schedules, terms }: Pick<AnecdotalOptions, 'schedules' | 'terms'>,
  {
    section_id,
    subject_id,
    observation_date,
  }: Pick<AnecdotalRecordForm, 'section_id' | 'subject_id' | 'observation_date'>,
) {
  const day = observation_date && weekdayName(observation_date);
  const term = terms.findLast(({ start_date }) => start_date <= observation_date) ?? terms.at(-1);
  return schedules.filter(
    (period) =>
      period.section_id === section_id &&
      period.term === term?.term &&
      (!subject_id || period.subject_id === subject_id) &&
      (!day || period.day_of_week === day),
  );
}

/** The learners of a class whose name or LRN has what was searched for. */
export function learnersOf(
  { students }: Pick<AnecdotalOptions, 'students'>,
  sectionId: number | '',
  search = '',
) {
  const finds = finderOf(search);
  return students.filter(({ section_id, name, lrn }) => section_id === sectionId && finds(name, lrn));
}
