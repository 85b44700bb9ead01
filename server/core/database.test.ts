/*
 * Opens real SQLite files in a temporary folder after all that may befall them: a killed process,
 * a lock left behind, damage, a full disk or a change of the tables. Before each test the file is
 * made anew with 3,000 marks, and the tests then spoil it or open it with other schemas. What
 * counts is that no committed record is lost, that a refused start leaves the files as they were,
 * and that the messages say what to do. Tests share one path, so each has to close its database
 * before the next begins.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import fs, {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { type Database, explainUnwritable, openDatabase, renewLock } from './database.ts';

const folder = mkdtempSync(join(tmpdir(), 'database-'));
const path = join(folder, 'school.sqlite');
const schemas = ['CREATE TABLE marks (id INTEGER PRIMARY KEY, status TEXT NOT NULL);'];
afterAll(() => rmSync(folder, { recursive: true }));

beforeEach(() => {
  rmSync(path, { force: true });
  const db = openDatabase(path, schemas);
  // The random digits make each status 87 characters long, some 260 KB in all. That is more than a
  // cache of five pages holds at SQLite's usual page size, and more than the 20,000 bytes to which
  // a later test cuts the file.
  db.run(`WITH RECURSIVE n(id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM n WHERE id < 3000)
    INSERT INTO marks SELECT id, 'present' || hex(randomblob(40)) FROM n`);
  db.close();
});

/** Changes every mark in a process that is killed then. */
async function writeAndCrash(begin: string): Promise<void> {
  // It uses the SQLite library directly, in a process of its own, since a kill must not take the
  // test along. The interval keeps it alive until then. `begin` stands between single quotes in
  // the script, so it can't contain any.
  const script = `
    const sqlite = require('node-sqlite3-wasm');
    const file = new sqlite.Database(${JSON.stringify(path)});
    file.exec('${begin}');
    file.exec("UPDATE marks SET status = 'absent' || hex(randomblob(40))");
    console.log('written');
    setInterval(() => {}, 1000);`;
  const writer = spawn(process.execPath, ['-e', script]);
  // The kill has to wait for this output, or it could come before the update. If the script fails
  // earlier, nothing is printed and the test runs into its time limit.
  await new Promise((resolve) => writer.stdout.once('data', resolve));
  // Listening starts before the kill, so that the exit can't be missed.
  const ended = new Promise((resolve) => writer.once('exit', resolve));
  writer.kill('SIGKILL');
  await ended;
}

it('opens after a crash in the middle of a write, without the half that was written', async () => {
  // With so small a cache SQLite writes changed pages into the file before any commit, and keeps
  // the old ones in the journal. As the transaction is never committed, opening must bring all
  // 3,000 old marks back.
  await writeAndCrash('PRAGMA cache_size = 5; BEGIN IMMEDIATE');
  // Makes sure that the crash left its traces; without them the test would prove nothing.
  expect(existsSync(`${path}.lock`) && existsSync(`${path}-journal`)).toBe(true);
  const db = openDatabase(path, schemas);
  const count = "SELECT COUNT(*) AS n FROM marks WHERE status LIKE 'present%'";
  expect(db.get(count)).toEqual({ n: 3000 });
  db.close();
});

const days = 'CREATE TABLE days (id INTEGER PRIMARY KEY);';

it.each([
  ['the same tables', schemas],
  ['new tables', [...schemas, days]],
])('has all that was written before a crash, and leaves it in one file: %s', async (_case, tables) => {
  // No transaction is begun here, so the update commits by itself and stands in the write-ahead
  // log. These records must survive, unlike the half-written ones above.
  await writeAndCrash('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL');
  expect(statSync(`${path}-wal`).size).toBeGreaterThan(0);
  // Its lock is old enough to be taken away at once.
  utimesSync(`${path}.lock`, 0, 0);
  // Opening and closing once must bring the log into the main file. The second opening then finds
  // the records there, with no log beside it.
  openDatabase(path, tables).close();
  expect(existsSync(`${path}-wal`)).toBe(false);
  const db = openDatabase(path, tables);
  expect(db.get("SELECT COUNT(*) AS n FROM marks WHERE status LIKE 'absent%'")).toEqual({ n: 3000 });
  db.close();
});

it('waits for the disk once with each write, and not at all with a quick one', () => {
  const db = openDatabase(path, schemas);
  const write = () => db.run("INSERT INTO marks (status) VALUES ('late')");
  // The first one begins the log.
  write();
  // Counts the calls that go through the `fs` module, which is how often a write waits for the
  // disk.
  const sync = vi.spyOn(fs, 'fsyncSync');
  const waits = (work: () => unknown) => {
    sync.mockClear();
    work();
    return sync.mock.calls.length;
  };
  expect(waits(() => db.transaction(write))).toBe(1);
  expect(waits(() => db.quickTransaction(write))).toBe(0);
  // The outer transaction decides: a quick one within it doesn't take away its wait.
  expect(waits(() => db.transaction(() => db.quickTransaction(write)))).toBe(1);
  // A quick transaction must leave the connection's own setting as it found it. With OFF before
  // it, a full transaction after it still doesn't wait; if a fixed setting were put back, it
  // would.
  db.get('PRAGMA synchronous = OFF');
  db.quickTransaction(write);
  expect(waits(() => db.transaction(write))).toBe(0);
  sync.mockRestore();
  db.close();
});

it('waits for a process that is still closing', async () => {
  const close = `
    const { mkdirSync, rmdirSync } = require('node:fs');
    const { parentPort, workerData: lock } = require('node:worker_threads');
    mkdirSync(lock);
    parentPort.postMessage('closing');
    setTimeout(() => rmdirSync(lock), 500);`;
  // `openDatabase` blocks this thread while it waits, so a timer here could not remove the lock.
  // The worker does so after half a second.
  const closing = new Worker(close, { eval: true, workerData: `${path}.lock` });
  const ended = new Promise((resolve) => closing.once('exit', resolve));
  // Its lock is as young as that of a live process, however long a busy machine takes to start it.
  await once(closing, 'message');
  openDatabase(path, schemas).close();
  // It fails if its lock was taken away.
  expect(await ended).toBe(0);
});

it('opens at once when the clock has gone back since a crash', () => {
  mkdirSync(`${path}.lock`);
  // File times are given in seconds, hence the division; 86,400 of them are one day. A lock from
  // the future has a negative age, and must not keep a start waiting until the clock catches up.
  const tomorrow = Date.now() / 1000 + 86_400;
  utimesSync(`${path}.lock`, tomorrow, tomorrow);
  openDatabase(path, schemas).close();
});

it('shows others that it is in use for as long as it is open', async () => {
  const db = openDatabase(path, schemas);
  // Sets the lock's time back to zero, so that any later time must come from the renewal.
  utimesSync(`${path}.lock`, 0, 0);
  const renewal = renewLock(path);
  await expect.poll(() => statSync(`${path}.lock`).mtimeMs, { timeout: 60_000 }).toBeGreaterThan(0);
  // The renewal ends before the database closes, so that it has no part in what becomes of the
  // lock.
  await renewal.terminate();
  db.close();
  expect(existsSync(`${path}.lock`)).toBe(false);
});

// Cut to 20,000 bytes, the file still begins like a database but lacks most of its pages. The
// letter, 9,000 bytes of text, isn't one from its first byte. Neither may be replaced by a new,
// empty database.
it.each([
  ['cut off', () => truncateSync(path, 20_000)],
  ['something else', () => writeFileSync(path, 'This is a letter. '.repeat(500))],
])('says what to do about a file that is %s, and leaves it', (_case, damage) => {
  damage();
  expect(() => openDatabase(path, schemas)).toThrow(/damaged\. Put its last copy in its place/);
  expect(existsSync(path)).toBe(true);
});

it.each<[string, () => unknown]>([
  ['lies where no folder can be', () => openDatabase(join(path, 'school.sqlite'), schemas)],
  [
    'has no room left',
    () => {
      const db = openDatabase(path, schemas);
      // SQLite doesn't go below the present size with this limit, so the file keeps its pages but
      // can't grow. The update adds 800 characters to each mark and fails as on a full disk.
      db.get('PRAGMA max_page_count = 1');
      try {
        db.run('UPDATE marks SET status = status || hex(randomblob(400))');
      } finally {
        // The write is expected to throw, and the database must be closed even so, for the next
        // test deletes the file.
        db.close();
      }
    },
  ],
])('says that a database %s can’t be written', (_case, write) => {
  expect(() => explainUnwritable(path, write)).toThrow(/can't be written\. Make sure that its disk has room/);
});

it('takes all records along when the tables change, and does nothing twice', () => {
  const numbered = `
    CREATE TABLE papers (id INTEGER PRIMARY KEY AUTOINCREMENT, mark_id INTEGER NOT NULL REFERENCES marks(id));
    CREATE TABLE prints (paper_id INTEGER NOT NULL);
    CREATE TRIGGER printed AFTER INSERT ON papers BEGIN INSERT INTO prints VALUES (NEW.id); END;`;
  const former = openDatabase(path, [...schemas, numbered]);
  // The papers get the ids 1 to 3, and the trigger adds a print for each. Once paper 3 is deleted,
  // two papers and three prints are left to be taken along.
  former.run('INSERT INTO papers (mark_id) VALUES (7), (8), (9)');
  former.run('DELETE FROM papers WHERE id = 3');
  former.close();

  // The new column stands between the old ones, so values copied by position would end up in the
  // wrong place. It is null in old records, which is why COUNT(remark) gives 0.
  const changed = 'CREATE TABLE marks (id INTEGER PRIMARY KEY, remark TEXT, status TEXT NOT NULL);';
  const db = openDatabase(path, [changed, numbered]);
  expect(db.get('SELECT COUNT(*) AS marks, COUNT(remark) AS remarks FROM marks')).toEqual({
    marks: 3000,
    remarks: 0,
  });
  // Copying the two papers must not set off the trigger, which would make five prints. The next
  // paper gets the id 4, since 3 was given before, and from then on the trigger works again.
  expect(db.all('SELECT * FROM prints')).toHaveLength(3);
  expect(db.run('INSERT INTO papers (mark_id) VALUES (10)').id).toBe(4);
  expect(db.all('SELECT * FROM prints')).toHaveLength(4);
  db.close();
});

it('gives none of the numbers again that a table may have given before it counted them', () => {
  const notes = (counts: string) => `CREATE TABLE notes (id INTEGER PRIMARY KEY ${counts}, text TEXT);
    CREATE TABLE visits (id INTEGER PRIMARY KEY ${counts}, text TEXT);`;
  const former = openDatabase(path, [...schemas, notes('')]);
  for (const table of ['notes', 'visits'])
    former.run(`INSERT INTO ${table} (text) VALUES ('a'), ('b'), ('c')`);
  // The highest id left is 2 in one table and none in the other, though both have given 3.
  // Numbering by what is left would give 3 or 1 again.
  former.run('DELETE FROM notes WHERE id = 3');
  former.run('DELETE FROM visits');
  former.close();

  const db = openDatabase(path, [...schemas, notes('AUTOINCREMENT')]);
  for (const table of ['notes', 'visits']) {
    const next = () => db.run(`INSERT INTO ${table} (text) VALUES ('d')`).id;
    const given = next();
    expect(given).toBeGreaterThan(3);
    db.run(`DELETE FROM ${table} WHERE id = ?`, [given]);
    // From now on the table counts for itself: without AUTOINCREMENT the id just deleted would be
    // given a second time.
    expect(next()).toBe(given + 1);
  }
  db.close();
});

it('takes the records along at the next start when it was killed on the way', () => {
  writeFileSync(`${path}.new`, 'half of it');
  writeFileSync(`${path}.new-journal`, 'what was undone');
  mkdirSync(`${path}.new.lock`);
  // The added table makes this start rebuild the file, and so meet the leftovers under the names
  // ending in `.new`.
  const db = openDatabase(path, [...schemas, 'CREATE TABLE notes (id INTEGER PRIMARY KEY);']);
  expect(db.get('SELECT COUNT(*) AS n FROM marks')).toEqual({ n: 3000 });
  db.close();
});

/**
 * The key has two columns, so a message about a lesson has to name both its section and its hour.
 */
const lessons = (columns: string) => [
  `${days} CREATE TABLE lessons (section TEXT, hour INTEGER, ${columns}, PRIMARY KEY (section, hour));`,
];

/** Starts anew with two lessons in the tables of a former release. */
function storeLessons(first: string, second: string): void {
  rmSync(path);
  const db = openDatabase(path, lessons('room TEXT, day INTEGER'));
  db.run('INSERT INTO days VALUES (1)');
  // `first` and `second` are pairs of SQL values, room and day, in the order of the columns above.
  db.run(`INSERT INTO lessons VALUES ('Narra', 7, ${first}), ('Narra', 8, ${second})`);
  db.close();
}

/**
 * Names and contents together, so that a changed byte shows as well as a file left behind.
 */
const filesInFolder = () =>
  readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'hex')]);

it.each([
  ['null, 1', 'room TEXT NOT NULL, day INTEGER', 'its room is missing'],
  ["'Attic', 1", "room TEXT CHECK (room <> 'Attic'), day INTEGER", "it breaks the rule room <> 'Attic'"],
  ["'Lab', 1", 'room TEXT, day INTEGER, UNIQUE (room, day)', 'another record has the same room, day'],
  ["'Gym', 5", 'room TEXT, day INTEGER REFERENCES days(id)', 'there is no record in days for its day 5'],
])(
  'names the record that the new tables refuse, and starts once it is mended: %s',
  (second, columns, reason) => {
    // The first lesson is Lab on day 1 and fits all the rules. The second breaks one in each case:
    // another Lab on day 1 offends against UNIQUE, and day 5 isn't in `days`, which holds 1 alone.
    storeLessons("'Lab', 1", second);
    const before = filesInFolder();
    expect(() => openDatabase(path, lessons(columns))).toThrow(
      `the record with section Narra and hour 8 in the table lessons: ${reason}.`,
    );
    expect(filesInFolder()).toEqual(before);

    // The former tables must still open after the refusal, for that is where the record can be
    // mended. Library on day 1 satisfies all four of the new rules.
    const former = openDatabase(path, lessons('room TEXT, day INTEGER'));
    former.run("UPDATE lessons SET room = 'Library', day = 1 WHERE hour = 8");
    former.close();
    const db = openDatabase(path, lessons(columns));
    expect(db.all('SELECT room FROM lessons')).toEqual([{ room: 'Lab' }, { room: 'Library' }]);
    db.close();
  },
);

it('goes on with a reference that was lost before the tables changed', () => {
  const columns = 'room TEXT, day INTEGER REFERENCES days(id)';
  storeLessons("'Lab', 1", "'Gym', 1");
  const former = openDatabase(path, lessons(columns));
  // Lets a day be stored that `days` doesn't have. The rule was there before the change, so the
  // broken reference is taken along; where the rule itself is new, as above, the start is refused.
  former.run('PRAGMA foreign_keys = OFF');
  former.run('UPDATE lessons SET day = 5 WHERE hour = 8');
  former.close();
  const db = openDatabase(path, lessons(`remark TEXT, ${columns}`));
  expect(db.all('SELECT day FROM lessons')).toEqual([{ day: 1 }, { day: 5 }]);
  db.close();
});

it('fills a new table once, from columns that have gone', () => {
  storeLessons("'Lab', 1", "'Gym', 1");
  const moves = 'CREATE TABLE moves (room TEXT);';
  const upgrades = {
    // Runs when `moves` is new, and reads the old tables under the name `former`, as the new
    // `lessons` has no room any more.
    moves: (db: Database) => void db.run('INSERT INTO moves SELECT room FROM former.lessons'),
  };
  // The second round changes `lessons` again, while `moves` is already there. Filling it once more
  // would fail or double its rows, as the former `lessons` has lost its rooms by then.
  for (const columns of ['day INTEGER', 'day INTEGER, remark TEXT']) {
    const db = openDatabase(path, [...lessons(columns), moves], upgrades);
    expect(db.all('SELECT room FROM moves')).toEqual([{ room: 'Lab' }, { room: 'Gym' }]);
    db.close();
  }
});
