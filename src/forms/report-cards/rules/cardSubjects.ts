/*
 * Decides which subjects a card lists, in which terms, and under which heading. A subject's
 * category and type are compared in lower case, and its offered terms as numbers, since they may
 * come as text. Two groupings share one list of headings: k12Group for the K-12 curriculum and
 * plainGroup for the rest, with groupReportSubjects choosing between them.
 */
import { codesWithoutGrades, namesWithoutGrades } from '@/class-record/gradedLoads';
import type { ReportSubject, SchoolFormReport } from '../api';

export const terms = [1, 2, 3] as const;
export type Term = (typeof terms)[number];

type ReportSubjectGroup = {
  key: 'core' | 'applied' | 'specialized' | 'elective';
  label: string;
  subjects: ReportSubject[];
};

type Text = string | null | undefined;

const lower = (text: Text) => (text ?? '').trim().toLowerCase();
/**
 * The parts must be in lower case, as only the text is lowered.
 */
const holdsAny = (text: Text, parts: readonly string[]) => parts.some((part) => lower(text).includes(part));

/** The report card SF9 leaves these subjects out. */
export function isHomeroomOrAral({ name, code }: ReportSubject): boolean {
  // Brings Home-Room to HOME ROOM, the form compared with the names on the list.
  const plainName = name
    .toUpperCase()
    .replace(/[^A-Z0-9]+/g, ' ')
    .trim();
  return (
    namesWithoutGrades.includes(plainName) || codesWithoutGrades.includes((code ?? '').trim().toUpperCase())
  );
}

export const withoutHomeroom = (subjects: readonly ReportSubject[]) =>
  subjects.filter((subject) => !isHomeroomOrAral(subject));

const isOffered = ({ offered_terms }: ReportSubject, term: Term) =>
  (offered_terms ?? []).some((offered) => Number(offered) === term);

/** A subject that names no terms counts in those in which it has a grade. */
export function subjectsOfferedInTerm(subjects: readonly ReportSubject[], term: Term): ReportSubject[] {
  // The listed terms win over grades: a subject offered in 1 and 3 stays out of term 2 even with a
  // grade there. With no list, a grade of 0 counts and a null one doesn't.
  return subjects.filter((subject) =>
    subject.offered_terms?.length ? isOffered(subject, term) : (subject.grades?.[term] ?? '') !== '',
  );
}

function isSpecializedSubject({ category, subject_type }: ReportSubject): boolean {
  return lower(category) === 'specialized' || holdsAny(subject_type, ['elective', 'immersion', 'techpro']);
}

/**
 * A subject without listed terms is never year-long, whatever grades it has.
 */
function offeredAllTerms(subject: ReportSubject): boolean {
  return terms.every((term) => isOffered(subject, term));
}

/** The card of the twelfth grade has a table of its own for them, with their three terms. */
export function isYearLongSpecialized(subject: ReportSubject): boolean {
  return isSpecializedSubject(subject) && offeredAllTerms(subject);
}

type GroupKey = ReportSubjectGroup['key'];

function k12Group(subject: ReportSubject): GroupKey {
  const { category, subject_type } = subject;
  // Goes first, so a subject that is both specialized and applied lands under specialized.
  if (isSpecializedSubject(subject) || holdsAny(category, ['elective'])) return 'specialized';
  return [category, subject_type].some((text) => lower(text) === 'applied') ? 'applied' : 'core';
}

/**
 * Unlike k12Group it looks for neither applied nor techpro, so by themselves these fall to core.
 */
function plainGroup({ category, subject_type }: ReportSubject): GroupKey {
  const isElective =
    holdsAny(subject_type, ['elective', 'immersion']) ||
    holdsAny(category, ['elective']) ||
    lower(category) === 'specialized';
  return isElective ? 'elective' : 'core';
}

const groupLabels: [GroupKey, string][] = [
  ['core', 'Core Subjects'],
  ['applied', 'Applied Subjects'],
  ['specialized', 'Specialized Subjects'],
  ['elective', 'Elective Subjects'],
];

/** The groups of a subject table, without the empty ones. */
export function groupReportSubjects(subjects: readonly ReportSubject[], k12: boolean): ReportSubjectGroup[] {
  const groupOf = k12 ? k12Group : plainGroup;
  // The order of groupLabels sets the order of the groups; within one, subjects keep the order
  // they came in.
  return groupLabels
    .map(([key, label]) => ({ key, label, subjects: subjects.filter((subject) => groupOf(subject) === key) }))
    .filter((group) => group.subjects.length > 0);
}

/** Whether the senior-high card groups its subjects as the K-12 curriculum does. */
export function followsK12({ section, subjects }: SchoolFormReport): boolean {
  // One subject marked k12 is enough to group the whole card that way.
  return Number(section.grade_level) === 12 || subjects.some(({ curriculum }) => lower(curriculum) === 'k12');
}

export function usesGrade12TransitionSubjects({
  section,
  uses_transition_grade_12_subjects,
}: SchoolFormReport): boolean {
  return Number(section.grade_level) === 12 && uses_transition_grade_12_subjects === true;
}
