import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { broughtGrades } from './formerClasses.ts';
import { type Gradebook, gradesBy, readGradebook, releasedTerms, rulesIn } from './gradebook.ts';
import { type FinalResult, finalResult, type TermSummary } from './grades.ts';
import type { Weights } from './gradingPolicy.ts';
import { loadsOfSection, type OpenLoad, type SchoolYear } from './reach.ts';

type GradesOf = ReturnType<typeof gradesBy>;

/** A term as one class record has it. */
type Term = {
  period: number;
  weights: Weights;
  isFinal: boolean;
  /** The viewer may see its grades. */
  isShown: boolean;
  /** Families see grades of it that may still change. */
  isProvisional: boolean;
  summaryOf: (learnerId: number) => TermSummary | undefined;
};

export type YearGrades = FinalResult & {
  /** What the viewer may see of each term. */
  terms: { period: number; summary: TermSummary; isProvisional: boolean }[];
};

/** A subject over the whole year. A class whose teacher has changed has a record of each, with the terms of its own. */
export function subjectYear(db: Database, year: SchoolYear, book: Gradebook, gradesOf: GradesOf) {
  const terms = [...termsOf(book, gradesOf), ...termsOfOthers(db, year, book.load)];
  const byPeriod = [...groupedBy(terms, ({ period }) => period)].sort(([a], [b]) => a - b);
  return {
    periods: byPeriod.map(([period]) => period),
    weights: Object.fromEntries(byPeriod.map(([period, [first]]) => [period, first?.weights])),
    finalized: byPeriod.flatMap(([period, records]) =>
      records.some(({ isFinal }) => isFinal) ? [period] : [],
    ),
    gradesOf(learnerId: number): YearGrades {
      const counting = byPeriod.flatMap(([, records]) => countingTerm(records, learnerId) ?? []);
      return {
        terms: counting.flatMap(({ summary, isShown, ...term }) => (isShown ? { ...term, summary } : [])),
        ...finalResult(
          counting.map(({ summary }) => summary.term_grade),
          counting.every(({ isFinal }) => isFinal),
        ),
      };
    },
  };
}

function termsOf(book: Gradebook, gradesOf: GradesOf): Term[] {
  const shown = releasedTerms(book);
  return book.load.periods.map((period) => {
    const isFinal = book.finalized.includes(period);
    return {
      period,
      weights: rulesIn(book, period).weights,
      isFinal,
      isShown: shown.includes(period),
      isProvisional: !isFinal && book.show_partial_grades,
      summaryOf: (learnerId) => gradesOf(learnerId).terms[period],
    };
  });
}

/** Of a colleague's record, a teacher sees what is released. */
function termsOfOthers(db: Database, year: SchoolYear, load: OpenLoad): Term[] {
  const others = db.get('SELECT 1 FROM teaching_loads WHERE section_id = ? AND subject_id = ? AND id <> ?', [
    load.section_id,
    load.subject_id,
    load.id,
  ]);
  if (!others) return [];
  return loadsOfSection(db, year, load.section_id, load.access === 'teacher' ? 'adviser' : load.access)
    .filter(({ id, subject_id }) => id !== load.id && subject_id === load.subject_id)
    .flatMap((other) => {
      const book = readGradebook(db, other);
      return termsOf(book, gradesBy(book, broughtGrades(db, other)));
    });
}

/** Two teachers can have the same term: the record that holds the learner's grade counts, before all a final one. */
function countingTerm(records: Term[], learnerId: number) {
  const weightOf = ({ summary, isFinal }: { summary: TermSummary; isFinal: boolean }) =>
    (summary.term_grade === null ? 0 : 2) + (isFinal ? 1 : 0);
  return records
    .flatMap(({ summaryOf, ...term }) => {
      const summary = summaryOf(learnerId);
      return summary ? [{ ...term, summary }] : [];
    })
    .reduce<(Omit<Term, 'summaryOf'> & { summary: TermSummary }) | undefined>(
      (best, term) => (best && weightOf(best) >= weightOf(term) ? best : term),
      undefined,
    );
}
