import { splitRows } from '@/papers/rowsPerSheet';
import type { Sf3Book, Sf3Learner, Sf3Report } from '../api';

export const titlesOnSheet = 10;

/** One piece of paper: some of the titles, and some of the class. */
export type Sheet = {
  titles: string[];
  /** The number of its first title on the whole form. */
  firstTitle: number;
  learners: Sf3Learner[];
  /** The totals of its titles and the signatures stand on it. */
  endsClass: boolean;
};

/** A class without textbooks still has a form. `counts` says how many learners fit on each piece of paper. */
export function sheetsOf(
  { subject_titles, students }: Pick<Sf3Report, 'subject_titles' | 'students'>,
  counts: readonly number[],
) {
  const { male, female, others } = learnerGroups(students);
  const parts = splitRows([...male, ...female, ...others], counts);
  const count = Math.max(1, Math.ceil(subject_titles.length / titlesOnSheet));
  return Array.from({ length: count }, (_, at) => at * titlesOnSheet).flatMap((from) =>
    parts.map(
      (learners, part): Sheet => ({
        titles: subject_titles.slice(from, from + titlesOnSheet),
        firstTitle: from + 1,
        learners,
        endsClass: part === parts.length - 1,
      }),
    ),
  );
}

/** The learner's copy of a title; of several, the server names last the one that counts. */
export const bookOf = ({ books }: Pick<Sf3Learner, 'books'>, column: string): Sf3Book | undefined =>
  books.filter(({ subject, title }) => `${subject} — ${title}` === column).at(-1);

/** The form lists boys, then girls; whoever has no sex on record follows without a band. */
export function learnerGroups(learners: readonly Sf3Learner[]) {
  const of = (sex: string) => learners.filter((learner) => learner.sex === sex);
  return { male: of('M'), female: of('F'), others: learners.filter(({ sex }) => sex !== 'M' && sex !== 'F') };
}

/** 06/15/26 */
export function formatSf3Date(date: string | null | undefined): string {
  const [, year, month, day] = /^\d\d(\d\d)-(\d\d)-(\d\d)/.exec(date ?? '') ?? [];
  return year ? `${month}/${day}/${year}` : '';
}

/** How many learners got a title, and how many of them have brought it back. */
export function totalsOf(learners: readonly Sf3Learner[], column: string) {
  const books = learners.flatMap((learner) => bookOf(learner, column) ?? []);
  return { issued: books.length, returned: books.filter(({ returned }) => returned).length };
}

export const remarksOf = ({ books }: Pick<Sf3Learner, 'books'>): string =>
  books
    .map(({ remarks }) => remarks)
    .filter(Boolean)
    .join('; ');
