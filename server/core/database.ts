import { createHash } from 'node:crypto';
import { mkdirSync, renameSync, rmdirSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import sqlite from 'node-sqlite3-wasm';
import { appSchema } from '../app/schema.ts';
import { attendanceSchema } from '../attendance/schema.ts';
import { classRecordSchema } from '../class-record/schema.ts';
import { directorySchema } from '../directory/schema.ts';
import { formsSchema } from '../forms/schema.ts';
import { resourcesSchema } from '../resources/schema.ts';
import { schedulingSchema } from '../scheduling/schema.ts';

const schema = [
  directorySchema,
  appSchema,
  schedulingSchema,
  attendanceSchema,
  classRecordSchema,
  formsSchema,
  resourcesSchema,
].join('\n');
const schemaVersion = createHash('sha256').update(schema).digest().readUInt32BE() >>> 1;

export type SqlValue = string | number | boolean | null | Uint8Array;
/** The values of `?` in order, or of `:name` by name. */
type SqlValues = SqlValue[] | Record<string, SqlValue>;

export type Database = {
  all<Row = Record<string, unknown>>(sql: string, values?: SqlValues): Row[];
  get<Row = Record<string, unknown>>(sql: string, values?: SqlValues): Row | undefined;
  /** Answers the id of the new row (after an INSERT) and the number of rows changed. */
  run(sql: string, values?: SqlValues): { id: number; changes: number };
  /** All of the work or nothing of it. The work is synchronous, so no other request can come between. */
  transaction<Result>(work: () => Result): Result;
  close(): void;
};

/**
 * Opens the database at the path, or one in memory for `:memory:`, and creates its tables when it is new.
 * A file made for other tables is moved aside, never changed or deleted.
 */
export function openDatabase(path: string): Database {
  if (path === ':memory:') return open(path);
  mkdirSync(dirname(path), { recursive: true });
  removeStaleLock(`${path}.lock`);
  const database = open(path);
  if (tablesVersion(database) === schemaVersion) return database;
  database.close();
  const aside = `${path}.${Date.now()}.old`;
  renameSync(path, aside);
  console.log(`The tables of the database have changed. The former one is now ${aside}.`);
  return open(path);
}

function open(path: string): Database {
  const file = new sqlite.Database(path);
  const database: Database = {
    all: <Row>(sql: string, values?: SqlValues) => file.all(sql, bound(values)) as Row[],
    get: <Row>(sql: string, values?: SqlValues) =>
      (file.get(sql, bound(values)) ?? undefined) as Row | undefined,
    run(sql, values) {
      const { lastInsertRowid, changes } = file.run(sql, bound(values));
      return { id: Number(lastInsertRowid), changes };
    },
    transaction(work) {
      if (file.inTransaction) return work();
      file.exec('BEGIN IMMEDIATE');
      try {
        const result = work();
        file.exec('COMMIT');
        return result;
      } catch (error) {
        if (file.inTransaction) file.exec('ROLLBACK');
        throw error;
      }
    },
    close: () => file.close(),
  };
  if (!database.get("SELECT 1 FROM sqlite_master WHERE type = 'table' LIMIT 1")) {
    database.transaction(() => file.exec(`${schema}; PRAGMA user_version = ${schemaVersion}`));
  }
  return database;
}

function tablesVersion(database: Database): number | undefined {
  return database.get<{ user_version: number }>('PRAGMA user_version')?.user_version;
}

function bound(values: SqlValues | undefined): SqlValues | undefined {
  if (!values || Array.isArray(values)) return values;
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [`:${name}`, value]));
}

/** A process that was killed while it wrote leaves its lock behind; a live one holds it for milliseconds. */
function removeStaleLock(lock: string): void {
  const info = statSync(lock, { throwIfNoEntry: false });
  if (info && Date.now() - info.mtimeMs > 5_000) rmdirSync(lock);
}
