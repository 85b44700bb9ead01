import type { Database } from './database.ts';
import { lostReferences, named, refusedRecord } from './refusedRecords.ts';

/**
 * By the name of a new table: what fills it from the records of earlier releases. The tables as they were stand in
 * `former`, with the columns that have gone since; a file that has the new table already is left alone.
 */
export type Upgrades = Record<string, (db: Database) => void>;

/** A stored record that the new tables don't allow; the message says which and why. */
export class RefusedRecord extends Error {}

/**
 * Fills the new tables of the database with what the former file holds in the tables and columns of the same names. What
 * is counted or noted when a record is entered has come along, so it isn't done again.
 */
export function takeOver(db: Database, former: string, upgrades: Upgrades): void {
  const triggers = db.all<{ name: string; sql: string }>(
    "SELECT name, sql FROM main.sqlite_master WHERE type = 'trigger'",
  );
  db.run('ATTACH ? AS former', [former]);
  // A record may come before the one that it refers to.
  db.run('PRAGMA foreign_keys = OFF');
  db.run('BEGIN');
  for (const { name } of triggers) db.run(`DROP TRIGGER ${named(name)}`);
  const formerTables = tablesOf(db, 'former');
  for (const table of tablesOf(db, 'main')) if (formerTables.includes(table)) copyRecords(db, table);
  for (const { sql } of triggers) db.run(sql);
  for (const [table, fill] of Object.entries(upgrades)) if (!formerTables.includes(table)) fill(db);
  refuseLostReferences(db);
  db.run('COMMIT');
  db.run('DETACH former');
}

function copyRecords(db: Database, table: string): void {
  const kept = columnsOf(db, 'former', table);
  const columns = columnsOf(db, 'main', table).filter((column) => kept.includes(column));
  if (columns.length === 0) return;
  // SQLite has begun to count anew while the records came; the numbers given so far are the former file's.
  if (table === counters) db.run(`DELETE FROM main.${counters}`);
  const names = columns.map(named).join();
  const copy = `INSERT INTO main.${named(table)} (${names}) SELECT ${names} FROM former.${named(table)}`;
  try {
    db.run(copy);
  } catch (error) {
    const refused = refusedRecord(db, table, copy);
    throw refused ? new RefusedRecord(refused) : error;
  }
}

/** Those that the former file had lost too have done no harm so far. */
function refuseLostReferences(db: Database): void {
  const lost = lostReferences(db, 'main');
  if (lost.length === 0) return;
  const known = new Set(lostReferences(db, 'former'));
  const refused = lost.find((record) => !known.has(record));
  if (refused) throw new RefusedRecord(refused);
}

/** Where SQLite keeps the highest number that each table has given. */
const counters = 'sqlite_sequence';

/** The counters come last. */
const tablesOf = (db: Database, schema: string) =>
  db
    .all<{ name: string }>(
      `SELECT name FROM ${schema}.sqlite_master WHERE type = 'table' ORDER BY name = '${counters}'`,
    )
    .map(({ name }) => name);

/** Without the columns that SQLite works out itself. */
const columnsOf = (db: Database, schema: string, table: string) =>
  db.all<{ name: string }>(`PRAGMA ${schema}.table_info(${named(table)})`).map(({ name }) => name);
