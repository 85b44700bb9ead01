import type { Database } from '../core/database.ts';
import { sectionRows } from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { type Term, termsOf } from '../directory/schoolYear.ts';
import { type SchoolYear, sectionAt, staysOf } from '../directory/stays.ts';
import { gradesBy, readGradebook } from './gradebook.ts';
import type { TermSummary } from './grades.ts';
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

/**
 * The released grades that learners have brought to a class: of terms at whose end they were in another section with the
 * same subject. With an id, those of that learner alone.
 */
export function broughtGrades(db: Database, load: OpenLoad, only?: number): BroughtGrades {
  const brought: BroughtGrades = new Map();
  const newcomers = db.all<{ id: number }>(
    `SELECT DISTINCT e.learner_id AS id FROM class_lists e
     JOIN enrollments o ON o.learner_id = e.learner_id AND o.school_year_id = e.school_year_id
       AND o.section_id <> e.section_id AND o.exit_type IS NOT NULL
     WHERE e.section_id = :section AND e.learner_id = COALESCE(:only, e.learner_id)`,
    { section: load.section_id, only: only ?? null },
  );
  const [section] = newcomers.length > 0 ? sectionRows(db, [load.section_id]) : [];
  if (!section) return brought;
  const stays = staysOf(
    db,
    section,
    newcomers.map(({ id }) => id),
  );
  const ends = new Map(termsOfSection(db, load).map(({ term, end_date }) => [term, end_date]));
  const released = new Map<number, ReturnType<typeof releasedGrades>>();
  for (const [learner, own] of stays) {
    for (const term of load.periods) {
      const former = sectionAt(own, ends.get(term) ?? '');
      if (!former || former === load.section_id) continue;
      const gradeOf = released.get(former) ?? releasedGrades(db, section, former, load.subject_id);
      released.set(former, gradeOf);
      const grade = gradeOf(learner, term);
      if (grade) brought.set(learner, { ...brought.get(learner), [term]: grade });
    }
  }
  return brought;
}

function releasedGrades(db: Database, scope: SchoolYear, sectionId: number, subjectId: number) {
  const books = loadsOfSection(db, scope, sectionId, 'adviser')
    .filter(({ subject_id }) => subject_id === subjectId)
    .map((load) => readGradebook(db, load))
    .map((book) => ({ finalized: book.finalized, gradesOf: gradesBy(book) }));
  return (learnerId: number, term: number): TermSummary | undefined =>
    books
      .filter(({ finalized }) => finalized.includes(term))
      .flatMap(({ gradesOf }) => gradesOf(learnerId).terms[term] ?? [])
      .findLast(({ term_grade }) => term_grade !== null);
}

function termsOfSection(db: Database, { section_id }: Pick<OpenLoad, 'section_id'>): Term[] {
  const [section] = sectionRows(db, [section_id]);
  return section ? termsOf(db, section.school_year_id) : [];
}
