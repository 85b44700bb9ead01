import type { SqlValue } from './database.ts';
import { type Checks, readFields } from './fields.ts';
import type { Call } from './request.ts';

type Row = Record<string, SqlValue>;

/** Table and column names come from the code, never from a request. */
export function insertRow({ db, event }: Pick<Call, 'db' | 'event'>, table: string, row: Row): number {
  const names = Object.keys(row);
  const { id } = db.run(
    `INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map((name) => `:${name}`).join(', ')})`,
    row,
  );
  event.subject_id = String(id);
  return id;
}

/** Stores those of the fields that the request names: a whole record may come back, with much that isn't its sender's. */
export function changeRow({ db, body }: Call, table: string, id: number, checks: Checks): Row {
  const named = Object.fromEntries(Object.entries(checks).filter(([name]) => name in body));
  const changes: Row = readFields(body, named);
  updateRow({ db }, table, id, changes);
  return changes;
}

export function updateRow({ db }: Pick<Call, 'db'>, table: string, id: number, changes: Row): void {
  const set = Object.keys(changes).map((name) => `${name} = :${name}`);
  if (set.length > 0) db.run(`UPDATE ${table} SET ${set.join(', ')} WHERE id = :id`, { ...changes, id });
}
