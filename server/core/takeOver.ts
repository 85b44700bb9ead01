import type { Database } from './database.ts';
import { lostReferences, named, refusedRecord } from './refusedRecords.ts';

/**
 * By the name of a new table: what fills it from the records of earlier releases. The tables as they were stand in
 * `former`, with the columns that have gone since; a file that has the new table already is left alone. What has a name that
 * is no table's is done at each update, so it must leave alone what it has mended before.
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
  keepCounting(db, formerTables);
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
  const names = columns.map(named).join();
  const copy = `INSERT INTO main.${named(table)} (${names}) SELECT ${names} FROM former.${named(table)}`;
  try {
    db.run(copy);
  } catch (error) {
    const refused = refusedRecord(db, table, copy);
    throw refused ? new RefusedRecord(refused) : error;
  }
}

/**
 * A number that was given once is never given again. A table that hasn't counted so far may have given some beyond those
 * in use, to records that were removed since; only open pages and devices still know how many.
 */
export const perhapsGiven = 1_000;

function keepCounting(db: Database, formerTables: string[]): void {
  const counts = "sql LIKE '%AUTOINCREMENT%'";
  const counted = tablesOf(db, 'former', counts);
  for (const table of tablesOf(db, 'main', counts)) {
    if (!formerTables.includes(table)) continue;
    const highest = counted.includes(table)
      ? `SELECT MAX(seq) FROM former.sqlite_sequence WHERE name = :table`
      : `SELECT COALESCE(MAX(id), 0) + ${perhapsGiven} FROM main.${named(table)}`;
    // SQLite has begun to count anew while the records came.
    db.run('DELETE FROM main.sqlite_sequence WHERE name = :table', { table });
    db.run(`INSERT INTO main.sqlite_sequence VALUES (:table, COALESCE((${highest}), 0))`, { table });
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

const tablesOf = (db: Database, schema: string, condition = `name <> 'sqlite_sequence'`) =>
  db
    .all<{ name: string }>(`SELECT name FROM ${schema}.sqlite_master WHERE type = 'table' AND ${condition}`)
    .map(({ name }) => name);

/** Without the columns that SQLite works out itself. */
const columnsOf = (db: Database, schema: string, table: string) =>
  db.all<{ name: string }>(`PRAGMA ${schema}.table_info(${named(table)})`).map(({ name }) => name);
