import { createHash } from 'node:crypto';
import fs from 'node:fs';
import { dirname, resolve } from 'node:path';
import { Worker } from 'node:worker_threads';
import sqlite from 'node-sqlite3-wasm';
import { createMemory } from './memory.ts';
import { textFunctions } from './personColumns.ts';
import { coreSchema } from './schema.ts';
import type { Definition } from './tablesOf.ts';
import { RefusedRecord, takeOver, type Upgrades } from './takeOver.ts';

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
  /** A transaction that doesn't wait for the disk. When the power fails right after it, nothing of it may be left. */
  quickTransaction<Result>(work: () => Result): Result;
  /** Within a transaction: work that leaves nothing behind when it fails, while the rest of the transaction stands. */
  attempt<Result>(work: () => Result): Result;
  /**
   * What `work` answered last time, until a record that it has read may have changed. `key` names the work and all that it
   * follows from beside the records. Records of a date after `until` are none of its concern. Nobody may change the answer.
   */
  remembered<Answer>(key: string, work: () => Answer, until?: string): Answer;
  /** Gives SQL a function without arguments, whose value doesn't change while a statement runs. */
  define(name: string, value: () => SqlValue): void;
  /** For what goes on after the answer: the server may have stopped. */
  isOpen(): boolean;
  close(): void;
};

/** Why the school can't start, in a sentence for whoever starts it. */
export class UnusableDatabase extends Error {}

/** What the driver and the file system say when a disk is full, or isn't for whoever starts the school. */
const unwritable = /disk I\/O|is full|readonly|Could not open|ENOSPC|EDQUOT|EROFS|EACCES|EPERM|mkdir/;

/** Does what writes the database at the path. Where that isn't possible, the failure says so in a sentence. */
export function explainUnwritable<Result>(path: string, work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    if (error instanceof UnusableDatabase || !unwritable.test(String(error))) throw error;
    throw new UnusableDatabase(
      `The database ${path} can't be written. Make sure that its disk has room and that you may write there, then start again.`,
    );
  }
}

/**
 * Opens the database at the path, or one in memory for `:memory:`, and creates the features' tables when it is new.
 * When the tables have changed since, all that was entered comes along, and the former file stays beside the new one.
 */
export function openDatabase(path: string, schemas: string[], upgrades: Upgrades = {}): Database {
  const schema = [coreSchema, ...schemas].join('\n');
  const version = createHash('sha256').update(schema).digest().readUInt32BE() >>> 1;
  const tables = `${schema}; PRAGMA user_version = ${version}`;
  if (path === ':memory:') return open(path, tables);
  fs.mkdirSync(dirname(path), { recursive: true });
  const database = openWhenFree(path, tables);
  if (database.get<{ user_version: number }>('PRAGMA user_version')?.user_version === version)
    return withLog(database);
  database.close();
  console.log(
    "The tables of the database have changed. Taking its records along may take minutes: don't stop the server.",
  );
  const next = `${path}.new`;
  // A start that was killed on the way leaves a lock, which would stop all later ones.
  removeFile(next);
  try {
    fillNewTables(open(next, tables), path, upgrades);
    const aside = `${path}.${Date.now()}.old`;
    fs.copyFileSync(path, aside);
    fs.renameSync(next, path);
    console.log(`All records came along; the former file is ${aside}.`);
  } finally {
    removeFile(next);
  }
  return withLog(open(path, tables));
}

/** With a log, a write waits for the disk once instead of four times. */
function withLog(database: Database): Database {
  database.get('PRAGMA journal_mode = WAL');
  return database;
}

/** What the file at the path holds, as it is: its tables stay those of its release. Undefined where there is none. */
export function readAsItIs<Answer>(path: string, read: (db: Database) => Answer): Answer | undefined {
  if (!fs.existsSync(path)) return undefined;
  const database = explainUnwritable(path, () => openWhenFree(path, ''));
  try {
    return read(database);
  } finally {
    database.close();
  }
}

function fillNewTables(database: Database, former: string, upgrades: Upgrades): void {
  try {
    takeOver(database, former, upgrades);
  } catch (error) {
    if (!(error instanceof RefusedRecord)) throw error;
    throw new UnusableDatabase(
      `This release can't use the database ${former} because of ${error.message}. The file is as it was. Correct the record with the former release, then start this one again.`,
    );
  } finally {
    database.close();
  }
}

function removeFile(path: string): void {
  for (const rest of ['', '-journal', '.lock']) fs.rmSync(path + rest, { recursive: true, force: true });
}

const patience = 15_000;

/** Another process may still be closing the file, or was killed and left its lock behind. */
function openWhenFree(path: string, tables: string): Database {
  const end = Date.now() + patience;
  for (;;) {
    try {
      removeStaleLock(`${path}.lock`);
      return open(path, tables);
    } catch (error) {
      const reason = String(error);
      if (/malformed|not a database/.test(reason)) {
        throw new UnusableDatabase(
          `The database ${path} is damaged. Put its last copy in its place, or move it away to start a new demo school. First move away the files beside it whose names end in -wal or -journal.`,
        );
      }
      if (!/locked/.test(reason)) throw error;
      if (Date.now() > end) {
        throw new UnusableDatabase(`The database ${path} is in use. Stop the other school server first.`);
      }
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 100);
    }
  }
}

/** 64 MB: with the usual 2, a page that shows a large school would read the same parts of the file again each time. */
export const usualCache = 'PRAGMA cache_size = -64000';

function openFile(path: string) {
  const file = new sqlite.Database(path);
  for (const [name, answer] of Object.entries(textFunctions)) {
    file.function(name, answer as (...values: unknown[]) => string, { deterministic: true });
  }
  return file;
}

function open(path: string, tables: string): Database {
  const file = openFile(path);
  const defined: (() => SqlValue)[] = [];
  const memory = createMemory(
    () => file.all('SELECT * FROM sqlite_master') as Definition[],
    () => defined.map((value) => value()).join(),
  );
  const database: Database = {
    all: <Row>(sql: string, values?: SqlValues) =>
      memory.answer(sql, values, () => file.all(sql, bound(values)) as Row[]),
    get: <Row>(sql: string, values?: SqlValues) =>
      memory.answer(sql, values, () => (file.get(sql, bound(values)) ?? undefined) as Row | undefined),
    run(sql, values) {
      const { lastInsertRowid, changes } = memory.answer(sql, values, () => file.run(sql, bound(values)));
      return { id: Number(lastInsertRowid), changes };
    },
    remembered: memory.remembered,
    transaction(work) {
      if (file.inTransaction) return work();
      file.exec('BEGIN IMMEDIATE');
      memory.begin();
      try {
        const result = work();
        file.exec('COMMIT');
        return result;
      } catch (error) {
        if (file.inTransaction) file.exec('ROLLBACK');
        memory.undo();
        throw error;
      }
    },
    quickTransaction(work) {
      if (file.inTransaction) return work();
      const { synchronous } = file.get('PRAGMA synchronous') as { synchronous: number };
      // 1 is NORMAL. Where tests have said OFF, that stays.
      file.exec(`PRAGMA synchronous = ${Math.min(synchronous, 1)}`);
      try {
        return database.transaction(work);
      } finally {
        file.exec(`PRAGMA synchronous = ${synchronous}`);
      }
    },
    attempt(work) {
      file.exec('SAVEPOINT attempt');
      try {
        return work();
      } catch (error) {
        file.exec('ROLLBACK TO attempt');
        memory.undo();
        throw error;
      } finally {
        file.exec('RELEASE attempt');
      }
    },
    define(name, value) {
      defined.push(value);
      file.function(name, value, { deterministic: true });
    },
    isOpen: () => file.isOpen,
    close() {
      try {
        // Takes the log into the file, which former releases can then open too.
        explainUnwritable(path, () => file.exec('PRAGMA journal_mode = DELETE'));
      } finally {
        file.close();
      }
    },
  };
  try {
    // The first read takes the file for as long as it is open: two servers would write over each other's records.
    file.get('PRAGMA locking_mode = EXCLUSIVE');
    const isNew = undoingUnfinished(
      path,
      () => !file.get("SELECT 1 FROM sqlite_master WHERE type = 'table' LIMIT 1"),
    );
    if (isNew) database.transaction(() => file.exec(tables));
    file.exec(usualCache);
    return database;
  } catch (error) {
    file.close();
    throw error;
  }
}

/**
 * What a killed process had half written is undone by the first read, unless a lock shows that its writer lives. The
 * driver shows its own lock there, so it must not see one.
 */
function undoingUnfinished<Result>(path: string, firstRead: () => Result): Result {
  const { accessSync } = fs;
  const lock = `${resolve(path)}.lock`;
  fs.accessSync = (file, mode) => {
    if (file === lock) throw new Error('This lock is our own.');
    accessSync(file, mode);
  };
  try {
    return firstRead();
  } finally {
    fs.accessSync = accessSync;
  }
}

function bound(values: SqlValues | undefined): SqlValues | undefined {
  if (!values || Array.isArray(values)) return values;
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [`:${name}`, value]));
}

/**
 * A process that was killed leaves its lock behind; a live one renews it. Its time may be ahead: the clock of an old
 * computer goes back when its battery is empty.
 */
function removeStaleLock(lock: string): void {
  const info = fs.statSync(lock, { throwIfNoEntry: false });
  if (info && Math.abs(Date.now() - info.mtimeMs) > 5_000) fs.rmdirSync(lock);
}

/** Shows others that the database at the path is in use, from a thread of its own: a request may take seconds. */
export function renewLock(path: string): Worker {
  const renew = `
    const { utimes } = require('node:fs');
    const { workerData: lock } = require('node:worker_threads');
    setInterval(() => utimes(lock, new Date(), new Date(), () => {}), 1_000);`;
  const worker = new Worker(renew, { eval: true, workerData: `${path}.lock` });
  worker.unref();
  return worker;
}
