/*
 * Checks when the database may repeat an answer that it has worked out and when a write must make
 * it forget one. Each test starts from a new database in memory with one class and one mark, asks
 * through `remembered` or `all`, writes, and asks again. Where `runs` is compared, it tells a
 * repeated answer from one worked out anew, which the result alone may not show.
 */
import { beforeEach, expect, it } from 'vitest';
import { type Database, openDatabase } from './database.ts';

let db: Database;
let runs: number;

beforeEach(() => {
  db = openDatabase(':memory:', [
    `CREATE TABLE classes (id INTEGER PRIMARY KEY, name TEXT);
     CREATE TABLE marks (learner INTEGER, date TEXT, class_id INTEGER REFERENCES classes(id) ON DELETE CASCADE);
     CREATE TABLE log (entry TEXT);
     CREATE VIEW marks_in_classes AS SELECT m.* FROM marks m JOIN classes c ON c.id = m.class_id;
     CREATE VIEW present AS SELECT learner FROM marks_in_classes;
     CREATE TRIGGER noted AFTER INSERT ON classes BEGIN INSERT INTO log VALUES (NEW.name); END;`,
  ]);
  db.run("INSERT INTO classes VALUES (1, 'Rizal')");
  db.run('INSERT INTO marks VALUES (1, ?, 1)', ['2026-10-05']);
  runs = 0;
});

/**
 * `from` is both the name under which the count is remembered and the table or view that is read.
 * `until` goes only to `remembered`: the query itself still counts rows of later dates.
 */
const countOf = (from: string, until?: string) =>
  db.remembered(
    from,
    () => {
      runs += 1;
      return db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM ${from}`)?.n;
    },
    until,
  );

const mark = (date: string) => {
  const row = { learner: 2, date, class: 1 };
  return db.run('INSERT INTO marks (learner, date, class_id) VALUES (:learner, :date, :class)', row);
};

it('works out an answer once, until something that it follows from is written', () => {
  expect([countOf('marks'), countOf('marks')]).toEqual([1, 1]);
  db.run("INSERT INTO log VALUES ('a')");
  expect([countOf('marks'), runs]).toEqual([1, 1]);
  // Here `marks` is only read and `log` is written, so naming a table in a write must not be
  // enough to forget its answers.
  db.run('INSERT INTO log SELECT class_id FROM marks');
  expect([countOf('marks'), runs]).toEqual([1, 1]);
  // Rows go with others only when these are removed.
  db.run("UPDATE classes SET name = 'Luna'");
  expect([countOf('marks'), runs]).toEqual([1, 1]);
  mark('2026-10-06');
  expect([countOf('marks'), runs]).toEqual([2, 2]);
});

// The parameter is called `:classes` like a table, yet the query reads only `marks`; a change of
// `classes` must leave its answer alone.
it('takes the name of a value for no table', () => {
  const read = () => {
    runs += 1;
    return db.get('SELECT COUNT(*) AS n FROM marks WHERE class_id = :classes', { classes: 1 });
  };
  db.remembered('marks of a class', read);
  db.run("UPDATE classes SET name = 'Luna'");
  db.remembered('marks of a class', read);
  expect(runs).toBe(1);
});

// The last number is the count after the write. `log` reaches 2 because the trigger has already
// noted 'Rizal' during the setup, and `marks` falls to 0 with its class through ON DELETE CASCADE.
it.each<[string, string, () => unknown, number]>([
  ['through a view of a view', 'present', () => mark('2026-10-06'), 2],
  ['by a trigger', 'log', () => db.run("INSERT INTO classes VALUES (2, 'Luna')"), 2],
  ['with the rows that they belong to', 'marks', () => db.run('DELETE FROM classes'), 0],
  ['within a longer statement', 'marks', () => db.run('WITH n(d) AS (SELECT 1) DELETE FROM marks'), 0],
])('notices records that change %s', (_how, from, write, expected) => {
  countOf(from);
  write();
  expect(countOf(from)).toBe(expected);
});

it('forgets what it has read of a transaction that was undone', () => {
  const failing = () =>
    db.transaction(() => {
      mark('2026-10-06');
      // This 2 is remembered while the transaction is open; kept beyond the rollback, it would
      // count a mark that no longer exists.
      expect(countOf('marks')).toBe(2);
      throw new Error('No.');
    });
  expect(failing).toThrow('No.');
  expect(countOf('marks')).toBe(1);
});

it('keeps what ends before the date of a new record, and not what has it', () => {
  countOf('marks', '2026-10-05');
  mark('2026-10-06');
  countOf('marks', '2026-10-05');
  expect(runs).toBe(1);
  mark('2026-10-05');
  // The 3 includes the mark of 6 October, which was there but had not caused a new count.
  expect([countOf('marks', '2026-10-05'), runs]).toEqual([3, 2]);
});

it('works out what follows from the records of one date only after a change of these', () => {
  const ofMonday = () =>
    db.remembered('of Monday', () => {
      runs += 1;
      return db.all('SELECT learner FROM marks WHERE date = :date AND class_id = 1', { date: '2026-10-05' });
    }).length;
  // The outer answer reads no table itself, only another remembered answer, so it has to be
  // forgotten whenever the inner one is.
  const around = () => db.remembered('around it', ofMonday);
  expect(around()).toBe(1);
  mark('2026-10-06');
  expect([around(), runs]).toEqual([1, 1]);
  mark('2026-10-05');
  expect([around(), runs]).toEqual([2, 2]);
  // This condition names no date, so the rows may be Monday's: the answer is worked out a third
  // time and finds only learner 2.
  db.run('DELETE FROM marks WHERE learner = 1');
  expect([around(), runs]).toEqual([1, 3]);
});

const later = { learner: 5, date: '2026-10-06', other: '2026-10-01', class: 1 };

// The last number is `runs`: 1 where the answer up to 5 October is kept, 2 where it is forgotten.
// The statement decides, not the rows it hits: the move from 6 to 1 October finds no mark at all,
// yet it could bring one into the range.
it.each<[string, string, Record<string, string | number>, number]>([
  ['of that date alone', 'SET learner = :learner WHERE class_id = :class AND date = :date', later, 1],
  ['of the last day', 'SET learner = :learner WHERE date = :date', { learner: 5, date: '2026-10-05' }, 2],
  ['that moves to another date', 'SET date = :other WHERE date = :date', later, 2],
  ['that gets the date', 'SET date = :date WHERE class_id = :class', later, 2],
  ['or another one', 'SET learner = :learner WHERE date = :date OR class_id = :class', later, 2],
  ['of all other dates', 'SET learner = :learner WHERE NOT date = :date', later, 2],
  [
    'found through one of the date',
    'SET learner = :learner WHERE class_id IN (SELECT class_id FROM marks WHERE date = :date)',
    later,
    2,
  ],
])(
  'of what ends before a date, forgets what may hold a changed record %s',
  (_which, change, given, expected) => {
    countOf('marks', '2026-10-05');
    // Leaves out the values that the statement doesn't mention, such as `other` and `class` where
    // only `:learner` and `:date` occur.
    const values = Object.entries(given).filter(([name]) => change.includes(`:${name}`));
    db.run(`UPDATE marks ${change}`, Object.fromEntries(values));
    countOf('marks', '2026-10-05');
    expect(runs).toBe(expected);
  },
);

it('answers a long list anew after a change, and lets nobody change the list of others', () => {
  db.run(`WITH RECURSIVE n(id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM n WHERE id < 3000)
    INSERT INTO marks SELECT id, '2026-10-01', 1 FROM n`);
  const read = () => db.all<{ learner: number }>('SELECT * FROM marks');
  read().pop();
  expect(read()).toHaveLength(3_001);
  // Taking a row off the returned array, as above, must not shorten the next answer, and the rows
  // themselves refuse changes by throwing.
  expect(() => Object.assign(read()[0] ?? {}, { learner: 5 })).toThrow();
  mark('2026-10-06');
  expect(read()).toHaveLength(3_002);
});
