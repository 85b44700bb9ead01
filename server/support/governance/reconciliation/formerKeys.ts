import type { Database } from '../../../core/database.ts';

/** Where the key of a case stands, and what stands before it there. */
const places = [
  ['schedule_decisions', 'records_key', ''],
  ['interventions', 'finding_id', 'schedules-'],
  ['finding_recommendations', 'finding_id', 'schedules-'],
] as const;

/**
 * Until the release of December 2026, the key of a case named the stored rows of its classes. A class has the number of its
 * first row, so a key that names classes already stays as it is.
 */
export function nameCasesByClass(db: Database): void {
  const rows = db.all<{ id: number; class_id: number }>('SELECT id, class_id FROM schedule_entries');
  const classes = new Map(rows.map(({ id, class_id }) => [String(id), class_id]));
  for (const [table, column, before] of places) {
    const stored = db.all<{ key: string }>(
      `SELECT DISTINCT ${column} AS key FROM ${table} WHERE ${column} GLOB '${before}[0-9]*'`,
    );
    for (const { key } of stored) {
      const named = key.slice(before.length).split('-');
      const found = named.flatMap((id) => classes.get(id) ?? []);
      if (found.length < named.length) continue;
      const next = before + [...new Set(found)].sort((one, other) => one - other).join('-');
      // What was written about the classes themselves stands.
      db.run(`UPDATE OR IGNORE ${table} SET ${column} = ? WHERE ${column} = ?`, [next, key]);
    }
  }
}
