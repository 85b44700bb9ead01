import { spawn } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, it } from 'vitest';
import { openDatabase } from './database.ts';

const folder = mkdtempSync(join(tmpdir(), 'database-'));
const path = join(folder, 'school.sqlite');
const schemas = ['CREATE TABLE marks (id INTEGER PRIMARY KEY, status TEXT NOT NULL);'];
afterAll(() => rmSync(folder, { recursive: true }));

beforeEach(() => {
  rmSync(path, { force: true });
  const db = openDatabase(path, schemas);
  db.run(`WITH RECURSIVE n(id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM n WHERE id < 3000)
    INSERT INTO marks SELECT id, 'present' || hex(randomblob(40)) FROM n`);
  db.close();
});

/** Changes every mark, and is killed before the end while half of them are in the file. */
async function writeHalf(): Promise<void> {
  const script = `
    const sqlite = require('node-sqlite3-wasm');
    const file = new sqlite.Database(${JSON.stringify(path)});
    file.exec('PRAGMA cache_size = 5; BEGIN IMMEDIATE');
    file.exec("UPDATE marks SET status = 'absent' || hex(randomblob(40))");
    console.log('half');
    setInterval(() => {}, 1000);`;
  const writer = spawn(process.execPath, ['-e', script]);
  await new Promise((resolve) => writer.stdout.once('data', resolve));
  const ended = new Promise((resolve) => writer.once('exit', resolve));
  writer.kill('SIGKILL');
  await ended;
}

it('opens after a crash in the middle of a write, without the half that was written', async () => {
  await writeHalf();
  expect(existsSync(`${path}.lock`) && existsSync(`${path}-journal`)).toBe(true);
  const db = openDatabase(path, schemas);
  const count = "SELECT COUNT(*) AS n FROM marks WHERE status LIKE 'present%'";
  expect(db.get(count)).toEqual({ n: 3000 });
  db.close();
});

it('waits for a process that is still closing', async () => {
  mkdirSync(`${path}.lock`);
  const closing = spawn('sh', ['-c', `sleep 0.5; rmdir '${path}.lock'`]);
  const ended = new Promise((resolve) => closing.once('exit', resolve));
  openDatabase(path, schemas).close();
  // It fails if its lock was taken away.
  expect(await ended).toBe(0);
});

it.each([
  ['cut off', () => truncateSync(path, 20_000)],
  ['something else', () => writeFileSync(path, 'This is a letter. '.repeat(500))],
])('says what to do about a file that is %s, and leaves it', (_case, damage) => {
  damage();
  expect(() => openDatabase(path, schemas)).toThrow(/damaged\. Put its last copy in its place/);
  expect(existsSync(path)).toBe(true);
});

it('takes all records along when the tables change, and does nothing twice', () => {
  const numbered = `
    CREATE TABLE papers (id INTEGER PRIMARY KEY AUTOINCREMENT, mark_id INTEGER NOT NULL REFERENCES marks(id));
    CREATE TABLE prints (paper_id INTEGER NOT NULL);
    CREATE TRIGGER printed AFTER INSERT ON papers BEGIN INSERT INTO prints VALUES (NEW.id); END;`;
  const former = openDatabase(path, [...schemas, numbered]);
  former.run('INSERT INTO papers (mark_id) VALUES (7), (8), (9)');
  former.run('DELETE FROM papers WHERE id = 3');
  former.close();

  const changed = 'CREATE TABLE marks (id INTEGER PRIMARY KEY, remark TEXT, status TEXT NOT NULL);';
  const db = openDatabase(path, [changed, numbered]);
  expect(db.get('SELECT COUNT(*) AS marks, COUNT(remark) AS remarks FROM marks')).toEqual({
    marks: 3000,
    remarks: 0,
  });
  expect(db.all('SELECT * FROM prints')).toHaveLength(3);
  expect(db.run('INSERT INTO papers (mark_id) VALUES (10)').id).toBe(4);
  expect(db.all('SELECT * FROM prints')).toHaveLength(4);
  db.close();
});

it('takes the records along at the next start when it was killed on the way', () => {
  writeFileSync(`${path}.new`, 'half of it');
  writeFileSync(`${path}.new-journal`, 'what was undone');
  mkdirSync(`${path}.new.lock`);
  const db = openDatabase(path, [...schemas, 'CREATE TABLE notes (id INTEGER PRIMARY KEY);']);
  expect(db.get('SELECT COUNT(*) AS n FROM marks')).toEqual({ n: 3000 });
  db.close();
});

it('sets aside what the new tables refuse', () => {
  const db = openDatabase(path, [
    "CREATE TABLE marks (id INTEGER PRIMARY KEY, status TEXT NOT NULL CHECK (status = 'late'));",
  ]);
  expect(db.all('SELECT * FROM marks')).toEqual([]);
  db.close();
  const former = readdirSync(folder).filter((name) => name.endsWith('.old'));
  const kept = openDatabase(join(folder, former.sort().at(-1) ?? ''), schemas);
  expect(kept.get('SELECT COUNT(*) AS n FROM marks')).toEqual({ n: 3000 });
  kept.close();
});
