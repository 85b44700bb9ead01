import { gradeChoices, nameChoices } from '@/directory/sectionChoices';
import type { TeachingLoad } from '../types';
import type { Selection } from './selection';

/** A blank filter lets everything through. */
export type LoadFilters = { grade: string; section: string; subsection: string; subject: string };

export const noFilters: LoadFilters = { grade: '', section: '', subsection: '', subject: '' };

/** Whether a link that is older than the record's present id means it. */
export const isNamed = ({ id, former_ids }: TeachingLoad, load: number): boolean =>
  id === load || former_ids?.includes(load) === true;

export const termOf = (load: TeachingLoad) => load.period ?? 1;

const gradeOf = ({ section }: TeachingLoad) => String(section?.level ?? '');
const subsectionOf = ({ section }: TeachingLoad) => section?.name ?? '';
const baseOf = (load: TeachingLoad) => load.section?.base || subsectionOf(load);
const subjectOf = ({ subject_id, subject }: TeachingLoad) => String(subject_id ?? subject?.id ?? '');

export function filtersOf(load: TeachingLoad): LoadFilters {
  return { grade: gradeOf(load), section: baseOf(load), subsection: subsectionOf(load), subject: '' };
}

export function passes(load: TeachingLoad, { grade, section, subsection, subject }: LoadFilters): boolean {
  return (
    (!grade || grade === gradeOf(load)) &&
    (!section || section === baseOf(load)) &&
    (!subsection || subsection === subsectionOf(load)) &&
    (!subject || subject === subjectOf(load))
  );
}

/**
 * The load to open when the address doesn't settle it: the class that runs now or comes next, which the server names or
 * lists first.
 */
export function pickLoad(
  loads: readonly TeachingLoad[],
  { load, term, section }: Pick<Selection, 'load' | 'term' | 'section'>,
): TeachingLoad | undefined {
  const present = loads.find(({ is_current }) => is_current) ?? loads[0];
  const wanted = term || (present && termOf(present));
  const ofTerm = loads.filter((entry) => termOf(entry) === wanted);
  const isAsked = (one: TeachingLoad) => isNamed(one, load);
  return (
    ofTerm.find(isAsked) ??
    (term ? undefined : loads.find(isAsked)) ??
    ofTerm.find(({ section_id }) => section_id === section) ??
    ofTerm.find(({ is_current }) => is_current) ??
    ofTerm[0] ??
    present
  );
}

/** One filter changed; those below it start anew. A section opens at its first subsection. */
export function changeFilter(
  loads: readonly TeachingLoad[],
  filters: LoadFilters,
  key: keyof LoadFilters,
  value: string,
): LoadFilters {
  if (key === 'grade') return { ...noFilters, grade: value };
  if (key === 'subject') return { ...filters, subject: value };
  if (key === 'subsection') return { ...filters, subsection: value, subject: '' };
  const section = { ...noFilters, grade: filters.grade, section: value };
  const first = value ? loads.find((load) => passes(load, section)) : undefined;
  return { ...section, subsection: first ? subsectionOf(first) : '' };
}

/** What each filter offers: the loads that pass the filters above it. */
export function filterOptions(loads: readonly TeachingLoad[], filters: LoadFilters) {
  const { grade, section, subsection } = filters;
  const ofGrade = loads.filter((load) => passes(load, { ...noFilters, grade }));
  const ofSection = ofGrade.filter((load) => passes(load, { ...noFilters, section }));
  const ofSubsection = ofSection.filter((load) => passes(load, { ...noFilters, subsection }));
  const subjects = new Map(ofSubsection.map((load) => [subjectOf(load), load.subject?.name ?? '']));
  return {
    grades: gradeChoices(loads.map(gradeOf)),
    sections: nameChoices(ofGrade.map(baseOf)),
    subsections: nameChoices(ofSection.map(subsectionOf)),
    subjects: [...subjects]
      .map(([value, label]) => ({ value, label }))
      .sort((a, b) => a.label.localeCompare(b.label)),
  };
}
