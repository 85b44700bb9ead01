import type { Database } from '../core/database.ts';

const relationships: Record<string, string> = { f: 'father', m: 'mother', g: 'guardian' };

/**
 * Parents sign in with F, M or G and the LRN of any of their children. Which of several guardians is meant, nobody can
 * tell.
 */
export function parentOfUsername(db: Database, username: string): number | null {
  const [, relationship = '', lrn] = /^([fmg])(\d{12})$/i.exec(username) ?? [];
  if (!lrn) return null;
  const [parent, another] = db.all<{ id: number }>(
    `SELECT p.id FROM family_links f JOIN learners l ON l.id = f.learner_id
     JOIN parents p ON p.id = f.parent_id AND p.is_active = 1
     WHERE l.lrn = ? AND f.relationship = ?`,
    [lrn, relationships[relationship.toLowerCase()] ?? ''],
  );
  return another ? null : (parent?.id ?? null);
}
