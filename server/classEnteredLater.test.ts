/*
 * Checks that class periods entered after attendance was taken don't upset the reports on the days
 * before. Before each test a school is opened, the principal signs in and the id of one section is
 * looked up. `september` gathers what many reports say about that section into one object, and
 * tests take it before and after a change and compare the two as a whole. Program changes go
 * through the HTTP routes, while starting states are partly written straight into the database.
 * Tests that move the clock sign in again, which replaces the shared `asPrincipal`.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { perfectAttendance } from './forms/perfectAttendance.ts';
import { openTestSchool, type Send } from './testSchool.ts';

/** What becomes of the attendance of a class when its program, or a part of it, is entered after it was taken. */
let school: ReturnType<typeof openTestSchool>;
/**
 * Replaced in the middle of some tests, so `get` and `mark` look it up at the time of the call
 * instead of keeping the first one.
 */
let asPrincipal: Send;
let section_id: number;
const schedules = '/tavrel/class-program/schedules';

beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
  const found = "SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2";
  // A section that isn't found gives 0 here instead of an error, so it would show only later, in
  // the requests that use the id.
  section_id = school.server.db.get<{ id: number }>(found)?.id ?? 0;
});
afterEach(() => school.server.close());

/**
 * `days` has one status per date, such as 'absent' for the 29th, even where a date has several
 * periods. `incomplete_days` lists the dates on which a period still waits for a mark.
 */
type Row = { id: number; days: Record<string, string>; incomplete_days: string[] };
/**
 * The status is dropped, so a refused request shows only in the data that is missing from the
 * result.
 */
const get = async (path: string) => (await asPrincipal('GET', path)).data;
const sf2 = (month: string) => get(`/tavrel/attendance/sf2?section_id=${section_id}&month=${month}`);

/** Late September wherever it is shown. */
async function september(learner: number) {
  const { students, summary } = await sf2('2026-09');
  // Monday to Friday across the end of the month, so that the range takes in two days of October
  // as well.
  const range = await get(
    `/tavrel/attendance/range?section_id=${section_id}&start=2026-09-28&end=2026-10-02`,
  );
  const card = await get(`/tavrel/reports/sf9?section_id=${section_id}&student_id=${learner}`);
  const quality = (await get('/tavrel/data-quality')).issues;
  const section = { id: section_id, school_id: 1, school_year_id: 2 };
  // `perfectAttendance` is called directly and not through a route, so its input is put together
  // by hand. One early enrollment date for all learners keeps late arrivals out of the result.
  const attendees = students.map(({ id }: Row) => ({ id, section_id, enrollment_date: '2026-06-01' }));
  const lastDays = { start: '2026-09-29', end: '2026-09-30' };
  // The fields come from separate reports, so one that counts the new periods differently breaks
  // the comparison. `always` is sorted to make it independent of the order in which learners are
  // found, and `gaps` keeps just the id and the count of this section's issues about unmarked or
  // open days.
  return {
    summary,
    days: students.map(({ id, days, incomplete_days }: Row) => ({ id, days, incomplete_days })),
    sf4: (await get('/tavrel/reports/sf4?month=2026-09')).rows.find(
      ({ section }: { section: string }) => section === 'Sampaguita',
    ).attendance,
    week: range.students.map(({ summary }: { summary: object }) => summary),
    history: (await get(`/tavrel/attendance/students/${learner}/history?month=2026-09`)).monthly_summary,
    card: card.attendance,
    always: [...perfectAttendance(school.server.db, [section], attendees, lastDays)].sort(),
    rate: (await get(`/tavrel/attendance-provenance?section_id=${section_id}`)).summary,
    gaps: quality.flatMap(({ id, records, ...issue }: { id: string; records: number; section_id: number }) =>
      issue.section_id === section_id && /^(unmarked|open)-/.test(id) ? [[id, records]] : [],
    ),
  };
}

it('keeps the attendance that was taken for whole days when the class program is entered', async () => {
  const { db } = school.server;
  // The rows are kept in memory before they are deleted, because the same program is entered again
  // further down through the route.
  const program = db.all<Record<string, unknown>>(
    'SELECT * FROM schedule_entries WHERE section_id = ? AND term = 2 AND is_async = 0',
    [section_id],
  );
  db.run("DELETE FROM attendance_marks WHERE section_id = ? AND date >= '2026-09-14'", [section_id]);
  db.run('DELETE FROM attendance_requests');
  // Other tables may still refer to the deleted periods, so SQLite has to stop enforcing foreign
  // keys for this one statement. They are turned on again at once, so that the requests that
  // follow run under the usual constraints.
  db.run('PRAGMA foreign_keys = OFF');
  db.run('DELETE FROM schedule_entries WHERE section_id = ? AND term = 2 AND is_async = 0', [section_id]);
  db.run('PRAGMA foreign_keys = ON');
  const learners: number[] = (await sf2('2026-09')).students.map(({ id }: Row) => id);
  // The first learner of the SF2 is the one who is absent. The checks on `students[0]` below count
  // on the report keeping this order.
  const [absentee = 0] = learners;
  // Without the fourth argument the mark is for the whole day; with it, for that one period.
  const mark = (date: string, student_id: number, status: string, class_schedule_id?: number) =>
    asPrincipal('PUT', '/tavrel/attendance/daily', {
      ...{ section_id, date, class_schedule_id },
      records: [{ student_id, status }],
    });
  // The section has no periods at this point, so these are marks for whole days. The days between
  // the 25th and the 29th, and those after the 30th, stay without marks.
  for (const date of ['2026-09-25', '2026-09-29', '2026-09-30']) {
    for (const id of learners) await mark(date, id, id === absentee ? 'absent' : 'present');
  }
  const before = await september(absentee);
  expect(before.always).toHaveLength(learners.length - 1);
  // The 29th and the 30th make the 2 days present; the 25th lies before the range. The 28th and
  // the two days of October have no mark, yet they don't count as unmarked.
  expect(before.week).toContainEqual({ present: 2, absent: 0, late: 0, cutting_class: 0, unmarked: 0 });

  for (const entry of program) {
    const { term: semester, day: day_of_week, teacher_id, subject_id, time_start, time_end } = entry;
    // The route has other names for two columns: `term` is sent as `semester` and `day` as
    // `day_of_week`. No first day is given, so the server has to find out by itself from when the
    // periods count.
    const place = { semester, section_id, subject_id, teacher_id, day_of_week, time_start, time_end };
    expect(await asPrincipal('POST', schedules, place)).toMatchObject({ status: 200 });
  }
  expect(await september(absentee)).toEqual(before);

  // The day opens as it was taken, and what a phone without signal still has of it is welcome.
  const daily = `/tavrel/attendance/daily?section_id=${section_id}&date=2026-09-29`;
  // The 29th is a day with periods now, but `selected_schedule` is null: it opens as a whole day
  // because it was marked as one.
  const day = await get(daily);
  expect(day).toMatchObject({ selected_schedule: null, can_edit: true });
  expect(day.students[0]).toMatchObject({ id: absentee, status: 'absent' });
  expect(await mark('2026-09-29', absentee, 'late')).toMatchObject({ status: 200 });
  // Who is marked in a period goes by that, the others as before.
  const next = await get(`/tavrel/attendance/daily?section_id=${section_id}&date=2026-09-30`);
  // The absentee was away for the whole 30th and now gets a mark in the first period. That mark
  // decides the day for this learner, which turns from absent to present.
  const { class_schedule_id } = next.schedules[0];
  expect(await mark('2026-09-30', absentee, 'present', class_schedule_id)).toMatchObject({ status: 200 });
  const { students } = await sf2('2026-09');
  expect(students[0].days).toMatchObject({
    '2026-09-25': 'absent',
    '2026-09-29': 'late',
    '2026-09-30': 'present',
  });
  // The second learner has no mark in a period, so the one for the whole day still holds.
  expect(students[1].days).toMatchObject({ '2026-09-30': 'present' });
  // On the day on which the program came, a phone may still have marks of the morning; then periods are asked for.
  expect(await mark('2026-10-06', absentee, 'present')).toMatchObject({ status: 200 });
  school.server.clock.set('2026-10-07T12:00:00+08:00');
  asPrincipal = await school.signIn('principal');
  // This is the day after the program was entered, and nothing has been marked on it yet, so a
  // mark without a period is refused.
  expect(await mark('2026-10-07', absentee, 'late')).toMatchObject({ status: 422 });
  // A phone that was offline all the time doesn't know of them: its next try counts, for who has no mark in a period.
  const body = { section_id, date: '2026-10-07', records: [{ student_id: absentee, status: 'late' }] };
  // The body is the one that was just refused. What makes the difference is that these headers
  // present it as a repeated try from a device that was offline.
  const offline = { 'Idempotency-Key': 'from-the-phone', 'X-Offline-Reconcile': '1' };
  expect(await asPrincipal('PUT', '/tavrel/attendance/daily', body, offline)).toMatchObject({ status: 200 });
  school.server.clock.set('2026-10-08T12:00:00+08:00');
  asPrincipal = await school.signIn('principal');
  const taken = await get(`/tavrel/attendance/daily?section_id=${section_id}&date=2026-10-07`);
  expect(taken).toMatchObject({ selected_schedule: null, can_edit: true });
  expect(taken.students[0]).toMatchObject({ id: absentee, status: 'late' });
  // An ordinary request without a period got 422 for this date before. It is accepted now that the
  // date has a mark for the whole day, so the correction replaces 'late' with 'absent'.
  expect(await mark('2026-10-07', absentee, 'absent')).toMatchObject({ status: 200 });
  expect((await sf2('2026-10')).students[0].days).toMatchObject({ '2026-10-07': 'absent' });
});

it('remembers who was away on such a day also when the calendar closes all of its periods', async () => {
  const { db } = school.server;
  const date = '2026-09-30';
  const learners: number[] = (await sf2('2026-09')).students.map(({ id }: Row) => id);
  const [absentee = 0] = learners;
  db.run("DELETE FROM attendance_marks WHERE section_id = ? AND date BETWEEN '2026-09-28' AND ?", [
    section_id,
    date,
  ]);
  // `schedule_id` 0 stands for the whole day. `json_each` turns the list of ids into one row per
  // learner, and `iif` makes the first of them absent and the others present.
  db.run(
    `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
     SELECT value, :date, 0, :section_id, iif(value = :absentee, 'absent', 'present'), '' FROM json_each(:learners)`,
    { date, section_id, absentee, learners: JSON.stringify(learners) },
  );
  // The 30th is a Wednesday. Dating the periods to the day after it makes them entered later than
  // the marks, and moving them to 13:00 puts them all in the afternoon.
  db.run(
    "UPDATE schedule_entries SET time_start = '13:00', added_on = '2026-10-01' WHERE section_id = ? AND term = 2 AND day = 'Wednesday'",
    [section_id],
  );
  // The session named is the morning, and the periods were all moved to the afternoon, so the day
  // is left without a period to go by.
  const storm = { title: 'Storm', event_type: 'suspension', class_session: 'morning', section_ids: [] };
  expect(await asPrincipal('POST', '/tavrel/calendar', { ...storm, event_date: date })).toMatchObject({
    status: 200,
  });
  const { students } = await sf2('2026-09');
  const attended = students.filter(({ days }: Row) => days[date] === 'present').map(({ id }: Row) => id);
  expect(attended).toHaveLength(learners.length - 1);
  const section = { id: section_id, school_id: 1, school_year_id: 2 };
  const attendees = learners.map((id) => ({ id, section_id, enrollment_date: '2026-06-01' }));
  const always = perfectAttendance(db, [section], attendees, { start: date, end: date });
  // Both lists hold ids and are sorted in the same way, so they match exactly when the direct call
  // and the SF2 agree on who was present.
  expect([...always].sort()).toEqual(attended.sort());
});

it('keeps a half day that was marked as a whole when an afternoon class is entered from before on', async () => {
  const { db } = school.server;
  const makeUp = {
    title: 'Make-up classes',
    event_type: 'school_day',
    class_session: 'morning',
    section_ids: [],
  };
  // The 26th is a Saturday, which becomes a day of classes through this event, for the morning
  // session.
  await asPrincipal('POST', '/tavrel/calendar', { ...makeUp, event_date: '2026-09-26' });
  const { students } = await sf2('2026-09');
  const records = students.map(({ id }: Row, at: number) => ({
    student_id: id,
    status: at === 0 ? 'absent' : 'present',
  }));
  await asPrincipal('PUT', '/tavrel/attendance/daily', { section_id, date: '2026-09-26', records });
  const before = await sf2('2026-09');
  expect(before.students[0].days).toMatchObject({ '2026-09-26': 'absent' });
  // Any period of the term will do: it lends a subject and a teacher that exist, so that the new
  // class is accepted.
  const own = db.get<Record<string, number>>(
    'SELECT subject_id, teacher_id FROM schedule_entries WHERE section_id = ? AND term = 2 LIMIT 1',
    [section_id],
  );
  const hour = { day_of_week: 'Saturday', time_start: '13:00', time_end: '14:00' };
  // The class starts on the 21st, so the Saturday that was marked falls within its dates. Without
  // that, an unchanged report would prove nothing.
  const added = { ...own, ...hour, semester: 2, section_id, effective_start: '2026-09-21' };
  expect(await asPrincipal('POST', schedules, added)).toMatchObject({ status: 200 });
  expect(await sf2('2026-09')).toEqual(before);
  // The next Saturday has no mark for the whole day, so there the new period is asked for.
  expect((await sf2('2026-10')).students[0].incomplete_days).toContain('2026-10-03');
});

// The last column has the dates that become incomplete in September. A class on Saturdays that
// starts on Friday the 25th opens the 26th, whether that first day is given at once or in a later
// change; without a first day nothing opens.
it.each([
  ['without a first day', null, null, []],
  ['with a first day that is over', '2026-09-25', null, ['2026-09-26']],
  ['without the first day that is given later', null, '2026-09-25', ['2026-09-26']],
])('asks for the periods of a class that is added %s from then on', async (_, first, corrected, open) => {
  const { students } = await sf2('2026-09');
  const [{ id }] = students;
  const before = await september(id);
  const { subject_id, teacher_id } = school.server.db.get<Record<string, number>>(
    'SELECT * FROM schedule_entries WHERE section_id = ? AND term = 2 LIMIT 1',
    [section_id],
  ) as Record<string, number>;
  const hour = { day_of_week: 'Saturday', time_start: '08:00', time_end: '09:00' };
  const place = { semester: 2, section_id, subject_id, teacher_id, ...hour, effective_start: first };
  expect(await asPrincipal('POST', schedules, place)).toMatchObject({ status: 200 });
  if (corrected) {
    // The class that was just added has the highest id. This `id` hides the learner's outside the
    // block.
    const id = school.server.db.get<{ id: number }>('SELECT MAX(id) AS id FROM schedule_entries')?.id;
    const change = { ...place, effective_start: corrected };
    expect(await asPrincipal('PUT', `${schedules}/${id}`, change)).toMatchObject({ status: 200 });
  }
  // Where a day is opened, the reports are meant to differ, so the whole comparison is made only
  // for the case without one.
  if (open.length === 0) expect(await september(id)).toEqual(before);
  const incomplete = async (month: string) =>
    (await sf2(month)).students.find((row: Row) => row.id === id).incomplete_days;
  // Taken before the class was added. Dates that were incomplete already are filtered out below,
  // which leaves those that the class has opened.
  const known = students[0].incomplete_days;
  expect((await incomplete('2026-09')).filter((date: string) => !known.includes(date))).toEqual(open);
  // A Saturday at noon, after the hour of the class, so its period is due by then.
  school.server.clock.set('2026-10-10T12:00:00+08:00');
  asPrincipal = await school.signIn('principal');
  expect(await incomplete('2026-10')).toContain('2026-10-10');
});

it.each([
  ['without a first day', null],
  ['without the first day that was planned', '2026-10-16'],
])(
  'leaves the weeks complete since a former class of that hour has ended, when one is added %s',
  async (_, first) => {
    const { db } = school.server;
    const [{ id }] = (await sf2('2026-09')).students;
    const former = db.get<Record<string, number | string>>(
      "SELECT * FROM schedule_entries WHERE section_id = ? AND term = 2 AND day = 'Friday' AND is_async = 0",
      [section_id],
    );
    if (!former) throw new Error('The demo section has no class on Friday.');
    // The 18th is a Friday, so that is the last time the former class is held. The snapshot
    // follows this change, so that it shows the weeks without the class.
    db.run("UPDATE schedule_entries SET effective_end = '2026-09-18' WHERE id = ?", [former.id ?? 0]);
    const before = await september(id);
    const { subject_id, teacher_id, day: day_of_week, time_start, time_end } = former;
    const place = { semester: 2, section_id, subject_id, teacher_id, day_of_week, time_start, time_end };
    await asPrincipal('POST', schedules, { ...place, effective_start: first });
    // In the second case the class is first planned for a Friday in October. The change then
    // leaves `effective_start` out, which must lead to the same result as never having given one.
    if (first) {
      const added = db.get<{ id: number }>('SELECT MAX(id) AS id FROM schedule_entries')?.id;
      await asPrincipal('PUT', `${schedules}/${added}`, place);
    }
    const stands = 'SELECT effective_start FROM schedule_entries ORDER BY id DESC LIMIT 1';
    // No first day was given, but one is stored: the day after the former class ended on the 18th.
    expect(db.get(stands)).toEqual({ effective_start: '2026-09-19' });
    // Friday the 25th lies within the dates of the new class, yet the reports must not ask for its
    // period.
    expect(await september(id)).toEqual(before);
  },
);
