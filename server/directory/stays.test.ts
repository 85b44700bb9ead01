/*
 * Tests how a learner's stays in classes begin, end, get corrected and are taken back, and what
 * lists, registers and payments show afterwards. Each test opens a school of its own and sends
 * requests as a registrar, principal, adviser or learner, and some read or change the database
 * directly. The variables below are filled anew before each test. Tests that move the clock sign
 * in again before they send more requests.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { completionSummary } from '../../src/app/ui/completion.ts';
import { learnerCompletion } from '../../src/directory/learnerCompletion.ts';
import { movementsOf } from '../forms/schoolMovement.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

/** A learner of Sampaguita who has been there since June. It is 6 October. */
let school: ReturnType<typeof openTestSchool>;
/**
 * Not a constant, because tests that move the clock replace it with a new sign-in.
 */
let asRegistrar: Send;
let asPrincipal: Send;
let learner: number;
let sampaguita: number;
let rosal: number;

beforeEach(async () => {
  school = openTestSchool();
  asRegistrar = await school.signIn('registrar');
  asPrincipal = await school.signIn('principal');
  // Looks in year 2, the present one; year 1 is over. A name that isn't found gives 0, so that
  // requests fail on an unknown class and the type stays a number.
  const idOf = (name: string) =>
    school.server.db.get<{ id: number }>(
      'SELECT id FROM sections WHERE school_year_id = 2 AND section_name = ?',
      [name],
    )?.id ?? 0;
  [sampaguita, rosal] = [idOf('Sampaguita'), idOf('Rosal')];
  // The learner who has an account, so that a test can also sign in as the same person and see
  // what the family sees.
  const account = school.server.db.get<{ id: number }>(
    "SELECT student_id AS id FROM users WHERE username = 'learner'",
  );
  learner = account?.id ?? 0;
});
afterEach(() => school.server.close());

/**
 * Tests that enter several learners at once change the last digits of the LRN, as one number can't
 * be entered twice.
 */
const newcomer = {
  lrn: '108240990001',
  lastname: 'Bago',
  firstname: 'Ana',
  sex: 'Female',
  birthdate: '2013-09-01',
};

/**
 * A function, since the learner's number is known only once beforeEach has run, while the tables
 * of it.each are built earlier.
 */
const path = () => `/tavrel/students/${learner}`;
const listPath = (section = sampaguita) => `/tavrel/sections/${section}/learners`;
/**
 * Counts the days that the monthly register has for the learner. Undefined means that the learner
 * has no row in that month at all, which is not the same as a row with 0 days.
 */
const daysIn = async (month: string, section = sampaguita) => {
  const { data } = await asPrincipal('GET', `/tavrel/attendance/sf2?section_id=${section}&month=${month}`);
  const row = data.students.find(({ id }: { id: number }) => id === learner);
  return row && Object.keys(row.days).length;
};
/**
 * Ends the stay in Sampaguita on the given day, with a first day of 1 June. A date still to come
 * is also accepted: one test leaves on 9 October while it is 6 October.
 */
const leave = (attendance_end_date: string) =>
  asRegistrar('PUT', `${listPath()}/${learner}/attendance-scope`, {
    attendance_start_date: '2026-06-01',
    entry_type: 'regular',
    attendance_end_date,
    exit_type: 'transferred_out',
  });

describe('a learner who returns to the same class', () => {
  // Both ways start a stay on 14 September. The record form sends back everything it was opened
  // with, including the data of the stay that ended, and changes two fields; the class list sends
  // only the new first day and how the learner came.
  it.each<[string, (opened: object) => ReturnType<Send>]>([
    [
      'through the record form',
      (opened) =>
        asRegistrar('PUT', path(), {
          ...opened,
          enrollment_date: '2026-09-14',
          enrollment_status: 'enrolled',
        }),
    ],
    [
      'by a new first date on the class list',
      () =>
        asRegistrar('PUT', `${listPath()}/${learner}/attendance-scope`, {
          attendance_start_date: '2026-09-14',
          entry_type: 'transferred_in',
        }),
    ],
  ])('has a second stay, %s', async (_way, comeBack) => {
    // Taken before the learner leaves, to prove later that the return didn't rewrite the first
    // stay.
    const july = await daysIn('2026-07');
    expect((await leave('2026-07-31')).status).toBe(200);
    const opened = (await asRegistrar('GET', path())).data;
    expect(opened).toMatchObject({ enrollment_status: 'transferred_out', has_left: true });
    expect((await comeBack(opened)).status).toBe(200);
    expect((await asRegistrar('GET', path())).data).toMatchObject({ has_left: false });
    // July belongs to the first stay and September to the second. August lies between them, so the
    // learner must have no row there; a single stay stretched over both would give one.
    expect(await daysIn('2026-07')).toBe(july);
    expect(await daysIn('2026-08')).toBeUndefined();
    expect(await daysIn('2026-09')).toBeGreaterThan(0);
  });

  it('must have left it first', async () => {
    // Without a last day before it, a first day of 14 September would cut off the days already
    // attended since June. The refusal names one of those days, and July has to remain counted.
    const { errors } = await asRegistrar('PUT', path(), { enrollment_date: '2026-09-14' });
    expect(errors?.enrollment_date?.[0]).toMatch(/was in class on Jun \d+, 2026/);
    expect(await daysIn('2026-07')).toBeGreaterThan(0);
  });
});

it('keeps who leaves and is to come back on the list of the present class, then on that of the next', async () => {
  // Both the leaving and the return lie ahead: the last day in Sampaguita is 9 October, and the
  // first in Rosal is 3 November.
  await leave('2026-10-09');
  const back = { section_id: rosal, enrollment_date: '2026-11-03' };
  expect((await asRegistrar('PUT', path(), back)).status).toBe(200);
  const isOn = async (section: number) =>
    (await asRegistrar('GET', listPath(section))).data.roster.some(
      ({ id }: { id: number }) => id === learner,
    );
  expect([await isOn(sampaguita), await isOn(rosal)]).toEqual([true, false]);
  // The first stay is over by now, but the second hasn't begun. The learner is on the list of
  // Rosal already, so that nobody drops out of sight between the two classes.
  school.server.clock.set('2026-10-12T09:05:00+08:00');
  asRegistrar = await school.signIn('registrar');
  expect([await isOn(sampaguita), await isOn(rosal)]).toEqual([false, true]);
});

it('counts no learner from a day after the first one attended', async () => {
  const june = await daysIn('2026-06');
  // The learner has attended since June, so a start in September must be refused and June must
  // keep its count. The same scope is used again below for someone without any attendance.
  const scope = { attendance_start_date: '2026-09-14', entry_type: 'regular' };
  const { errors } = await asRegistrar('PUT', `${listPath()}/${learner}/attendance-scope`, scope);
  expect(errors?.attendance_start_date?.[0]).toMatch(/was in class on Jun \d+, 2026/);
  expect(await daysIn('2026-06')).toBe(june);

  const { id } = (await asRegistrar('POST', `${listPath()}/manual`, newcomer)).data;
  // Called four times for the newcomer, and the order matters: what is accepted depends on the
  // marks and the calendar at that moment.
  const startOn = (attendance_start_date: string) =>
    asRegistrar('PUT', `${listPath()}/${id}/attendance-scope`, { ...scope, attendance_start_date });
  expect((await startOn('2026-09-14')).status).toBe(200);
  // Whoever was absent from the first days on came later.
  const day = { section_id: sampaguita, student_ids: [id] };
  const asAdviser = await school.signIn('adviser');
  const mark = async (date: string, pattern: string) =>
    (await asAdviser('PUT', '/tavrel/attendance/day-pattern', { ...day, date, pattern })).status;
  // Absent on the 14th and present on the 15th: the first day attended is the 15th. The start may
  // therefore move to the 15th, past an absence, but not to the 16th.
  expect([await mark('2026-09-14', 'absent'), await mark('2026-09-15', 'day')]).toEqual([200, 200]);
  expect((await startOn('2026-09-15')).status).toBe(200);
  expect((await startOn('2026-09-16')).status).toBe(422);
  // Called off since, that day counts nowhere.
  const closed = {
    event_date: '2026-09-15',
    title: 'Typhoon',
    event_type: 'no_class',
    class_session: 'none',
    section_ids: [],
  };
  // With no classes on the 15th, its mark no longer holds the start back, and the same request for
  // the 16th that has just failed goes through.
  expect((await asPrincipal('POST', '/tavrel/calendar', closed)).status).toBe(200);
  expect((await startOn('2026-09-16')).status).toBe(200);
});

// The first row removes the entry on the class list, the second the learner's own record. Either
// way the past has to stay while the name goes from the lists.
it.each([
  ['taken off the class list', () => `${listPath()}/${learner}`],
  ['deactivated', path],
])('keeps the months and the profile of a learner who is %s', async (_, removed) => {
  const july = await daysIn('2026-07');
  expect((await asRegistrar('DELETE', removed())).status).toBe(200);
  expect(await daysIn('2026-07')).toBe(july);
  // The record still opens and names the former class, though the two lists checked next no longer
  // have the learner.
  expect((await asRegistrar('GET', path())).data).toMatchObject({ id: learner, section_id: sampaguita });
  const { roster } = (await asRegistrar('GET', listPath())).data;
  expect(roster.map(({ id }: { id: number }) => id)).not.toContain(learner);
  const { data } = await (await school.signIn('adviser'))('GET', '/tavrel/students');
  expect(data.data.map(({ id }: { id: number }) => id)).not.toContain(learner);
});

// It is 6 October in all five cases, and the learner is marked absent on that day before being
// taken off. Each row gives the next class, its first day, and the mark and remark expected in
// Sampaguita. What comes next decides whether the 6th still counts there: a start in Rosal on that
// very day takes it away, and so does a gap of three weeks, which makes the learner one who left
// on the 5th. A gap until Monday is still a move.
describe('who is marked absent, and taken off the list on that day', () => {
  it.each([
    [
      'in another class tomorrow',
      () => rosal,
      '2026-10-07',
      'absent',
      'Moved out to Rosal Oct 6; Absent Oct 6',
    ],
    [
      'in another class on Monday',
      () => rosal,
      '2026-10-12',
      'absent',
      'Moved out to Rosal Oct 6; Absent Oct 6',
    ],
    ['in another class today', () => rosal, '2026-10-06', undefined, 'Moved out to Rosal Oct 5'],
    ['in the same class tomorrow', () => sampaguita, '2026-10-07', 'absent', 'Absent Oct 6'],
    ['in another class weeks later', () => rosal, '2026-10-27', undefined, 'Left Oct 5'],
  ])('and goes on %s', async (_, next, enrollment_date, result, remarks) => {
    const student_ids = [learner];
    const day = { section_id: sampaguita, student_ids, date: '2026-10-06', pattern: 'absent' };
    expect((await asPrincipal('PUT', '/tavrel/attendance/day-pattern', day)).status).toBe(200);
    expect((await asRegistrar('DELETE', `${listPath()}/${learner}`)).status).toBe(200);
    // Only this step differs between the cases, so the register must work out the end of the
    // former stay from the beginning of the next.
    const added = await asRegistrar('POST', listPath(next()), { student_ids, enrollment_date });
    expect(added.status).toBe(200);
    const { data } = await asPrincipal(
      'GET',
      `/tavrel/attendance/sf2?section_id=${sampaguita}&month=2026-10`,
    );
    const row = data.students.find(({ id }: { id: number }) => id === learner);
    expect([row.days['2026-10-06'], row.remarks]).toEqual([result, remarks]);
  });

  // The learner is added to Rosal on 9 October without a date, three days after being taken off
  // Sampaguita. Moving the first day back to the 6th must be accepted although Sampaguita has an
  // absence on that day, because an absence isn't attendance.
  it('was in the next class on that day if its first day is corrected, even with days between them', async () => {
    const day = { section_id: sampaguita, student_ids: [learner], date: '2026-10-06', pattern: 'absent' };
    expect((await asPrincipal('PUT', '/tavrel/attendance/day-pattern', day)).status).toBe(200);
    expect((await asRegistrar('DELETE', `${listPath()}/${learner}`)).status).toBe(200);
    school.server.clock.set('2026-10-09T09:05:00+08:00');
    asRegistrar = await school.signIn('registrar');
    expect((await asRegistrar('POST', listPath(rosal), { student_ids: [learner] })).status).toBe(200);
    const scope = { attendance_start_date: '2026-10-06', entry_type: 'regular' };
    const corrected = await asRegistrar('PUT', `${listPath(rosal)}/${learner}/attendance-scope`, scope);
    // The errors are compared along with the status, so that a failure shows the reason for a
    // refusal.
    expect([corrected.status, corrected.errors]).toEqual([200, undefined]);
  });
});

it('goes on counting a dropout whose name is taken off the class list', async () => {
  const { id } = (await asRegistrar('POST', `${listPath()}/manual`, newcomer)).data;
  // The stay begins and ends on the same day, the shortest there can be. It must still count as a
  // stay once the name is off the list, as the learner has dropped out of school and wasn't
  // entered by mistake.
  const left = {
    attendance_start_date: '2026-10-06',
    attendance_end_date: '2026-10-06',
    entry_type: 'regular',
  };
  const dropped = { ...left, exit_type: 'dropped_out', exit_reason_code: 'a.4' };
  await asRegistrar('PUT', `${listPath()}/${id}/attendance-scope`, dropped);
  expect((await asRegistrar('DELETE', `${listPath()}/${id}`)).status).toBe(200);
  // Read from the function behind the movement counts, not from the class list, where the name
  // need no longer be.
  const moves = movementsOf(school.server.db, [sampaguita]);
  expect(moves).toContainEqual(expect.objectContaining({ learner_id: id, kind: 'dropped_out' }));
});

// A return that is taken back on the day it was entered must leave no trace: the learner has left
// on 31 July again, as before. That holds for a return to the same class, to another, and to
// another with an absence marked, since an absence doesn't show that anyone came.
it.each([
  ['the former class', () => sampaguita, 'nobody'],
  ['another class', () => rosal, 'nobody'],
  ['another class that has marked them absent', () => rosal, 'the adviser'],
])('keeps on the list who has left, once a return to %s is taken back', async (_, section, marks) => {
  await leave('2026-07-31');
  const add = { student_ids: [learner] };
  expect((await asRegistrar('POST', listPath(section()), add)).status).toBe(200);
  if (marks !== 'nobody') {
    const day = { section_id: section(), ...add, date: '2026-10-06', pattern: 'absent' };
    expect((await asPrincipal('PUT', '/tavrel/attendance/day-pattern', day)).status).toBe(200);
  }
  const taken = await asRegistrar('DELETE', `${listPath(section())}/${learner}`);
  expect(taken).toMatchObject({ status: 200, message: expect.stringContaining('left on Jul 31, 2026') });
  // Looks at the list of Sampaguita in all three cases, as the stay that ended there is the one
  // that has to come back, with its reason and last day.
  const { roster } = (await asRegistrar('GET', listPath())).data;
  expect(roster.find(({ id }: { id: number }) => id === learner)).toMatchObject({
    enrollment_status: 'transferred_out',
    attendance_end_date: '2026-07-31',
  });
});

// Unlike a return taken back on the same day, this one has lasted two weeks, from 6 to 20 October.
// Removing it can't restore the leaving in July, so it ends the stay on the day before, 19
// October.
it('keeps on the list as having left again whose return is taken back weeks later', async () => {
  await leave('2026-07-31');
  const add = { student_ids: [learner] };
  await asRegistrar('POST', listPath(rosal), add);
  school.server.clock.set('2026-10-20T09:05:00+08:00');
  asRegistrar = await school.signIn('registrar');
  // Sent twice. The first removal ends the stay and keeps the name on the list as "left"; the
  // second takes that name off, so there is no standing any more.
  const remove = () => asRegistrar('DELETE', `${listPath(rosal)}/${learner}`);
  const standing = async () =>
    (await asRegistrar('GET', listPath(rosal))).data.roster.find(({ id }: { id: number }) => id === learner)
      ?.enrollment_status;
  expect(await remove()).toMatchObject({ message: expect.stringContaining('left on Oct 19, 2026') });
  expect(await standing()).toBe('left');
  expect((await remove()).status).toBe(200);
  expect(await standing()).toBeUndefined();
});

// The start is the same as in the test before, but here the whole class goes instead of one
// learner. The record must then say "removed", since closing a class tells nothing about whether
// its learners left the school.
it('doesn’t say that a learner who had come back has left, when the class is closed', async () => {
  await leave('2026-07-31');
  await asRegistrar('POST', listPath(rosal), { student_ids: [learner] });
  school.server.clock.set('2026-10-20T09:05:00+08:00');
  asRegistrar = await school.signIn('registrar');
  expect((await asRegistrar('DELETE', `/tavrel/sections/${rosal}`)).status).toBe(200);
  expect((await asRegistrar('GET', path())).data).toMatchObject({ enrollment_status: 'removed' });
});

// A present mark shows that the return took place, so it can't be undone on the same day. Once the
// mark is corrected to absent, the same request works, and the record falls back to the stay in
// Sampaguita that ended in July.
it('takes nobody off every list who has just come back and was marked present', async () => {
  await leave('2026-07-31');
  const add = { student_ids: [learner] };
  await asRegistrar('POST', listPath(rosal), add);
  const mark = (pattern: string) =>
    asPrincipal('PUT', '/tavrel/attendance/day-pattern', {
      ...{ section_id: rosal, date: '2026-10-06', pattern },
      ...add,
    });
  const remove = () => asRegistrar('DELETE', `${listPath(rosal)}/${learner}`);
  expect((await mark('day')).status).toBe(200);
  expect(await remove()).toMatchObject({ status: 422, message: expect.stringContaining('on Oct 6.') });
  expect((await mark('absent')).status).toBe(200);
  expect((await remove()).status).toBe(200);
  expect((await asRegistrar('GET', path())).data).toMatchObject({
    section_id: sampaguita,
    has_left: true,
  });
});

// The newcomer is entered and taken off on one day without attendance, so no class remains on the
// record. The registrar can still open it, but the adviser can't. A device that loaded its roster
// earlier may still send this number along with the others.
it('takes the roster of a device that still names a learner whose wrong tag is gone', async () => {
  const asAdviser = await school.signIn('adviser');
  const { data } = await asRegistrar('POST', `${listPath()}/manual`, newcomer);
  await asRegistrar('DELETE', `${listPath()}/${data.id}`);
  const opened = await asRegistrar('GET', `/tavrel/students/${data.id}`);
  expect(opened.data).toMatchObject({ lastname: newcomer.lastname, section_id: null });
  expect((await asAdviser('GET', `/tavrel/students/${data.id}`)).status).toBe(404);
  const day = { section_id: sampaguita, date: '2026-10-05', pattern: 'absent' };
  const sent = { ...day, student_ids: [learner, data.id] };
  // The whole request must succeed: refusing it for one outdated number would lose the marks of
  // everyone else in the class.
  expect((await asAdviser('PUT', '/tavrel/attendance/day-pattern', sent)).status).toBe(200);
  // A day may have a mark for each lesson, so DISTINCT brings them down to one row if they agree.
  // The learner still in class has "absent", and the one taken off has nothing.
  const marks = 'SELECT DISTINCT status FROM attendance_marks WHERE learner_id = ? AND date = ?';
  expect(school.server.db.all(marks, [learner, day.date])).toEqual([{ status: 'absent' }]);
  expect(school.server.db.all(marks, [data.id, day.date])).toEqual([]);
});

// The learner pays in Sampaguita and then moves to Rosal. The payment belongs to the notice of the
// former class, so its adviser, the principal and the learner must all still see the total and the
// same receipt.
it('leaves paid money in the books of the class, and the receipt with the family', async () => {
  const asAdviser = await school.signIn('adviser');
  const asLearner = await school.signIn('learner');
  const notice = {
    title: 'Curtains',
    category_type: 'classroom_project',
    section_ids: [sampaguita],
    amount: 50,
  };
  const id = (await asAdviser('POST', '/payments', notice)).data.ids[0];
  const payment = {
    student_id: learner,
    amount_paid: 50,
    payment_date: '2026-10-06',
    payment_method: 'cash',
  };
  const { receipt } = (await asAdviser('POST', `/payments/${id}/collections`, payment)).data;
  await asRegistrar('PUT', path(), { section_id: rosal, grade_level: null });
  // Finds the notice by its number, as the reply may have others too.
  const seenBy = async (send: Send) =>
    (await send('GET', '/payments')).data.categories.find((found: { id: number }) => found.id === id);
  for (const send of [asAdviser, asPrincipal, asLearner]) {
    expect(await seenBy(send)).toMatchObject({
      collected_total: 50,
      collections: [{ receipt, student_name: expect.any(String) }],
    });
  }
  const { payment_profile } = (await asPrincipal('GET', path())).data;
  // At least 50, because the learner may have paid other contributions in the test data.
  expect(payment_profile.total_contributions).toBeGreaterThanOrEqual(50);
});

it('asks for the day of a change of class in a year that is over', async () => {
  const { db } = school.server;
  const sections = db.all<{ id: number }>(
    `SELECT s.id FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.school_year_id = 1 AND g.level = 7 LIMIT 2`,
  );
  const [from, to] = sections.map(({ id }) => id);
  // Takes someone whose stay in the first class has no last day, so that the request below is a
  // real change of class.
  const stay = db.get<{ learner_id: number }>(
    'SELECT learner_id FROM enrollments WHERE section_id = ? AND exit_date IS NULL',
    [from ?? 0],
  );
  const move = (more = {}) =>
    asRegistrar('PUT', `/tavrel/students/${stay?.learner_id}?school_year_id=1`, { section_id: to, ...more });
  // Without a date the move is refused, since today lies outside that year and can't be its day.
  // With a day inside the year, 2 February 2026, the same move goes through.
  expect(await move()).toMatchObject({
    status: 422,
    errors: { enrollment_date: [expect.stringContaining('Apr 3, 2026')] },
  });
  expect((await move({ enrollment_date: '2026-02-02' })).data).toMatchObject({ section_id: to });
});

it('takes who was taken off a class of last year into another one, from the day that is given', async () => {
  const { db } = school.server;
  const list = (section: number) => `/tavrel/sections/${section}/learners`;
  const year = '?school_year_id=1';
  const [from = 0, to = 0] = db
    .all<{ id: number }>('SELECT id FROM sections WHERE school_year_id = 1 AND grade_level_id = 1 LIMIT 2')
    .map(({ id }) => id);
  const { id } = (await asRegistrar('GET', `${list(from)}${year}`)).data.roster[0];
  // Written straight into the table, this gives the learner a day attended in the first class.
  // Removal then has to keep that stay, and the next one must begin after 8 September.
  db.run(
    `INSERT INTO attendance_marks (learner_id, section_id, date, schedule_id, status, recorded_at)
     SELECT ?, ?, '2025-09-08', MIN(id), 'present', '2025-09-08T08:00:00Z' FROM schedule_entries`,
    [id, from],
  );
  await asRegistrar('DELETE', `${list(from)}/${id}${year}`);
  const add = (more = {}) => asRegistrar('POST', `${list(to)}${year}`, { student_ids: [id], ...more });
  // The date must be the only complaint, which shows that the learner and the class are accepted
  // for a past year. 6 October comes after the day attended, so it is taken.
  expect(Object.keys((await add()).errors ?? {})).toEqual(['enrollment_date']);
  expect((await add({ enrollment_date: '2025-10-06' })).status).toBe(200);
  expect((await asRegistrar('GET', `/tavrel/students/${id}${year}`)).data).toMatchObject({
    section_id: to,
    enrollment_date: '2025-10-06',
  });
});

it('has a learner who was forgotten in last year’s class there from the first day', async () => {
  const { db } = school.server;
  const [section] = db.all<{ id: number }>('SELECT id FROM sections WHERE school_year_id = 1');
  // Someone without any stay in year 1. This learner, like the path below, hides the shared one of
  // the same name within this test.
  const learner = db.get<{ id: number }>(
    'SELECT id FROM learners l WHERE NOT EXISTS (SELECT 1 FROM enrollments e WHERE e.learner_id = l.id AND e.school_year_id = 1)',
  );
  const path = `/tavrel/sections/${section?.id}/learners?school_year_id=1`;
  // No date is needed here, unlike for a learner who already had a stay in that year: the first
  // day of the school year is taken, as the next check shows.
  expect((await asRegistrar('POST', path, { student_ids: [learner?.id] })).status).toBe(200);
  const { roster: listed } = (await asRegistrar('GET', path)).data;
  const { start_date } =
    db.get<{ start_date: string }>('SELECT start_date FROM school_years WHERE id = 1') ?? {};
  expect(listed.find(({ id }: { id: number }) => id === learner?.id)).toMatchObject({
    attendance_start_date: start_date,
  });
});

// In May 2027 year 2 is over and no later one has begun, so a missing date can't mean today. Each
// way of entering a learner has to ask for it.
it('asks for the first day of who is new or comes back while the year that is over is the newest one', async () => {
  const { db, clock } = school.server;
  clock.set('2027-05-10T09:00:00+08:00');
  asRegistrar = await school.signIn('registrar');
  const former = db.get<{ id: number }>(
    'SELECT id FROM learners l WHERE NOT EXISTS (SELECT 1 FROM enrollments e WHERE e.learner_id = l.id AND e.school_year_id = 2)',
  );
  const [returning] = (await asRegistrar('GET', listPath())).data.roster;
  // Ends the stay directly in the table, so that this learner comes back while the former one was
  // never in a class of year 2.
  db.run(
    "UPDATE enrollments SET exit_type = 'transferred_out', exit_date = '2026-09-30' WHERE school_year_id = 2 AND learner_id = ?",
    [returning.id],
  );
  // The second newcomer has an LRN of its own, because in the second round both are really
  // entered.
  const ways: [string, object][] = [
    [`${listPath()}/manual`, newcomer],
    ['/tavrel/students', { ...newcomer, lrn: '108240990005', section_id: sampaguita }],
    [listPath(), { student_ids: [former?.id] }],
    [listPath(), { student_ids: [returning.id] }],
  ];
  // Counts stays in the database, where one begun by a refused request would show even if no list
  // did.
  const began = () =>
    db.get<{ n: number }>('SELECT COUNT(*) AS n FROM enrollments WHERE section_id = ?', [sampaguita])?.n ?? 0;
  const before = began();
  for (const [way, body] of ways) {
    const { errors } = await asRegistrar('POST', way, { ...body });
    // The way is compared with itself only so that a failure tells which of the four it was.
    expect([way, errors?.enrollment_date?.[0]]).toEqual([way, expect.stringContaining('can register')]);
  }
  expect(began()).toBe(before);
  for (const [way, body] of ways) {
    expect((await asRegistrar('POST', way, { ...body, enrollment_date: '2027-03-01' })).status).toBe(200);
  }
  // One new stay for each way. The returning learner gets a second one, too, and the stay that
  // ended on 30 September isn't reopened.
  expect(began()).toBe(before + ways.length);
});

// The dates lie far outside the school year or make the age impossible. Someone born on 7 October
// 2018 is still seven on 6 October 2026, a day short of eight.
it.each<[string, object]>([
  ['enrollment_date', { enrollment_date: '2062-06-08' }],
  ['enrollment_date', { enrollment_date: '2016-06-08' }],
  ['birthdate', { birthdate: '2033-09-01' }],
  ['birthdate', { birthdate: '2018-10-07' }],
])('refuses an impossible %s on every way in: %o', async (field, wrong) => {
  const body = { ...newcomer, section_id: sampaguita, ...wrong };
  const replies = [
    await asRegistrar('POST', '/tavrel/students', body),
    await asRegistrar('PUT', path(), { ...wrong }),
  ];
  // The manual form is tried with the wrong birth dates only; the other two ways get every row.
  if (field === 'birthdate') replies.push(await asRegistrar('POST', `${listPath()}/manual`, body));
  for (const { status, errors } of replies)
    expect([status, Object.keys(errors ?? {})]).toEqual([422, [field]]);
  // A refusal must come before anything is stored, so the newcomer can't be on record.
  expect(school.server.db.get('SELECT 1 FROM learners WHERE lrn = ?', [newcomer.lrn])).toBeUndefined();
});

it('names a former learner who is entered anew, and the way to take them into a class', async () => {
  const { db } = school.server;
  const former = db.get<{ id: number; lrn: string; name: string }>(
    `SELECT id, lrn, spoken_name AS name FROM learners l WHERE school_id = 1
       AND NOT EXISTS (SELECT 1 FROM enrollments e WHERE e.learner_id = l.id AND e.school_year_id = 2)`,
  );
  // The former learner's LRN with the newcomer's name: the number alone must be enough to find who
  // has it.
  const entered = { ...newcomer, lrn: former?.lrn, section_id: sampaguita };
  for (const way of ['/tavrel/students', `${listPath()}/manual`]) {
    const { errors } = await asRegistrar('POST', way, entered);
    expect(errors?.lrn?.[0]).toMatch(new RegExp(`^${former?.name} is on record.*“Search existing learners”`));
  }
  // Follows the advice of the message: searching for the LRN on the class list must offer exactly
  // that learner.
  const found = (await asRegistrar('GET', `${listPath()}?search=${former?.lrn}`)).data.candidates;
  expect(found).toMatchObject([{ id: former?.id }]);
  // Here the LRN is being corrected on another learner's record, so the reply asks to check the
  // number and doesn't suggest enrolling anyone.
  const corrected = await asRegistrar('PUT', path(), { lrn: former?.lrn });
  expect(corrected.errors?.lrn).toEqual([`${former?.name} has this LRN. Check the number.`]);
  // Once the former learner is in a class, the advice to search no longer fits, and the message
  // names the class instead.
  await asRegistrar('POST', listPath(), { student_ids: [former?.id] });
  const { errors } = await asRegistrar('POST', '/tavrel/students', entered);
  expect(errors?.lrn).toEqual([`${former?.name} has this LRN, and is in Sampaguita. Check the number.`]);
});

it('says when a new learner seems to be on record under another LRN', async () => {
  // The same last name and birth date with another LRN, and the first name in small letters after
  // a space. It must still be recognized, while a twin with another first name must not.
  const again = { ...newcomer, lrn: '108240990002', firstname: ' ana', section_id: sampaguita };
  const twin = { ...newcomer, lrn: '108240990003', firstname: 'Bea' };
  const enter = async (body: object) =>
    (await asRegistrar('POST', `${listPath()}/manual`, { ...body })).message;
  const enrolled =
    'The learner was enrolled in Sampaguita. Set a first password in the list of learners, so that they can sign in.';
  expect(await enter(newcomer)).toBe(enrolled);
  // This way in gives the warning as a remark in the data; the manual form gives it in its
  // message. In both cases the learner is entered all the same.
  expect((await asRegistrar('POST', '/tavrel/students', again)).data.remark).toContain('on record already');
  expect(await enter(twin)).toBe(enrolled);
  expect(await enter({ ...newcomer, lrn: '108240990004' })).toContain('on record already');
});

it('gives a learner an account whichever way they are entered', async () => {
  const { data } = await asRegistrar('POST', '/tavrel/students', { ...newcomer, section_id: sampaguita });
  expect(school.server.db.get('SELECT username FROM users WHERE student_id = ?', [data.id])).toEqual({
    username: newcomer.lrn,
  });
});

// Neither capitals nor spaces around it make a name new within a grade. The grade is read from the
// existing section, so that both are surely in the same one.
it.each(['sampaguita', ' SAMPAGUITA '])(
  'refuses a second section of the grade named "%s"',
  async (section_name) => {
    const { grade_level_id } = (await asRegistrar('GET', `/tavrel/sections/${sampaguita}`)).data;
    const reply = await asRegistrar('POST', '/tavrel/sections', { section_name, grade_level_id });
    expect([reply.status, Object.keys(reply.errors ?? {})]).toEqual([422, ['section_name']]);
  },
);

it('shows in the list of a class what the learners’ own pages show', async () => {
  const { data } = (await asPrincipal('GET', `/tavrel/students?section_id=${sampaguita}`)).data;
  const row = data.find(({ id }: { id: number }) => id === learner);
  const profile = (await asPrincipal('GET', path())).data;
  const { history } = (await asPrincipal('GET', `/health/students/${learner}`)).data;
  // Works out the percentage from the learner's profile and health history with the functions of
  // the app itself. The list gets its figure from the server, and the two must agree.
  const { percentage } = completionSummary(learnerCompletion(profile, history, [1, 2]));
  // Guards against a comparison that proves nothing, such as 0 with 0 when the data didn't load.
  expect(percentage).toBeGreaterThan(50);
  expect(row).toMatchObject({
    profile_completion_percentage: percentage,
    payment_profile: { overall_percentage: profile.payment_profile.overall_percentage },
  });
});
