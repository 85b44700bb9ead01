import type { Database } from '../core/database.ts';
import { broughtTo, type GradesElsewhere } from './formerClasses.ts';
import { type Gradebook, gradesBy, readGradebook, releasedTerms, rulesIn } from './gradebook.ts';
import { type FinalResult, finalResult, type TermSummary } from './grades.ts';
import { loadsOfSection, type OpenLoad, type SchoolYear } from './reach.ts';

/** A learner's term as one class record has it. */
export type LearnerTerm = {
  period: number;
  summary: TermSummary;
  isFinal: boolean;
  /** The viewer may see its grades. */
  isShown: boolean;
  /** Families see grades of it that may still change. */
  isProvisional: boolean;
};

export type YearGrades = FinalResult & {
  /** What the viewer may see of each term. */
  terms: LearnerTerm[];
  /** The terms that make the final grade: a learner who came later may have more of them than the class. */
  periods: number[];
};

/** A class record with the function that answers a learner's grades, and what is graded in other classes. */
type GradedBook = {
  book: Gradebook;
  gradesOf: ReturnType<typeof gradesBy>;
  elsewhere: GradesElsewhere;
};

/** The record of a load; with an id, for that learner alone. */
export function gradedBook(db: Database, load: OpenLoad, only?: number): GradedBook {
  const stored = readGradebook(db, load);
  const { grades: elsewhere, scores } = broughtTo(db, stored, only);
  const book = { ...stored, brought: new Map([...scores, ...stored.brought]) };
  return { book, gradesOf: gradesBy(book, elsewhere), elsewhere };
}

/** Whether the learner's grade of the term is due in this class, and not in another one. */
export const isGradedHere = ({ elsewhere }: GradedBook, learnerId: number, period: number): boolean =>
  elsewhere.get(learnerId)?.[period] === undefined;

/** The function that answers a learner's terms in one class record. */
export function learnerTerms(record: GradedBook): (learnerId: number) => LearnerTerm[] {
  const { book, gradesOf, elsewhere } = record;
  const shown = releasedTerms(book);
  return (learnerId) =>
    Object.entries(gradesOf(learnerId).terms).map(([term, summary]) => {
      const period = Number(term);
      if (!isGradedHere(record, learnerId, period)) {
        const isReleased = elsewhere.get(learnerId)?.[period] !== null;
        return { period, summary, isFinal: isReleased, isShown: isReleased, isProvisional: false };
      }
      const isFinal = book.finalized.includes(period);
      const isProvisional = !isFinal && book.show_partial_grades;
      return { period, summary, isFinal, isShown: shown.includes(period), isProvisional };
    });
}

function weightOf({ summary, isFinal, isShown }: LearnerTerm): number {
  const hasScores = Object.values(summary.components).some(({ score }) => score !== null);
  return (summary.term_grade === null ? 0 : 8) + (isFinal ? 4 : 0) + (hasScores ? 2 : 0) + (isShown ? 1 : 0);
}

/**
 * Two teachers can have the same term: the record that holds the learner's grade counts, before all a final one, and
 * while there is none, that with scores.
 */
export function countingTerms(terms: LearnerTerm[]): LearnerTerm[] {
  const counting = new Map<number, LearnerTerm>();
  for (const term of terms) {
    const other = counting.get(term.period);
    if (!other || weightOf(term) >= weightOf(other)) counting.set(term.period, term);
  }
  return [...counting.values()].sort((one, other) => one.period - other.period);
}

/** A subject over the whole year. A class whose teacher has changed has a record of each, with the terms of its own. */
export function subjectYear(db: Database, year: SchoolYear, own: GradedBook) {
  const records = recordsOfSubject(db, year, own);
  const termsOf = records.map(learnerTerms);
  const periods = [...new Set(records.flatMap(({ book }) => book.load.periods))].sort();
  return {
    periods,
    // Where two records have a term, the opened one shows its own weights.
    weights: Object.fromEntries(
      [...records, own].flatMap(({ book }) =>
        book.load.periods.map((period) => [period, rulesIn(book, period).weights]),
      ),
    ),
    finalized: periods.filter((period) => records.some(({ book }) => book.finalized.includes(period))),
    gradesOf(learnerId: number): YearGrades {
      const terms = countingTerms(termsOf.flatMap((of) => of(learnerId)));
      return {
        terms: terms.filter(({ isShown }) => isShown),
        periods: terms.map(({ period }) => period),
        ...finalResult(
          terms.map(({ summary }) => summary.term_grade),
          terms.every(({ isFinal }) => isFinal),
        ),
      };
    },
  };
}

/** Of a colleague's record, a teacher sees what is released. */
function recordsOfSubject(db: Database, year: SchoolYear, own: GradedBook): GradedBook[] {
  const { load } = own.book;
  const others = db.get('SELECT 1 FROM teaching_loads WHERE section_id = ? AND subject_id = ? AND id <> ?', [
    load.section_id,
    load.subject_id,
    load.id,
  ]);
  if (!others) return [own];
  return loadsOfSection(db, year, load.section_id, load.access === 'teacher' ? 'adviser' : load.access)
    .filter(({ subject_id }) => subject_id === load.subject_id)
    .map((other) => (other.id === load.id ? own : gradedBook(db, other)));
}
