/*
 * Checks which section the attendance and class program lists open with, by signing a user in and
 * moving the server's clock through one Tuesday. Most expected sections are read from the schedule
 * of the test school, so they follow its data instead of fixed ids.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

type Class = { section_id: number; time_start: string; time_end: string };

/**
 * Term, weekday and school year have to fit the date that `opened` sets. The order by start makes
 * the first and last rows the day's first and last classes.
 */
const classesOf = (username: string) =>
  school.server.db.all<Class>(
    `SELECT e.section_id, e.time_start, e.time_end FROM schedule_entries e JOIN users u USING (teacher_id)
     WHERE u.username = ? AND e.term = 2 AND e.day = 'Tuesday' AND section_id IN
       (SELECT id FROM sections WHERE school_year_id = 2) ORDER BY e.time_start`,
    [username],
  );

/** Which section the lists of a user open with on that Tuesday. */
async function opened(username: string, time: string): Promise<number> {
  const send = await school.signIn(username);
  school.server.clock.set(`2026-10-06T${time}:00+08:00`);
  const [attendance, program] = await Promise.all(
    ['/tavrel/attendance/options', '/tavrel/class-program/options'].map((path) => send('GET', path)),
  );
  // Both pages must agree, so each call of `opened` checks this as well.
  expect(program?.data.sections[0].id).toBe(attendance?.data.sections[0].id);
  return attendance?.data.sections[0].id;
}

it('is that of the teacher’s present class, else of the next one, else of the day’s last', async () => {
  const classes = classesOf('teacher');
  // With fewer sections, a list that opens with the same one all day could pass too easily.
  expect(new Set(classes.map(({ section_id }) => section_id)).size).toBeGreaterThan(2);
  for (const { section_id, time_start } of classes)
    expect(await opened('teacher', time_start)).toBe(section_id);
  // 05:30 lies before the first class and 18:00 after the last, which covers the two cases without
  // a present class.
  expect(await opened('teacher', '05:30')).toBe(classes[0]?.section_id);
  expect(await opened('teacher', '18:00')).toBe(classes.at(-1)?.section_id);
});

it('is the advisory class for an adviser who has no class now', async () => {
  const advisory = (await (await school.signIn('adviser'))('GET', '/context')).data.tavrel
    .advisory_section_ids[0];
  // A class that is running elsewhere goes before the advisory class; at 18:00 none is, and the
  // advisory class wins over the day's last.
  const elsewhere = classesOf('adviser').find(({ section_id }) => section_id !== advisory);
  expect(await opened('adviser', elsewhere?.time_start ?? '')).toBe(elsewhere?.section_id);
  expect(await opened('adviser', '18:00')).toBe(advisory);
});

it('is the advisory class that is at school, for an adviser of one in the morning and one in the afternoon', async () => {
  const { db } = school.server;
  const [morning, afternoon] = [12, 13];
  const adviser = db.get<{ teacher_id: number }>(`SELECT teacher_id FROM users WHERE username = 'adviser'`);
  db.run('UPDATE sections SET adviser_id = ? WHERE id = ?', [adviser?.teacher_id ?? 0, afternoon]);
  // The statement ends at the column on purpose: each use adds its own comparison. The morning
  // section thus stays home after 12:00, the afternoon section before it.
  const stayHome = 'UPDATE schedule_entries SET is_async = 1 WHERE section_id = ? AND time_start';
  db.run(`${stayHome} > '12:00'`, [morning]);
  db.run(`${stayHome} < '12:00'`, [afternoon]);
  expect(await opened('adviser', '08:30')).toBe(morning);
  expect(await opened('adviser', '13:45')).toBe(afternoon);
});
