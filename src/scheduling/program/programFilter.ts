import type { Choice } from '@/app/ui/ChoiceField';
import { gradeChoices, nameChoices } from '@/directory/sectionChoices';
import { calendarDate } from '../calendarModel';
import type { ProgramSection } from '../programApi';
import type { ScheduleEntry } from '../programEntries';
import { compareSectionNames } from './sectionPrograms';

/** What the class view shows. An empty text lets everything through. */
export type ProgramFilter = {
  grade: string;
  /** The name of a section, with all its subsections. */
  base: string;
  /** The id of a subsection. */
  subsection: string;
  subject: string;
};

const baseOf = ({ base_name, section_name }: ProgramSection) => base_name || section_name;
const withId = (sections: readonly ProgramSection[], id: string) =>
  sections.find((section) => String(section.id) === id);

type Opening = {
  /** What the address asks for. */
  link: { section: string; subject: string };
  /** What was chosen until now. */
  before?: ProgramFilter;
  advisorySections: readonly number[];
  /** Learners and families have no selectors: they get all their sections at once. */
  selectable: boolean;
};

/** Opens at the subsection of the address, else at the one shown before, else at the adviser's own, else at the first. */
export function openingFilter(
  sections: readonly ProgramSection[],
  { link, before, advisorySections, selectable }: Opening,
): ProgramFilter {
  const subject = link.subject || before?.subject || '';
  const asked = withId(sections, link.section);
  if (!asked && !selectable && sections.length > 1) return { grade: '', base: '', subsection: '', subject };
  const opened =
    asked ??
    withId(sections, before?.subsection ?? '') ??
    sections.find(({ id }) => advisorySections.includes(Number(id))) ??
    sections[0];
  if (!opened) return { grade: '', base: '', subsection: '', subject };
  return { grade: String(opened.grade_level), base: baseOf(opened), subsection: String(opened.id), subject };
}

/** One selector changed; those below it start anew. */
export function changeFilter(filter: ProgramFilter, key: keyof ProgramFilter, value: string): ProgramFilter {
  if (key === 'grade') return { grade: value, base: '', subsection: '', subject: '' };
  if (key === 'base') return { ...filter, base: value, subsection: '', subject: '' };
  return { ...filter, [key]: value };
}

function matching(
  sections: readonly ProgramSection[],
  { grade, base }: Pick<ProgramFilter, 'grade' | 'base'>,
) {
  return sections.filter(
    (section) => (!grade || grade === String(section.grade_level)) && (!base || base === baseOf(section)),
  );
}

/** Whether the term has what was chosen before: a section may have been closed since. */
export const isOffered = (sections: readonly ProgramSection[], filter: ProgramFilter): boolean =>
  filter.subsection
    ? withId(sections, filter.subsection) !== undefined
    : matching(sections, filter).length > 0;

/** The subsections whose programs are shown, by name. One that was closed has to be chosen by itself. */
export function shownSections(sections: readonly ProgramSection[], filter: ProgramFilter): ProgramSection[] {
  const chosen = withId(sections, filter.subsection);
  if (chosen) return [chosen];
  const found = matching(sections, filter);
  const open = found.filter(({ last_term }) => !last_term);
  return (open.length > 0 ? open : found).sort(compareSectionNames);
}

export function sectionChoices(sections: readonly ProgramSection[], filter: ProgramFilter) {
  const { grade } = filter;
  return {
    grades: gradeChoices(sections.map(({ grade_level }) => grade_level)),
    bases: nameChoices(matching(sections, { grade, base: '' }).map(baseOf)),
    subsections: matching(sections, filter).map(
      ({ id, section_name }): Choice => ({ value: String(id), label: section_name }),
    ),
  };
}

export function subjectChoices(entries: readonly ScheduleEntry[], chosen: string): Choice[] {
  const subjects = new Map<string, Choice>();
  for (const { subject } of entries) {
    const value = String(subject?.id ?? '');
    if (value && !subjects.has(value)) subjects.set(value, { value, label: subject?.name ?? '' });
  }
  // Chosen for another section or term: the selector must say why nothing is shown.
  if (chosen && !subjects.has(chosen)) subjects.set(chosen, { value: chosen, label: 'Not in this program' });
  return [...subjects.values()];
}

/** Whether the class view shows the entry: of the chosen subject, and in effect on the date (YYYY-MM-DD) when one is given. */
export function isShown(entry: ScheduleEntry, subjectId: string, date: string): boolean {
  if (subjectId && subjectId !== String(entry.subject?.id ?? '')) return false;
  if (!date) return true;
  const { effective_start, effective_end } = entry;
  return calendarDate(effective_start) <= date && (calendarDate(effective_end) || date) >= date;
}
