/*
 * Derives the groups, selections and labels that the subject and teacher views show. The helpers
 * leave the records they are given unchanged.
 */
import { codeWords } from '@/directory/recordRules';
import type { OverviewSubject, OverviewTeacher, StudentOverview } from '../records';

type PeriodMode = string | null | undefined;

/**
 * Only the exact mode "terms" gives "Term"; null and anything else give "Quarter". Callers add the
 * plural s themselves.
 */
export function periodWord(mode: PeriodMode): 'Term' | 'Quarter' {
  return mode === 'terms' ? 'Term' : 'Quarter';
}

/**
 * [1, 3] becomes "1, 3"; no periods give an empty string.
 */
export const subjectPeriods = ({ periods }: OverviewSubject) => (periods ?? []).join(', ');

type PeriodGroup = { period: number; subjects: OverviewSubject[] };

/** The subjects of each term or quarter; one that names none runs in the current one. */
export function groupByPeriod(subjects: readonly OverviewSubject[], current: number): PeriodGroup[] {
  // Sets, so that a subject with periods [0, 2] stands once in period 2 when that is the current
  // one.
  const groups = new Map<number, Set<OverviewSubject>>();
  for (const subject of subjects) {
    for (const named of subject.periods?.length ? subject.periods : [current]) {
      // 0 and what is not a number fall back to the current period.
      const period = Number(named) || current;
      groups.set(period, (groups.get(period) ?? new Set()).add(subject));
    }
  }
  // The map holds the periods in the order they were met, so they are sorted here as numbers;
  // subjects keep their incoming order.
  return [...groups]
    .sort(([a], [b]) => a - b)
    .map(([period, members]) => ({ period, subjects: [...members] }));
}

export const subjectClass = ({ specialized, category }: OverviewSubject, ifSpecialized: string): string =>
  specialized ? ifSpecialized : codeWords(category || 'Learning area');

/** The adviser and the teachers of specialized subjects; all teachers when there are none of these. */
export function featuredTeachers({ subjects = [], teachers = [] }: StudentOverview): OverviewTeacher[] {
  const ids = new Set(subjects.flatMap((subject) => (subject.specialized ? subject.teacher_ids : [])));
  const featured = teachers.filter(({ id, is_adviser }) => is_adviser || ids.has(id));
  return featured.length > 0 ? featured : teachers;
}

/** What the teacher is to this learner. */
export function teacherLine(teacher: OverviewTeacher, subjects: readonly OverviewSubject[]): string {
  const specialized = subjects.filter(
    ({ id, specialized }) => specialized && teacher.subject_ids.includes(id),
  );
  // An adviser of 8-A who teaches Robotics reads "Class adviser · 8-A · Robotics". For others the
  // first part is falsy and filtered out; if nothing remains, the empty string gives way to the
  // specialization, then to "Subject teacher".
  const parts = [
    teacher.is_adviser && adviserOf('Class adviser', teacher),
    ...specialized.map(({ name }) => name),
  ];
  return parts.filter(Boolean).join(' · ') || teacher.specialization || 'Subject teacher';
}

export function adviserOf(role: string, { section }: OverviewTeacher): string {
  return [role, section].filter(Boolean).join(' · ');
}
