/*
 * Prepares subject records for the browser, the detail dialog and their tests. `withScope` comes
 * first and adds sections and teachers; `ofCurriculum` and `found` then narrow the list without
 * changing it. The text functions put single fields into words, and `found` searches the same
 * grade text that the cards show.
 */
import { finderOf } from '@/app/textSearch';
import type { Subject } from '@/directory/records';
import type { DashboardData } from '../records';

/** A subject with who has it in the reader's scope. */
export type BrowsedSubject = Subject & { type?: string | null; sections?: string[]; teachers?: string[] };

export const curriculumFilters = [
  { key: 'all', label: 'All subjects' },
  { key: 'matatag', label: 'MATATAG' },
  { key: 'sshs', label: 'Strengthened SHS' },
  { key: 'k12', label: 'K-12' },
] as const;
export type CurriculumFilter = (typeof curriculumFilters)[number]['key'];

/**
 * 'K12 ' becomes 'k12'. A missing curriculum becomes an empty text, which matches no filter but
 * `all`. `curriculumKey` in the tables follows the same rule; if they differed, labels and filters
 * would disagree.
 */
const keyOf = ({ curriculum }: Pick<BrowsedSubject, 'curriculum'>) => (curriculum ?? '').trim().toLowerCase();

/** The stored subject holds; the start page adds only who has it. */
export function withScope(
  subjects: readonly Subject[],
  scoped: DashboardData['scoped_subjects'] = [],
): BrowsedSubject[] {
  // A map compares keys strictly, so both sides go through `Number`: an id of '7' still meets 7.
  // If an id occurs twice, the later entry holds.
  const known = new Map(scoped.map((entry) => [Number(entry.id), entry]));
  return subjects.map((subject) => {
    // A subject without a scoped entry gets two empty lists, which the family's filter takes as
    // "not theirs".
    const { sections = [], teachers = [] } = known.get(Number(subject.id)) ?? {};
    return { ...subject, sections, teachers };
  });
}

export const ofCurriculum = (subjects: readonly BrowsedSubject[], filter: CurriculumFilter) =>
  subjects.filter((subject) => filter === 'all' || keyOf(subject) === filter);

/** By what their cards say, too: "Grade 7" or "learning area". */
export function found(subjects: readonly BrowsedSubject[], search: string): BrowsedSubject[] {
  // Made once for the search and then used for all the subjects.
  const isFound = finderOf(search);
  return subjects.filter((subject) => {
    const { name, code, category, subject_type } = subject;
    return isFound(name, code, gradeText(subject), category, subject_type);
  });
}

const spaced = (words: string) => words.replaceAll('_', ' ');

/**
 * Tests for truthiness, so a grade of 0 reads "All grades", just as null does.
 */
export const gradeText = ({ grade_level }: BrowsedSubject) =>
  grade_level ? `Grade ${grade_level}` : 'All grades';

/**
 * `||` passes over empty texts as well as null: with no subject type, the category 'learning_area'
 * gives "learning area".
 */
export const typeText = ({ subject_type, category }: BrowsedSubject) =>
  spaced(subject_type || category || 'Subject');

export function termsText(
  { offered_terms }: BrowsedSubject,
  { between = ', ', none = 'All terms' } = {},
): string {
  // [1, 2] gives "Term 1, Term 2"; the table passes its own separator and a shorter word for an
  // empty list.
  return offered_terms?.length ? offered_terms.map((term) => `Term ${term}`).join(between) : none;
}

/**
 * Without a grade, this names the level group in capitals, where `gradeText` says "All grades".
 * Units or hours of 0 show a dash, as missing ones do.
 */
export function subjectFacts(subject: BrowsedSubject): [string, string | number | null | undefined][] {
  const { grade_level, level_group, category, subject_type, type, units, hours_per_week } = subject;
  return [
    ['Grade level', grade_level ? gradeText(subject) : level_group?.toUpperCase() || 'All grades'],
    ['Category', spaced(category || 'Subject')],
    ['Subject type', spaced(subject_type || type || 'Core')],
    ['Offered terms', termsText(subject)],
    ['Units', units || '—'],
    ['Hours per week', hours_per_week || '—'],
    ['Sections', subject.sections?.join(' · ') || '—'],
    ['Teachers', subject.teachers?.join(' · ') || '—'],
  ];
}
