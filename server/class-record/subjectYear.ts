import type { Database } from '../core/database.ts';
import { broughtTo, type GradesElsewhere } from './formerClasses.ts';
import { type Gradebook, gradesBy, readGradebook, releasedTerms } from './gradebook.ts';
import { blankTerm, type FinalResult, finalResult, type TermSummary } from './grades.ts';
import type { OpenLoad } from './reach.ts';
import { unplannedTerms } from './unplannedTerms.ts';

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
  /** Terms without a class so far, in which the subject is still due. */
  unplanned: number[];
  dropped: Map<number, number[]>;
};

/** The record of a load; with an id, for that learner alone. */
export function gradedBook(db: Database, load: OpenLoad, only?: number): GradedBook {
  const stored = readGradebook(db, load);
  const { grades: elsewhere, scores, dropped } = broughtTo(db, stored, only);
  const book = { ...stored, brought: new Map([...scores, ...stored.brought]) };
  const unplanned = unplannedTerms(db, load);
  return { book, gradesOf: gradesBy(book, elsewhere), elsewhere, unplanned, dropped };
}

/** Whether the learner's grade of the term is due in this class, and not in another one. */
export const isGradedHere = ({ elsewhere }: GradedBook, learnerId: number, period: number): boolean =>
  elsewhere.get(learnerId)?.[period] === undefined;

/** The function that answers the terms of the subject that are due of a learner, as far as one class record knows. */
export function learnerTerms(record: GradedBook): (learnerId: number) => LearnerTerm[] {
  const { book, gradesOf, elsewhere, unplanned, dropped } = record;
  const shown = releasedTerms(book);
  const blank = Object.fromEntries(unplanned.map((period) => [period, blankTerm]));
  return (learnerId) => {
    const terms = Object.entries({ ...blank, ...gradesOf(learnerId).terms });
    const due = terms.filter(([term]) => !dropped.get(learnerId)?.includes(Number(term)));
    return due.map(([term, summary]) => {
      const period = Number(term);
      if (!isGradedHere(record, learnerId, period)) {
        const isReleased = elsewhere.get(learnerId)?.[period] !== null;
        return { period, summary, isFinal: isReleased, isShown: isReleased, isProvisional: false };
      }
      const isFinal = book.finalized.includes(period);
      const isProvisional = !isFinal && book.shown.includes(period);
      return { period, summary, isFinal, isShown: shown.includes(period), isProvisional };
    });
  };
}

/** The function that answers a learner's grades of the subject over the whole year. */
export function yearGrades(record: GradedBook): (learnerId: number) => YearGrades {
  const termsOf = learnerTerms(record);
  return (learnerId) => {
    const terms = termsOf(learnerId);
    return {
      terms: terms.filter(({ isShown }) => isShown),
      periods: terms.map(({ period }) => period),
      ...finalResult(
        terms.map(({ summary }) => summary.term_grade),
        terms.every(({ isFinal }) => isFinal),
      ),
    };
  };
}
