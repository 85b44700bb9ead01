import type { BroughtScore } from '../../src/class-record/types.ts';
import type { Database } from '../core/database.ts';
import { type GradedTerm, gradedTerms, gradingStay } from '../directory/gradedTerms.ts';
import { sectionRows } from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { firstTerm, type SchoolYear, type Stay, staysOf } from '../directory/stays.ts';
import { isWeekOld } from '../scheduling/standing.ts';
import { type BroughtScores, type Gradebook, gradesBy, readGradebook } from './gradebook.ts';
import type { TermSummary } from './grades.ts';
import { type OpenLoad, recordsOfSection } from './reach.ts';

/**
 * The learners of a load's class: those who are in it now and, once its term is over, those who were in it then. Their
 * grade of that term is still due here.
 */
export function learnersOf(db: Database, load: Pick<OpenLoad, 'section_id' | 'period'>): RosterLearner[] {
  const [section] = sectionRows(db, [load.section_id]);
  const term = section && gradedTerms(db, section).find(({ term }) => term === load.period);
  if (!term) return rosterOf(db, load.section_id);
  const { start_date, end_date, last_class_day: end } = term;
  const others = gradedLastHere(db, load, term);
  const span = { start: isClosedBy(db, load, end_date) ? start_date : end, end };
  return rosterOf(db, load.section_id, span, { withPresent: true, others }).map((learner) =>
    others.includes(learner.id) ? { ...learner, exit_type: 'moved_section' } : learner,
  );
}

/**
 * Who left within the term and is in another class of the school that began after it, for the learner or for everyone:
 * nobody else can grade them.
 */
function gradedLastHere(
  db: Database,
  { section_id }: Pick<OpenLoad, 'section_id'>,
  { term, start_date, last_class_day }: GradedTerm,
): number[] {
  const rows = db.all<{ id: number }>(
    `SELECT f.learner_id AS id FROM enrollments f JOIN sections s ON s.id = f.section_id
     JOIN class_places p ON p.learner_id = f.learner_id AND p.school_year_id = f.school_year_id
       AND p.section_id <> f.section_id
     JOIN sections n ON n.id = p.section_id AND n.school_id = s.school_id
     WHERE f.section_id = :section AND f.enrolled_on <= :end AND f.exit_date >= :start AND f.exit_date < :end
       AND NOT EXISTS (SELECT 1 FROM enrollments e WHERE e.learner_id = f.learner_id
         AND e.school_year_id = f.school_year_id AND e.enrolled_on > f.enrolled_on AND e.enrolled_on <= :end
         AND ${firstTerm} <= :term)`,
    { section: section_id, start: start_date, end: last_class_day, term },
  );
  return rows.map(({ id }) => id);
}

/** The term in which a section closes has no last day there: its record names all who were in it. */
function isClosedBy(db: Database, { section_id }: Pick<OpenLoad, 'section_id'>, end: string): boolean {
  const closed = `SELECT 1 FROM sections s WHERE s.id = ? AND s.is_active = 0
    AND NOT EXISTS (SELECT 1 FROM enrollments e WHERE e.section_id = s.id AND e.exit_date >= ?)`;
  return db.get(closed, [section_id, end]) !== undefined;
}

/** By learner and term: what ended in another section with the same subject; null until its grade is released there. */
export type GradesElsewhere = Map<number, Record<number, TermSummary | null>>;

type Brought = {
  grades: GradesElsewhere;
  /** By term: scores from the sections that learners have left within it. */
  scores: Map<number, BroughtScores>;
  /** By learner: the terms that they spend in a later class, which doesn't have the subject. */
  dropped: Map<number, number[]>;
};

/** What learners have brought to a class from their other ones; with an id, what that learner has. */
export function broughtTo(db: Database, { load, items }: Gradebook, only?: number): Brought {
  const brought: Brought = { grades: new Map(), scores: new Map(), dropped: new Map() };
  const movers = db.all<{ id: number }>(
    `SELECT DISTINCT e.learner_id AS id FROM enrollments e
     JOIN enrollments o ON o.learner_id = e.learner_id AND o.school_year_id = e.school_year_id
       AND o.section_id <> e.section_id
     WHERE e.section_id = :section AND e.learner_id = COALESCE(:only, e.learner_id)
       AND max(e.enrolled_on, o.enrolled_on) <= (SELECT today())`,
    { section: load.section_id, only: only ?? null },
  );
  const [section] = movers.length > 0 ? sectionRows(db, [load.section_id]) : [];
  if (!section) return brought;
  const ids = movers.map(({ id }) => id);
  const terms = gradedTerms(db, section);
  const shared = new Set(items.map(({ id }) => id));
  const opened = new Map<number, FormerBook | null>();
  const bookOf = (other: number) => {
    if (!opened.has(other)) opened.set(other, bookIn(db, section, other, load.subject_id));
    return opened.get(other) ?? null;
  };
  for (const [learner, stays] of staysOf(db, section, ids, { forGrades: true })) {
    const others = stays.filter(({ section_id }) => section_id !== load.section_id);
    const lastHere = stays.findLast(({ section_id }) => section_id === load.section_id)?.start ?? '';
    for (const days of terms) {
      const { term } = days;
      const isOwn = load.periods.includes(term);
      const atEnd = gradingStay(db, stays, days);
      if (!atEnd) continue;
      const hasLeft = atEnd.start > lastHere;
      const elsewhere = others.includes(atEnd) ? bookOf(atEnd.section_id) : null;
      if (hasLeft && !elsewhere && hasProgram(db, atEnd.section_id)) {
        brought.dropped.set(learner, [...(brought.dropped.get(learner) ?? []), term]);
      }
      if (hasLeft && !(elsewhere && isOwn)) continue;
      if (elsewhere?.book.load.periods.includes(term)) {
        // The grades of who has left are the business of the next class.
        const grade = hasLeft ? null : releasedGrade(elsewhere, learner, term);
        brought.grades.set(learner, { ...brought.grades.get(learner), [term]: grade });
      } else if (isOwn) {
        // A later class may have scores of the term, too: they change nothing that ended before.
        const scores = others
          .filter((stay) => stays.indexOf(stay) < stays.indexOf(atEnd))
          .flatMap((stay) => scoresIn(bookOf(stay.section_id), stay, term))
          .filter(({ id }, at, all) => !shared.has(id) && all.findIndex((score) => score.id === id) === at);
        if (scores.length) brought.scores.set(term, { ...brought.scores.get(term), [learner]: scores });
      }
    }
  }
  return brought;
}

/** A class that was just opened may still get the subject. */
const hasProgram = (db: Database, section: number): boolean =>
  db.get(`SELECT 1 FROM schedule_entries WHERE section_id = ? AND ${isWeekOld}`, [section]) !== undefined;

type FormerBook = { book: Gradebook; gradesOf: ReturnType<typeof gradesBy> };

function bookIn(db: Database, year: SchoolYear, section: number, subject: number): FormerBook | null {
  const load = recordsOfSection(db, year, section, 'adviser').find(
    ({ subject_id }) => subject_id === subject,
  );
  const book = load && readGradebook(db, load);
  return book ? { book, gradesOf: gradesBy(book) } : null;
}

const releasedGrade = ({ book, gradesOf }: FormerBook, learner: number, term: number): TermSummary | null =>
  (book.finalized.includes(term) && gradesOf(learner).terms[term]) || null;

function scoresIn(former: FormerBook | null, stay: Stay, term: number): BroughtScore[] {
  if (!former) return [];
  const { book } = former;
  return book.items.flatMap((item) => {
    const score = book.scores.get(item.id)?.[stay.learner_id];
    if (item.period !== term || score === undefined) return [];
    const { id, component, exam_type, title, date_given } = item;
    const highest_possible_score =
      book.highest.get(item.id)?.[stay.learner_id] ?? item.highest_possible_score;
    if (!highest_possible_score) return [];
    const { section_name } = stay;
    return [{ id, component, exam_type, title, date_given, highest_possible_score, score, section_name }];
  });
}
