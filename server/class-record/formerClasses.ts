import type { BroughtScore } from '../../src/class-record/types.ts';
import type { Database } from '../core/database.ts';
import { sectionRows } from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { type Term, termsOf } from '../directory/schoolYear.ts';
import { type SchoolYear, type Stay, staysOf } from '../directory/stays.ts';
import { meetingsHeld } from './attendanceScores.ts';
import { type BroughtScores, type Gradebook, gradesBy, readGradebook } from './gradebook.ts';
import type { TermSummary } from './grades.ts';
import type { GradeItem } from './items.ts';
import { loadsOfSection, type OpenLoad } from './reach.ts';

/**
 * The learners of a load's class: those who are in it now and, once its term is over, those who were in it then. Their
 * grade of that term is still due here.
 */
export function learnersOf(db: Database, load: Pick<OpenLoad, 'section_id' | 'period'>): RosterLearner[] {
  const term = termsOfSection(db, load).find(({ term }) => term === load.period);
  if (!term) return rosterOf(db, load.section_id);
  const { start_date, end_date: end } = term;
  return rosterOf(db, load.section_id, { start: isClosedBy(db, load, end) ? start_date : end, end });
}

/** The term in which a section closes has no last day there: its record names all who were in it. */
function isClosedBy(db: Database, { section_id }: Pick<OpenLoad, 'section_id'>, end: string): boolean {
  const closed = `SELECT 1 FROM sections s WHERE s.id = ? AND s.is_active = 0
    AND NOT EXISTS (SELECT 1 FROM enrollments e WHERE e.section_id = s.id AND e.exit_date >= ?)`;
  return db.get(closed, [section_id, end]) !== undefined;
}

/** By learner and term. */
export type BroughtGrades = Map<number, Record<number, TermSummary>>;

type Brought = {
  /** Released grades of terms at whose end the learners were in another section with the same subject. */
  grades: BroughtGrades;
  /** By term: scores from the sections that learners have left within it. */
  scores: Map<number, BroughtScores>;
};

/** What learners have brought to a class from their former ones; with an id, what that learner has. */
export function broughtTo(db: Database, { load, items }: Gradebook, only?: number): Brought {
  const brought: Brought = { grades: new Map(), scores: new Map() };
  const movers = db.all<{ id: number }>(
    `SELECT DISTINCT e.learner_id AS id FROM enrollments e
     JOIN enrollments o ON o.learner_id = e.learner_id AND o.school_year_id = e.school_year_id
       AND o.section_id <> e.section_id AND o.exit_type IS NOT NULL
     WHERE e.section_id = :section AND e.learner_id = COALESCE(:only, e.learner_id)`,
    { section: load.section_id, only: only ?? null },
  );
  const [section] = movers.length > 0 ? sectionRows(db, [load.section_id]) : [];
  if (!section) return brought;
  const ids = movers.map(({ id }) => id);
  const ends = new Map(termsOfSection(db, load).map(({ term, end_date }) => [term, end_date]));
  const shared = new Set(items.map(({ id }) => id));
  const opened = new Map<number, FormerBook[]>();
  const booksOf = (former: number) => {
    const books = opened.get(former) ?? formerBooks(db, section, former, load.subject_id);
    opened.set(former, books);
    return books;
  };
  for (const [learner, stays] of staysOf(db, section, ids)) {
    const others = stays.filter(({ section_id }) => section_id !== load.section_id);
    const lastHere = stays.findLastIndex(({ section_id }) => section_id === load.section_id);
    for (const term of load.periods) {
      const atEnd = stays.findLastIndex(({ start }) => start <= (ends.get(term) ?? ''));
      const former = stays[atEnd];
      if (!former) continue;
      if (atEnd < lastHere && former.section_id !== load.section_id) {
        const grade = releasedGrade(booksOf(former.section_id), learner, term);
        if (grade) brought.grades.set(learner, { ...brought.grades.get(learner), [term]: grade });
        continue;
      }
      const scores = others
        .flatMap((stay) => booksOf(stay.section_id).flatMap((own) => scoresIn(db, own, stay, term)))
        .filter(({ id }, at, all) => !shared.has(id) && all.findIndex((score) => score.id === id) === at);
      if (scores.length) brought.scores.set(term, { ...brought.scores.get(term), [learner]: scores });
    }
  }
  return brought;
}

type FormerBook = { book: Gradebook; gradesOf: ReturnType<typeof gradesBy> };

const formerBooks = (db: Database, year: SchoolYear, section: number, subject: number): FormerBook[] =>
  loadsOfSection(db, year, section, 'adviser')
    .filter(({ subject_id }) => subject_id === subject)
    .map((load) => readGradebook(db, load))
    .map((book) => ({ book, gradesOf: gradesBy(book) }));

const releasedGrade = (books: FormerBook[], learner: number, term: number): TermSummary | undefined =>
  books
    .filter(({ book }) => book.finalized.includes(term))
    .flatMap(({ gradesOf }) => gradesOf(learner).terms[term] ?? [])
    .findLast(({ term_grade }) => term_grade !== null);

function scoresIn(db: Database, { book }: FormerBook, stay: Stay, term: number): BroughtScore[] {
  return book.items.flatMap((item) => {
    const score = book.scores.get(item.id)?.[stay.learner_id];
    if (item.period !== term || score === undefined) return [];
    const { id, component, exam_type, title, date_given } = item;
    const highest_possible_score = highestFor(db, book, item, stay);
    if (!highest_possible_score) return [];
    const { section_name } = stay;
    return [{ id, component, exam_type, title, date_given, highest_possible_score, score, section_name }];
  });
}

/** Nobody is measured by the meetings of a class that they had left. */
function highestFor(db: Database, { load }: Gradebook, item: GradeItem, { end }: Stay): number {
  const { attendance_schedule_id, attendance_counted_to: last, attendance_days: days, date_given } = item;
  if (!attendance_schedule_id || !date_given || !last || !end || end >= last) {
    return item.highest_possible_score;
  }
  if (days) return (JSON.parse(days) as string[]).filter((day) => day <= end).length;
  const [section] = sectionRows(db, [load.section_id]);
  if (!section) return item.highest_possible_score;
  const coverage = { schedule_id: attendance_schedule_id, start: date_given, end };
  return meetingsHeld(db, section, coverage, new Date(`${last}T23:59:59+08:00`)).held;
}

function termsOfSection(db: Database, { section_id }: Pick<OpenLoad, 'section_id'>): Term[] {
  const [section] = sectionRows(db, [section_id]);
  return section ? termsOf(db, section.school_year_id) : [];
}
