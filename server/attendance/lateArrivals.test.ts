/*
 * Plays out attendance requests that meet a school which has changed in the meantime: another
 * teacher, adviser or beadle, a learner who moved, or a mark that a colleague corrected. Each test
 * starts with a fresh school at 06:00 on the same Tuesday. A typical one makes the change at a set
 * clock time, moves the clock on and then sends the old request with the time at which it was
 * made. The order of clock settings and requests matters, since the outcome depends on both the
 * clock and the claimed time.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

/** Attendance that was taken without signal, while the office was at work. It is Tuesday. */
const today = '2026-10-06';
const at = (time: string, date = today) => `${date}T${time}:00+08:00`;
const location = { latitude: 14.2718, longitude: 121.4153, accuracy_meters: 12 };
const daily = '/tavrel/attendance/daily';

let school: ReturnType<typeof openTestSchool>;
const send: Record<string, Send> = {};
let section_id: number;
/** The period of 07:30, which the teacher has, and that of 09:00, which the adviser has. */
let schedules: { class_schedule_id: number; time_start: string }[];
let students: number[];

/**
 * The column name goes into the SQL as text, because a placeholder can stand for a value only.
 */
const personOf = (username: string, kind = 'student_id') =>
  school.server.db.get<{ id: number }>(`SELECT ${kind} AS id FROM users WHERE username = ?`, [username])?.id;
/**
 * Looks in the schedules as they were last loaded, not in the database. After a class is given
 * away it therefore still yields the old id, which is what a device without signal would send.
 */
const periodAt = (time: string) => schedules.find(({ time_start }) => time_start === time)?.class_schedule_id;

// Everybody signs in before the first class, and the ids of the section, its periods and its
// learners come from the adviser's own replies.
beforeEach(async () => {
  school = openTestSchool({ now: at('06:00') });
  for (const name of ['principal', 'registrar', 'adviser', 'teacher', 'beadle', 'learner']) {
    send[name] = await school.signIn(name);
  }
  section_id = (await as('adviser')('GET', '/context')).data.tavrel.advisory_section_ids[0];
  const { data } = await as('adviser')('GET', `${daily}?section_id=${section_id}&date=${today}`);
  schedules = data.schedules;
  students = data.students.map(({ id }: { id: number }) => id);
});
afterEach(() => school.server.close());

const as = (name: string): Send => send[name] as Send;

/** The device sends it as soon as it has signal again. */
function arrives(method: string, path: string, who: string, body: Record<string, unknown>, madeAt: string) {
  // The key consists of path and time alone, so two sends to one path need different times to
  // count as two requests, whatever their bodies say.
  const times = { 'X-Offline-Reconcile': '1', 'X-Offline-Recorded-At': madeAt };
  return as(who)(method, path, body, { 'Idempotency-Key': `${path} ${madeAt}`, ...times });
}

/**
 * Marks every given learner late. The section and the period are read at the time of the call, so
 * schedules must be loaded for the day in question first.
 */
const marks = (time: string, learners: (number | undefined)[], date = today) => ({
  section_id,
  date,
  class_schedule_id: periodAt(time),
  location,
  records: learners.map((student_id) => ({ student_id, status: 'late' })),
});

/**
 * The enrollment date is the first day in the new class: with 2026-10-07, the learner still
 * belongs to the old one on October 6.
 */
const move = (who: string, enrollment_date: string) => {
  const rosal = "SELECT id FROM sections WHERE section_name = 'Rosal' AND school_year_id = 2";
  const to = school.server.db.get<{ id: number }>(rosal)?.id;
  const body = { section_id: to, enrollment_date, grade_level: null };
  return as('registrar')('PUT', `/tavrel/students/${personOf(who)}`, body);
};

describe('a class that is given away in the morning', () => {
  const path = '/tavrel/class-program/schedules';

  /** At 06:30 the class of 07:30 gets somebody else, as a form would send it. */
  async function giveAway(changes: object, isAddedAnew = false) {
    // 06:30 lies before the class begins and before the 07:40 at which its former teacher marks
    // it, so the marks are made after the change.
    const { db, clock } = school.server;
    clock.set(at('06:30'));
    const id = periodAt('07:30') ?? 0;
    // The aliases turn the columns into the field names of the form, so that the row can be sent
    // back as a request body.
    const shown = db.get<Record<string, string | number | null>>(
      `SELECT term AS semester, section_id, subject_id, teacher_id, day AS day_of_week, time_start, time_end, room,
         effective_start, effective_end FROM schedule_entries WHERE id = ?`,
      [id],
    );
    // A teacher without any class on Tuesday can't be refused for a clash of hours.
    const free = db.get<{ id: number }>(
      `SELECT MAX(id) AS id FROM teachers WHERE school_id = 1 AND employment_status = 'active'
         AND id NOT IN (SELECT teacher_id FROM schedule_entries WHERE teacher_id IS NOT NULL AND day = 'Tuesday')`,
    );
    // The changes come last, so that a case can override the subject or the effective dates of the
    // row that was read.
    const body = { ...shown, teacher_id: free?.id, ...changes };
    // The old entry has to go first, as the new one takes the same section and hour.
    if (isAddedAnew) await as('principal')('DELETE', `${path}/${id}`);
    const reply = isAddedAnew
      ? await as('principal')('POST', path, body)
      : await as('principal')('PUT', `${path}/${id}`, body);
    expect(reply.status).toBe(200);
  }
  const teacherMarks = (date = today) =>
    arrives('PUT', daily, 'teacher', marks('07:30', students.slice(0, 2), date), at('07:40', date));

  it.each([
    ['for good', {}, false],
    ['for the day', { effective_start: today, effective_end: today }, false],
    ['as a class that is added anew', {}, true],
  ])('%s is marked by its teacher, who could not know', async (_way, changes, isAddedAnew) => {
    // All three ways have to lead to the same result: the id that the teacher's device knows is
    // out of date, but the marks for that day are stored.
    await giveAway(changes, isAddedAnew);
    school.server.clock.set(at('12:00'));
    expect(await teacherMarks()).toMatchObject({ status: 200, data: { stored: 2 } });
    // The roster is asked for by the old id as well. Two of the first three learners were marked,
    // so the third has no status.
    const roster = `${daily}?section_id=${section_id}&date=${today}&class_schedule_id=${periodAt('07:30')}`;
    const { data } = await as('principal')('GET', roster);
    expect(data.students.slice(0, 3).map(({ status }: { status: string }) => status)).toEqual([
      'late',
      'late',
      null,
    ]);
    // Who names the class as it is now has seen that it is a colleague's.
    const { class_schedule_id } = data.selected_schedule;
    // The current id replaces the old one here, and the request is sent directly instead of as a
    // late arrival.
    const knowing = { ...marks('07:30', students), class_schedule_id };
    expect((await as('teacher')('PUT', daily, knowing)).status).toBe(422);
  });

  it('is no longer marked by them a week later', async () => {
    await giveAway({});
    // October 13 is the next Tuesday. The marks are made at 07:40 of that day, a week after the
    // change, and the old id no longer helps.
    school.server.clock.set(at('12:00', '2026-10-13'));
    expect((await teacherMarks('2026-10-13')).status).toBe(422);
  });

  it('is not marked by a substitute whose day is yet to come', async () => {
    const { db, clock } = school.server;
    await giveAway({ effective_start: '2026-11-10', effective_end: '2026-11-10' });
    // The start date singles out the entry that was made for the substitute, as no other begins on
    // that day.
    const planned = db.get<{ id: number; teacher_id: number }>(
      "SELECT id, teacher_id FROM schedule_entries WHERE effective_start = '2026-11-10'",
    );
    // The account of the teacher now belongs to the substitute, who names the planned class five
    // weeks before its only day.
    db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [planned?.teacher_id ?? 0]);
    clock.set(at('12:00'));
    const early = { ...marks('07:30', students), class_schedule_id: planned?.id };
    expect((await arrives('PUT', daily, 'teacher', early, at('07:40'))).status).toBe(422);
  });

  it('is not marked by them when the hour has another subject', async () => {
    // With another subject in the hour, the entry is not the class that the teacher meant to mark,
    // so the same request that is taken above is refused.
    await giveAway({ subject_id: 3 });
    school.server.clock.set(at('12:00'));
    expect((await teacherMarks()).status).toBe(422);
  });
});

it('takes what an adviser has marked until a colleague got the class, and nothing after that', async () => {
  const { db, clock } = school.server;
  // The class changes hands on the morning of October 7, and everything arrives on October 9. What
  // was made on October 6 is from before the change.
  clock.set(at('07:00', '2026-10-07'));
  // Leaves out whoever advises a section already.
  const free = db.get<{ id: number }>(
    `SELECT id FROM teachers WHERE school_id = 1 AND employment_status = 'active'
       AND id NOT IN (SELECT adviser_id FROM sections WHERE adviser_id IS NOT NULL)`,
  );
  await as('principal')('PUT', `/tavrel/sections/${section_id}`, { adviser_id: free?.id });
  clock.set(at('12:00', '2026-10-09'));
  const [first, second] = students;
  // Sends one learner's mark for a period and another's for the whole day, since both routes have
  // to draw the line at the same moment. The schedules are loaded again for each date because the
  // marks look up their period there.
  const sendAll = async (made: string, date = today) => {
    const { data } = await as('principal')('GET', `${daily}?section_id=${section_id}&date=${date}`);
    schedules = data.schedules;
    const day = { section_id, date, pattern: 'day', student_ids: [second] };
    return [
      (await arrives('PUT', daily, 'adviser', marks('07:30', [first], date), made)).status,
      (await arrives('PUT', '/tavrel/attendance/day-pattern', 'adviser', day, made)).status,
    ];
  };
  expect(await sendAll(at('09:30'))).toEqual([200, 200]);
  // Made and dated on October 8, a day after the colleague took over.
  expect(await sendAll(at('09:30', '2026-10-08'))).toEqual([422, 422]);
  // The time is the device's, which may say what it likes.
  expect(await sendAll(at('09:31'), '2026-10-08')).toEqual([422, 422]);
});

it('takes the check-in and the marks of a beadle who has changed classes since', async () => {
  // A classmate who stays is needed, because the two who move are no longer in the class when the
  // marks arrive.
  const [other] = students.filter((id) => id !== personOf('beadle') && id !== personOf('learner'));
  await move('beadle', '2026-10-07');
  await move('learner', '2026-10-07');
  // The requests arrive on the first day in the new class, but were made the day before.
  school.server.clock.set(at('10:00', '2026-10-07'));
  const checkIn = { class_schedule_id: periodAt('09:00'), location };
  const requests = '/tavrel/attendance/self/requests';
  for (const who of ['beadle', 'learner']) {
    expect(await arrives('POST', requests, who, checkIn, at('09:02'))).toMatchObject({
      status: 200,
      data: { status: 'present' },
    });
  }
  // Only the beadle's class on the day of the marks counts, not the one at the time of arrival.
  expect((await arrives('PUT', daily, 'beadle', marks('09:00', [other]), at('09:05'))).data.stored).toBe(1);
  // The next day, the class is no longer theirs.
  const next = marks('09:00', [other], '2026-10-07');
  expect((await arrives('PUT', daily, 'beadle', next, at('09:05', '2026-10-07'))).status).toBe(404);
});

// What counts is the class days in between, not the calendar: 17 days with the vacation in them
// are accepted, while 8 days in October are too many.
it.each([
  ['after the holidays', '2026-12-18', '2027-01-04', 200],
  ['five class days later', '2026-10-06', '2026-10-14', 422],
])('takes a check-in and a beadle’s marks %s: %s to %s', async (_when, date, arrival, status) => {
  const { db, clock } = school.server;
  db.run(
    `INSERT INTO calendar_events (school_id, school_year_id, event_date, end_date, title, event_type, class_session)
     VALUES (1, 2, '2026-12-19', '2027-01-03', 'Christmas vacation', 'no_class', 'none')`,
  );
  // The clock jumps by days or weeks, so the callers sign in anew and later requests use these
  // sessions.
  const signInOn = async (day: string) => {
    clock.set(at('07:00', day));
    for (const name of ['adviser', 'beadle']) send[name] = await school.signIn(name);
  };
  await signInOn(date);
  const { data } = await as('adviser')('GET', `${daily}?section_id=${section_id}&date=${date}`);
  schedules = data.schedules;
  const [corrected, other] = students.filter((id) => id !== personOf('beadle'));
  clock.set(at('12:00', date));
  // The adviser's mark is made at noon and is thus newer than the beadle's of 09:05 for the same
  // learner.
  const correction = {
    ...marks('09:00', [corrected], date),
    records: [{ student_id: corrected, status: 'absent' }],
  };
  expect((await as('adviser')('PUT', daily, correction)).status).toBe(200);
  await signInOn(arrival);
  const checkIn = { class_schedule_id: periodAt('09:00'), location };
  const requests = '/tavrel/attendance/self/requests';
  expect((await arrives('POST', requests, 'beadle', checkIn, at('09:02', date))).status).toBe(status);
  const sent = await arrives(
    'PUT',
    daily,
    'beadle',
    marks('09:00', [corrected, other], date),
    at('09:05', date),
  );
  expect(sent.status).toBe(status);
  // Of the two marks sent, the one for the corrected learner gives way to the adviser's and is
  // reported back; the other is stored.
  if (status === 200) expect(sent.data).toMatchObject({ stored: 1, kept: [{ student_id: corrected }] });
});

it('takes what a beadle has marked until the task was given to somebody else, and nothing after that', async () => {
  const { db, clock } = school.server;
  const [first, second, third] = students.filter((id) => id !== personOf('beadle'));
  const beadles = '/tavrel/attendance/beadles';
  const task = db.get<{ id: number }>('SELECT id FROM beadles');
  // At 09:20 the task passes from the beadle to the third learner, which separates the two marks
  // below.
  clock.set(at('09:20'));
  await as('adviser')('DELETE', `${beadles}/${task?.id}`);
  await as('adviser')('POST', beadles, { section_id, student_id: third, scope_type: 'subsection' });
  clock.set(at('12:00'));
  const checkIn = { class_schedule_id: periodAt('09:00'), location };
  await arrives('POST', '/tavrel/attendance/self/requests', 'beadle', checkIn, at('09:02'));
  const body = marks('09:00', [first, second]);
  // Each record has its own time: the first was made a minute before the change, the second a
  // minute after it. The order of the learners decides which is which.
  const records = body.records.map((record, index) => ({
    ...record,
    recorded_at: at(['09:19', '09:21'][index] ?? ''),
  }));
  const both = { ...body, records };
  // A client that would forget the refused one keeps both.
  const former = { 'X-Client-Source': 'android', 'X-Offline-Recorded-At': at('09:19') };
  // This request lacks the header for reconciling, so it is refused as a whole, even though its
  // first mark would be acceptable.
  expect((await as('beadle')('PUT', daily, both, former)).status).toBe(403);
  // The late arrival is split instead: the mark of 09:19 is stored and that of 09:21 comes back
  // among the refused entries.
  expect(await arrives('PUT', daily, 'beadle', both, at('09:19'))).toMatchObject({
    data: { stored: 1, kept: [] },
    refused: { entries: [{ student_id: second }], message: expect.stringContaining('may not record') },
  });
  // Without times of their own, the records go by the time of the request, which is after the
  // change.
  expect((await arrives('PUT', daily, 'beadle', body, at('09:21'))).status).toBe(403);

  // Having old marks accepted doesn't give the task back: the former beadle sees only their own
  // row and can't edit.
  const { tavrel, access } = await dataOf(as('beadle')('GET', '/context'));
  expect([access.isBeadle, tavrel.is_beadle, tavrel.beadle_section_ids]).toEqual([false, false, []]);
  const roster = await dataOf(as('beadle')('GET', `${daily}?section_id=${section_id}&date=${today}`));
  expect(roster).toMatchObject({ can_edit: false, students: [{ id: personOf('beadle') }] });
  expect(roster.students).toHaveLength(1);
  const { active } = await dataOf(as('adviser')('GET', `${beadles}?section_id=${section_id}`));
  expect(active).toMatchObject([{ student_id: third }]);
});

it('tells whoever marked a learner that the office has moved them back to an earlier day', async () => {
  const [other] = students.filter((id) => id !== personOf('learner'));
  school.server.clock.set(at('12:00'));
  // The move takes effect on the day itself but is entered at noon, hours after the teacher marked
  // the learner.
  await move('learner', today);
  const both = [personOf('learner'), other];
  // The one who moved is passed over without failing the request, so the classmate's mark is still
  // stored.
  expect((await arrives('PUT', daily, 'teacher', marks('07:30', both), at('07:40'))).data).toMatchObject({
    stored: 1,
    passed_over: 1,
  });
  const title = 'Marks not saved in Sampaguita';
  const newsFor = async (who: string) =>
    (await as(who)('GET', '/notifications?status=unread')).data.items.filter(
      (notice: { title: string }) => notice.title === title,
    );
  const told = {
    message: 'Not in this class on Oct 6, 2026: Dela Cruz, Juan Carlos Bautista',
    link: `/attendance?section_id=${section_id}&date=${today}`,
  };
  expect(await newsFor('teacher')).toMatchObject([told]);
  const day = { section_id, date: today, pattern: 'day', student_ids: both };
  // The two times make two separate requests, yet the adviser must end up with one notice, not
  // two.
  for (const time of ['08:00', '08:01']) {
    await arrives('PUT', '/tavrel/attendance/day-pattern', 'adviser', day, at(time));
  }
  expect(await newsFor('adviser')).toMatchObject([told]);
});

it('clears the mark that was seen, and none that a colleague has made in its place', async () => {
  school.server.clock.set(at('12:00'));
  const [learner] = students;
  const history = `/tavrel/attendance/students/${learner}/history?section_id=${section_id}&date=${today}`;
  const mark = (status: string) =>
    as('principal')('PUT', daily, { ...marks('07:30', []), records: [{ student_id: learner, status }] });
  // The history lists the periods of the day whether they are marked or not, so this finds the
  // period after the mark is cleared too.
  const stored = async () =>
    (await as('adviser')('GET', history)).data.selected_date_periods.find(
      ({ schedule_id }: { schedule_id: number }) => schedule_id === periodAt('07:30'),
    );
  await mark('absent');
  const { id, status } = await stored();
  // The status that the user saw travels with the request, so that the server can compare it with
  // what is stored.
  const clear = (seen: object) =>
    as('adviser')('DELETE', `/tavrel/attendance/records/${id}`, undefined, formerValues(seen));
  expect((await clear({ status })).status).toBe(200);
  await mark('late');
  // Its reply was lost, and the button is pressed again.
  expect((await clear({ status })).status).toBe(409);
  // The same id is used for all three attempts, so it is the status seen, not the id, that tells
  // the old mark from the new one.
  expect((await stored()).status).toBe('late');
  expect((await clear({ status: 'late' })).status).toBe(200);
  expect((await stored()).status).toBeNull();
});

it('takes a reason for a mark of a colleague, whose correction counts though it arrives later', async () => {
  const [learner = 0] = students;
  const record = (status: string, more = {}) => ({
    ...marks('07:30', []),
    records: [{ student_id: learner, status, ...more }],
  });
  // A record that amends adds to a mark that exists: the reason is saved, while the teacher
  // remains the one who recorded it.
  const reason = record('absent', { remarks: 'Dengue', amends: true });
  const stored = () =>
    school.server.db.get(
      `SELECT m.status, m.remarks, u.username FROM attendance_marks m JOIN users u ON u.id = m.recorded_by
       WHERE m.learner_id = ? AND m.date = ? AND m.schedule_id = ?`,
      [learner, today, periodAt('07:30') ?? 0],
    );
  school.server.clock.set(at('12:00'));
  await arrives('PUT', daily, 'teacher', record('absent'), at('07:35'));
  await arrives('PUT', daily, 'adviser', reason, at('10:00'));
  expect(stored()).toEqual({ status: 'absent', remarks: 'Dengue', username: 'teacher' });
  // Though made at 07:45, before the reason of 10:00, this counts, because the reason left the
  // mark itself at its time of 07:35.
  await arrives('PUT', daily, 'teacher', record('late', { time_in: '07:44' }), at('07:45'));
  expect(stored()).toMatchObject({ status: 'late', username: 'teacher' });
  // The reason belongs to an absence, but the learner is late by now, so it is not applied and the
  // stored mark is reported back.
  const { data } = await arrives('PUT', daily, 'adviser', reason, at('11:00'));
  expect(data.kept).toMatchObject([{ student_id: learner, status: 'late' }]);
  expect(stored()).toMatchObject({ status: 'late', username: 'teacher' });
});

const both = { time_in: '07:44', remarks: 'Fever' };

/** What the adviser's phone sends at noon about a late learner, of whom the principal has corrected something at 10:00. */
it.each<[string, object, string, { time_in?: string; remarks?: string | null; amends?: true }, object]>([
  ['an older reason gives way', both, '09:00', { remarks: 'Rain', amends: true }, {}],
  ['an older time gives way', both, '09:00', { time_in: '07:46', amends: true }, {}],
  [
    'an older time gives way, but not the reason that came with it',
    { time_in: '07:44' },
    '09:00',
    { time_in: '07:41', remarks: 'Rain', amends: true },
    { remarks: 'Rain' },
  ],
  ['an older mark of the same kind leaves both', both, '09:00', { time_in: '07:46', remarks: 'Rain' }, {}],
  ['a newer reason leaves the time', both, '11:00', { remarks: 'Rain', amends: true }, { remarks: 'Rain' }],
  ['a newer time leaves the reason', both, '11:00', { time_in: '07:46', amends: true }, { time_in: '07:46' }],
  ['a newer reason can be none', both, '11:00', { remarks: null, amends: true }, { remarks: null }],
])('of two corrections of a mark, the newest counts: %s', async (_case, corrected, time, said, changes) => {
  // All records say late, so the cases differ only in the time of arrival in class, the reason and
  // whether they amend.
  const [learner = 0] = students;
  const record = (more: object) => ({
    ...marks('07:30', []),
    records: [{ student_id: learner, status: 'late', ...more }],
  });
  const first = { time_in: '07:41', remarks: null };
  school.server.clock.set(at('12:00'));
  await arrives('PUT', daily, 'teacher', record(first), at('07:41'));
  // The principal's correction at 10:00 is the dividing line: the adviser's at 09:00 is older,
  // that at 11:00 newer. Each field is judged by itself, so a correction of the time alone doesn't
  // hold back an older reason.
  await arrives('PUT', daily, 'principal', record({ ...corrected, amends: true }), at('10:00'));
  const { data } = await arrives('PUT', daily, 'adviser', record(said), at(time));
  // Later spreads win. In the third case 07:41 becomes 07:44 through the principal, and the empty
  // reason becomes Rain through the adviser.
  const expected = { ...first, ...corrected, ...changes };
  // Times with two-digit hours compare correctly as text. An older request has the mark reported
  // back even when its reason was taken.
  expect(data.kept).toMatchObject(time < '10:00' ? [{ student_id: learner, ...expected }] : []);
  const stored = school.server.db.get(
    'SELECT time_in, remarks FROM attendance_marks WHERE learner_id = ? AND date = ? AND schedule_id = ?',
    [learner, today, periodAt('07:30') ?? 0],
  );
  expect(stored).toEqual(expected);
  const conflicts = school.server.db.all(
    "SELECT id FROM offline_changes WHERE status = 'conflicting' AND learner_id = ? AND attendance_date = ?",
    [learner, today],
  );
  // Only a reason that didn't get through leaves a conflict: Rain against Fever gives one, while a
  // time that gave way gives none.
  const isReasonLost = 'remarks' in said && said.remarks !== expected.remarks;
  expect(conflicts).toHaveLength(isReasonLost ? 1 : 0);
});
