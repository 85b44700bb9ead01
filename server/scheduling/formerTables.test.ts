import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { type Database, openDatabase } from '../core/database.ts';
import { plansOfFormerTables } from './formerTables.ts';
import { schedulingSchema } from './schema.ts';
import { standsOn } from './standing.ts';

const others = `${['schools', 'school_years', 'sections', 'subjects', 'teachers']
  .map((name) => `CREATE TABLE ${name} (id INTEGER PRIMARY KEY);`)
  .join(' ')}
  CREATE TABLE grade_items (id INTEGER PRIMARY KEY, attendance_schedule_id INTEGER);`;
const formerSchema = `CREATE TABLE schedule_entries (
  id INTEGER PRIMARY KEY, section_id INTEGER, subject_id INTEGER, teacher_id INTEGER, term INTEGER, day TEXT,
  time_start TEXT, time_end TEXT, room TEXT, effective_start TEXT, effective_end TEXT, archived_on TEXT, follows INTEGER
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
];
const substituted: Row[] = [
  [1, null, 1, '07:30', null, null, '2026-10-05'],
  [2, 1, 2, '07:30', '2026-10-05', '2026-10-16', '2026-10-17'],
  [3, 2, 1, '07:30', '2026-10-17', null, '2026-11-09'],
  [4, 3, 2, '07:30', '2026-11-09', '2026-11-13', '2026-11-14'],
  [5, 4, 1, '07:30', '2026-11-14', null, null],
];
const moved: Row[] = [
  [6, null, 1, '09:00', null, null, '2026-10-19'],
  [7, 6, 1, '15:15', '2026-10-19', null, null],
];
const ended: Row[] = [[8, null, 1, '10:00', null, '2026-11-27', '2026-10-12']];

it('keeps who has each class on each day, and knows a substitute’s days as such', () => {
  const folder = mkdtempSync(join(tmpdir(), 'program-'));
  const path = join(folder, 'school.sqlite');
  const former = openDatabase(path, [others, formerSchema]);
  for (const table of ['sections', 'subjects']) former.run(`INSERT INTO ${table} VALUES (1)`);
  former.run('INSERT INTO teachers VALUES (1), (2)');
  for (const row of [...substituted, ...moved, ...ended]) {
    former.run(
      `INSERT INTO schedule_entries (id, follows, teacher_id, time_start, effective_start, effective_end, archived_on,
         section_id, subject_id, term, day, time_end, room) VALUES (?, ?, ?, ?, ?, ?, ?, 1, 1, 2, 'Monday', '17:00', 'Hut')`,
      row,
    );
  }
  former.run('INSERT INTO grade_items VALUES (1, 5)');
  // Attendance hangs on the ids.
  const daysOf = (db: Database, isMet: string) =>
    ['09-28', '10-05', '10-12', '10-19', '11-09', '11-16', '11-30'].map((day) =>
      db.all(`SELECT id, teacher_id, time_start, room FROM schedule_entries WHERE ${isMet} ORDER BY id`, {
        date: `2026-${day}`,
      }),
    );
  const before = daysOf(former, `${standsOn(':date')} AND COALESCE(archived_on > :date, 1)`);
  former.close();

  const db = openDatabase(path, [others, schedulingSchema], { class_plans: plansOfFormerTables });
  expect(daysOf(db, standsOn(':date'))).toEqual(before);
  expect(before.map((classes) => classes.length)).toEqual([3, 3, 2, 2, 2, 2, 2]);
  const classes = 'SELECT class_id, json_group_array(id) AS ids FROM schedule_entries GROUP BY class_id';
  expect(db.all(classes)).toEqual([
    { class_id: 1, ids: '[1,2,3,4,5]' },
    { class_id: 6, ids: '[6,7]' },
    { class_id: 8, ids: '[8]' },
  ]);
  const exceptions = 'SELECT first_day, last_day, changes FROM class_plans WHERE last_day IS NOT NULL';
  expect(db.all(exceptions)).toEqual([
    { first_day: '2026-10-05', last_day: '2026-10-16', changes: '{"teacher_id":2}' },
    { first_day: '2026-11-09', last_day: '2026-11-13', changes: '{"teacher_id":2}' },
  ]);
  expect(db.get('SELECT attendance_schedule_id AS counted FROM grade_items')).toEqual({ counted: 1 });
  db.close();
  rmSync(folder, { recursive: true });
});
