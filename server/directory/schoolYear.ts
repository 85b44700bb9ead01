import type { Database } from '../core/database.ts';

export type Term = { term: number; start_date: string; end_date: string };

export function termsOf(db: Database, schoolYearId: number): Term[] {
  return db.all<Term>('SELECT term, start_date, end_date FROM terms WHERE school_year_id = ? ORDER BY term', [
    schoolYearId,
  ]);
}

/** What is due once a term isn't missing before it has begun. */
export const termsBegun = (db: Database, schoolYearId: number, today: string): Term[] =>
  termsOf(db, schoolYearId).filter(({ start_date }) => start_date <= today);

/** The term in which a date lies; a day between two terms belongs to the one before it. */
export function termOn(terms: Term[], date: string): number {
  return terms.findLast(({ start_date }) => start_date <= date)?.term ?? 1;
}

export const presentYear = (db: Database): number | undefined =>
  db.get<{ id: number }>('SELECT id FROM school_years WHERE is_current = 1')?.id;

export const isPresentYear = (db: Database, schoolYearId: number): boolean =>
  presentYear(db) === schoolYearId;

/** A link to what is found in its own school year alone. News of the last weeks may be read once the next one has begun. */
export const linkInYear = (path: string, schoolYearId: number): string =>
  `${path}${path.includes('?') ? '&' : '?'}opens_year=${schoolYearId}`;
