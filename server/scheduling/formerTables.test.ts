/*
 * Checks that rows of the former schedule table become classes with plans while each day keeps its
 * teacher, hour and room. Each test writes former rows to a database file, closes it and opens the
 * same path with the present schema, which runs the conversion. That is why the database is a file
 * and not in memory. The first test compares the days before and after; the second looks at whose
 * days lie beneath a substitute's.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, it } from 'vitest';
import { type Database, openDatabase } from '../core/database.ts';
import { hourOn } from './classPlan.ts';
import { plansOfFormerTables } from './formerTables.ts';
import { schedulingSchema } from './schema.ts';
import { standsOn } from './standing.ts';
import { planOf } from './storedPlan.ts';

/**
 * The same in both openings, so that only the scheduling tables differ. Ids are enough here,
 * except in grade_items, whose reference to a schedule row the conversion rewrites.
 */
const others = `${['schools', 'school_years', 'sections', 'subjects', 'teachers']
  .map((name) => `CREATE TABLE ${name} (id INTEGER PRIMARY KEY);`)
  .join(' ')}
  CREATE TABLE grade_items (id INTEGER PRIMARY KEY, attendance_schedule_id INTEGER);`;
const formerSchema = `CREATE TABLE schedule_entries (
  id INTEGER PRIMARY KEY, section_id INTEGER, subject_id INTEGER, teacher_id INTEGER, term INTEGER, day TEXT,
  time_start TEXT, time_end TEXT, room TEXT, effective_start TEXT, effective_end TEXT, archived_on TEXT, follows INTEGER,
  updated_at TEXT
);`;

/** From the first day on, as the former release had them: the teacher, the hour, the room and the days of each row. */
type Row = [
  id: number,
  follows: number | null,
  teacher: number,
  hour: string,
  start: string | null,
  end: string | null,
  archived: string | null,
  updated?: string,
];
/**
 * Rows 2 and 4 have a last day of their own and the next row starts the day after, which makes
 * them exceptions. Row 1 has none: its last day, 10-04, follows from being archived on 10-05.
 */
const substituted: Row[] = [
  [1, null, 1, '07:30', null, null, '2026-10-05'],
  [2, 1, 2, '07:30', '2026-10-05', '2026-10-16', '2026-10-17'],
  [3, 2, 1, '07:30', '2026-10-17', null, '2026-11-09'],
  [4, 3, 2, '07:30', '2026-11-09', '2026-11-13', '2026-11-14'],
  [5, 4, 1, '07:30', '2026-11-14', null, null],
];
/**
 * The last day of row 6 comes from its archiving alone, so the new hour is a lasting change and no
 * exception.
 */
const moved: Row[] = [
  [6, null, 1, '09:00', null, null, '2026-10-19'],
  [7, 6, 1, '15:15', '2026-10-19', null, null],
];
/**
 * The earlier end wins: archived on 10-12, the class last stands on 10-11, in spite of its later
 * effective end.
 */
const ended: Row[] = [[8, null, 1, '10:00', null, '2026-11-27', '2026-10-12']];

const folder = mkdtempSync(join(tmpdir(), 'program-'));
const path = join(folder, 'school.sqlite');
// The tests share one path, so the next must not find this file. rmSync throws if there is none,
// so each test has to create it.
afterEach(() => rmSync(path));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * All rows get the same section, subject and term, which leaves follows alone to tell which of
 * them make one class. The caller closes the database.
 */
function openFormer(rows: Row[]): Database {
  const former = openDatabase(path, [others, formerSchema]);
  for (const table of ['sections', 'subjects']) former.run(`INSERT INTO ${table} VALUES (1)`);
  former.run('INSERT INTO teachers VALUES (1), (2), (3)');
  for (const [id, follows, teacher, hour, start, end, archived, updated = null] of rows) {
    former.run(
      `INSERT INTO schedule_entries (id, follows, teacher_id, time_start, effective_start, effective_end, archived_on,
         updated_at, section_id, subject_id, term, day, time_end, room)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, 1, 1, 2, 'Monday', '17:00', 'Hut')`,
      [id, follows, teacher, hour, start, end, archived, updated],
    );
  }
  return former;
}

const update = () => openDatabase(path, [others, schedulingSchema], { class_plans: plansOfFormerTables });

it('keeps who has each class on each day, and knows a substitute’s days as such', () => {
  const former = openFormer([...substituted, ...moved, ...ended]);
  // Row 5 is the last of its chain. The conversion moves the reference to the lowest id of the
  // class, so 1 is expected below.
  former.run('INSERT INTO grade_items VALUES (1, 5)');
  // Attendance hangs on the ids.
  const daysOf = (db: Database, isMet: string) =>
    ['09-28', '10-05', '10-12', '10-19', '11-09', '11-16', '11-30'].map((day) =>
      db.all(`SELECT id, teacher_id, time_start, room FROM schedule_entries WHERE ${isMet} ORDER BY id`, {
        date: `2026-${day}`,
      }),
    );
  // Former rows can also end by being archived, which needs the extra condition. The conversion
  // writes that end into effective_end, so afterwards standsOn is enough.
  const before = daysOf(former, `${standsOn(':date')} AND COALESCE(archived_on > :date, 1)`);
  former.close();

  const db = update();
  expect(daysOf(db, standsOn(':date'))).toEqual(before);
  // Shows that the comparison above wasn't one of empty lists. The step from 3 to 2 is class 8,
  // which is over by 10-12.
  expect(before.map((classes) => classes.length)).toEqual([3, 3, 2, 2, 2, 2, 2]);
  const classes = 'SELECT class_id, json_group_array(id) AS ids FROM schedule_entries GROUP BY class_id';
  expect(db.all(classes)).toEqual([
    { class_id: 1, ids: '[1,2,3,4,5]' },
    { class_id: 6, ids: '[6,7]' },
    { class_id: 8, ids: '[8]' },
  ]);
  // Only what differs from the usual hour is kept, here the teacher. The move of class 6 isn't
  // among these, as it has no last day.
  const exceptions = 'SELECT first_day, last_day, changes FROM class_plans WHERE last_day IS NOT NULL';
  expect(db.all(exceptions)).toEqual([
    { first_day: '2026-10-05', last_day: '2026-10-16', changes: '{"teacher_id":2}' },
    { first_day: '2026-11-09', last_day: '2026-11-13', changes: '{"teacher_id":2}' },
  ]);
  expect(db.get('SELECT attendance_schedule_id AS counted FROM grade_items')).toEqual({ counted: 1 });
  db.close();
});

/** In October the class has teacher 1 at 07:30 at first and 3 at 09:00 in the end, and the substitute 2 in between. */
it.each([
  ['began with the new teacher', '2026-09-30', { teacher_id: 3, time_start: '09:00' }],
  ['was planned before there was a new teacher', '2026-10-12', { teacher_id: 1, time_start: '07:30' }],
])('a substitute who %s leaves the class to its own when he ends early', (_case, updated, expected) => {
  // Row 3 is compared with the substitute's row 2 by updated_at. An equal value gives row 3 the
  // substitute's days, from 10-05 on; a later one extends row 1 over them, to 10-16.
  openFormer([
    [1, null, 1, '07:30', null, null, '2026-10-05', '2026-06-01'],
    [2, 1, 2, '09:00', '2026-10-05', '2026-10-16', '2026-10-17', '2026-09-30'],
    [3, 2, 3, '09:00', '2026-10-17', null, null, updated],
  ]).close();
  const db = update();
  const plan = planOf(db, 1, []);
  expect(hourOn(plan, '2026-10-05')).toMatchObject({ teacher_id: 2, time_start: '09:00' });
  // Without the exceptions the plan tells who has the class on that day once the substitute is
  // gone.
  expect(hourOn({ ...plan, exceptions: [] }, '2026-10-05')).toMatchObject(expected);
  db.close();
});
