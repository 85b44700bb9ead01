/*
 * Finds the rows that keep a database from being carried over, and says in words what is wrong
 * with them. One search copies a former table row by row until one is refused; the other looks for
 * foreign keys that lead nowhere. Both name a row by its key columns, and a database must be
 * attached as `former` where that schema is read.
 */
import type { Database, SqlValue } from './database.ts';

type Key = Record<string, SqlValue>;

export const named = (name: string) => `"${name}"`;

/** Which record of a former table the new one refuses, and why; null when it takes each of them. */
export function refusedRecord(db: Database, table: string, copy: string): string | null {
  const keys = keyColumns(db, 'former', table).map(named);
  // `copy` must have no WHERE of its own. IS also matches null, which = never does; a table
  // without a primary key is compared by all its columns, and some may be null.
  const copyOne = `${copy} WHERE ${keys.map((key) => `${key} IS ?`).join(' AND ')}`;
  for (const key of db.all<Key>(`SELECT ${keys} FROM former.${named(table)}`)) {
    try {
      db.run(copyOne, Object.values(key));
    } catch (error) {
      return describeRecord(table, key, reasonOf(String(error)));
    }
  }
  return null;
}

/** The records that name another one which doesn't exist. */
export function lostReferences(db: Database, schema: 'main' | 'former'): string[] {
  const references = db.all<{ child: string; column: string; parent: string; target: string }>(`
    SELECT t.name AS child, f."from" AS column, f."table" AS parent, f."to" AS target
    FROM ${schema}.sqlite_master t JOIN pragma_foreign_key_list(t.name, '${schema}') f WHERE t.type = 'table'`);
  return references.flatMap(({ child, column, parent, target }) => {
    const keys = keyColumns(db, schema, child);
    const lost = db.all<Key & { lost: SqlValue }>(`
      SELECT ${keys.map((key) => `c.${named(key)}`)}, c.${named(column)} AS lost FROM ${schema}.${named(child)} c
      WHERE lost IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM ${schema}.${named(parent)} p WHERE p.${named(target)} = c.${named(column)})`);
    return lost.map(({ lost, ...key }) =>
      describeRecord(child, key, `there is no record in ${parent} for its ${column} ${lost}`),
    );
  });
}

/** What tells the records of a table apart: the primary key, or else all that they hold. */
function keyColumns(db: Database, schema: string, table: string): string[] {
  const columns = db.all<{ name: string; pk: number }>(`PRAGMA ${schema}.table_info(${named(table)})`);
  // SQLite gives pk as the place within the primary key, counted from 1, and 0 for columns outside
  // it.
  const keys = columns.filter(({ pk }) => pk > 0);
  return (keys.length > 0 ? keys : columns).map(({ name }) => name);
}

function describeRecord(table: string, key: Key, reason: string): string {
  const names = Object.entries(key).map(([column, value]) => `${column} ${value}`);
  return `the record with ${names.join(' and ')} in the table ${table}: ${reason}`;
}

function reasonOf(error: string): string {
  // "UNIQUE constraint failed: rooms.school_id, rooms.name" becomes "another record has the same
  // school_id, name". An error that doesn't match is returned whole.
  const [, rule, subject = ''] = /(NOT NULL|UNIQUE|CHECK) constraint failed: (.*)/.exec(error) ?? [];
  const columns = subject.replace(/\w+\./g, '');
  if (rule === 'NOT NULL') return `its ${columns} is missing`;
  if (rule === 'UNIQUE') return `another record has the same ${columns}`;
  return rule ? `it breaks the rule ${subject}` : error;
}
