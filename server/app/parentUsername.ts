import type { Database } from '../core/database.ts';

const relationships: Record<string, string> = { f: 'father', m: 'mother', g: 'guardian' };

/** Parents sign in with F, M or G and the LRN of any of their children. */
export function readParentUsername(username: string): { relationship: string; lrn: string } | null {
  const [, letter = '', lrn] = /^([fmg])(\d{12})$/i.exec(username) ?? [];
  return lrn ? { relationship: relationships[letter.toLowerCase()] ?? '', lrn } : null;
}

/** In SQL: the usernames by which the parents of the learner with this LRN sign in. */
export const parentUsernames = (lrn: string) => `'F' || ${lrn}, 'M' || ${lrn}, 'G' || ${lrn}`;

/** Several guardians may have the same. */
export function parentsOfUsername(db: Database, username: string): number[] {
  const named = readParentUsername(username);
  if (!named) return [];
  return db
    .all<{ id: number }>(
      `SELECT p.id FROM family_links f JOIN learners l ON l.id = f.learner_id
       JOIN parents p ON p.id = f.parent_id AND p.is_active = 1
       WHERE l.lrn = :lrn AND f.relationship = :relationship`,
      named,
    )
    .map(({ id }) => id);
}

/** Which of several guardians is meant, nobody can tell. */
export function parentOfUsername(db: Database, username: string): number | null {
  const [parent, another] = parentsOfUsername(db, username);
  return another ? null : (parent ?? null);
}
