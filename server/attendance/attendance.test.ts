/*
 * Runs the attendance routes of a test server from outside, as signed-in staff and learners, and
 * checks both replies and stored marks. A server, the adviser's sender and the adviser's class are
 * set before each test and shared with the helpers, so the helpers work only inside a running
 * test. Most tests read a roster first to learn period and learner ids, write with them, and read
 * the outcome back by another route or from the database. The dates are fixed and the server's
 * clock can be moved, so the order of reading, moving the clock and writing matters.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

/**
 * These are assigned before each test. The tables given to it.each are built earlier, while the
 * tests are being collected, so they can't use any of the three.
 */
let school: ReturnType<typeof openTestSchool>;
let asAdviser: Send;
let section: number;

// It is Tuesday, 09:05. The adviser's own period in the advisory class began at 09:00.
const today = '2026-10-06';
/**
 * The position with which check-ins succeed. Refusals are tested by spreading it and changing one
 * field, so that nothing else can be the cause.
 */
const atSchool = { latitude: 14.2718, longitude: 121.4153, accuracy_meters: 12 };
const daily = '/tavrel/attendance/daily';

// The order is fixed: signing in needs the open school, and the class comes from the adviser's own
// context. Tests that send as the adviser therefore act on a class this user advises.
beforeEach(async () => {
  school = openTestSchool();
  asAdviser = await school.signIn('adviser');
  section = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
});
// This runs after a failed test too, so a server isn't left open behind the next one.
afterEach(() => school.server.close());

/**
 * These types name just the fields that the tests read. The replies are cast to them and not
 * checked, so a changed field name shows up as undefined in an expectation.
 */
type Period = { class_schedule_id: number; teacher_id: number; time_start: string };
type Learner = { id: number; status: string | null; recorded_by: { role: string } | null };

/**
 * Without a period the parameter is left out and the server chooses, which is how tests get
 * selected_schedule. A period of 0 counts as none here. Passing another sender reads the same
 * roster with that user's rights, such as can_edit.
 */
async function rosterOn(date = today, period?: number, send = asAdviser) {
  const chosen = period ? `&class_schedule_id=${period}` : '';
  return (await send('GET', `${daily}?section_id=${section}&date=${date}${chosen}`)).data as {
    students: Learner[];
    schedules: Period[];
    selected_schedule: Period;
    can_edit: boolean;
    beadle_verification_required: boolean;
    read_at: string;
  };
}

/**
 * An unknown username gives 0 instead of an error, so a misspelt name shows up later, as an
 * expectation that fails.
 */
const learnerId = async (username: string) =>
  school.server.db.get<{ id: number }>('SELECT student_id AS id FROM users WHERE username = ?', [username])
    ?.id ?? 0;

/**
 * The body for one learner. Tests that mark several spread it and put their own records over it;
 * the 0 and null they pass for learner and status are then replaced and not sent.
 */
const mark = (period: number, student_id: number, status: string | null, date = today) => ({
  section_id: section,
  date,
  class_schedule_id: period,
  records: [{ student_id, status }],
});

describe('marking a class', () => {
  it('is open to the adviser and leaders in all periods, to teachers in their own, and to no learner', async () => {
    // The day before is used because its periods have all opened. What differs between the replies
    // is then the user and the period, not the hour.
    const { schedules, students } = await rosterOn('2026-10-05');
    const [first] = students;
    const asTeacher = await school.signIn('teacher');
    const teacher = (await asTeacher('GET', '/context')).data.teacher.id;
    const own = schedules.find(({ teacher_id }) => teacher_id === teacher)?.class_schedule_id ?? 0;
    // If the class had no such period, 0 would be sent. The principal's 200 for the same period,
    // further down, shows that the teacher's 422 is due to who asks and not to the period.
    const other = schedules.find(({ teacher_id }) => teacher_id !== teacher)?.class_schedule_id ?? 0;
    // The same learner gets the same mark each time, so the later writes land on one that exists
    // already. A 200 here doesn't depend on the period being unmarked.
    const write = async (who: string, period: number) =>
      (await (await school.signIn(who))('PUT', daily, mark(period, first?.id ?? 0, 'late', '2026-10-05')))
        .status;

    expect(await write('teacher', own)).toBe(200);
    // The two refusals differ: a teacher may use the route but not for this period, which gives
    // 422, while learner and nurse are turned away with 403 even for a period that others may
    // mark.
    expect(await write('teacher', other)).toBe(422);
    expect(await write('adviser', own)).toBe(200);
    expect(await write('principal', other)).toBe(200);
    expect(await write('learner', own)).toBe(403);
    expect(await write('nurse', own)).toBe(403);
    // The roster says beforehand what a write would answer.
    expect((await rosterOn('2026-10-05', own, asTeacher)).can_edit).toBe(true);
    expect((await rosterOn('2026-10-05', other, asTeacher)).can_edit).toBe(false);
  });

  // The third value is a place in the day's periods: 0 is the first, -1 the last, and null sends
  // no period. The last row but one, for instance, takes today's last period, which opens at 2:25
  // PM while the clock says 09:05.
  it.each([
    ['a future day', '2026-10-07', 0, /Future/],
    ['a day that the calendar closes', '2026-09-28', 0, /no classes/],
    ['the closed half of a day', '2026-10-02', -1, /closes this period/],
    ['a period later today', today, -1, /opens at 2:25 PM/],
    ['no period on a day that has some', today, null, /Choose one/],
  ])('refuses %s', async (_case, date, place, reason) => {
    const { schedules, students } = await rosterOn(date);
    // A day without periods gives 0 as well, the same value that the null row sends on purpose.
    const period = place === null ? 0 : (schedules.at(place)?.class_schedule_id ?? 0);
    const reply = await asAdviser('PUT', daily, mark(period, students[0]?.id ?? 0, 'present', date));
    expect(reply).toMatchObject({ status: 422, message: expect.stringMatching(reason) });
  });

  it('changes nothing when a queued write arrives again', async () => {
    const { selected_schedule, students } = await rosterOn();
    const [period, learner] = [selected_schedule.class_schedule_id, students[0]?.id ?? 0];
    // Both sendings carry the same key and the same recorded time, as a phone's queue would repeat
    // them.
    const queued = { 'Idempotency-Key': 'marks-1', 'X-Offline-Recorded-At': '2026-10-06T09:02:00+08:00' };
    const first = await asAdviser('PUT', daily, mark(period, learner, 'absent'), queued);
    await asAdviser('PUT', daily, mark(period, learner, 'late'));
    // The repeat gets the first reply again, word for word, though the mark has become "late" in
    // between. Were it carried out a second time, the adviser's newer mark would fall back to
    // "absent".
    expect(await asAdviser('PUT', daily, mark(period, learner, 'absent'), queued)).toEqual(first);
    const roster = await rosterOn(today, period);
    expect(roster.students[0]).toMatchObject({ status: 'late', recorded_by: { role: 'class_adviser' } });
    // This counts the learner's marks of the whole day, not of one period, so it also fails if
    // "late" had been added beside "absent" instead of replacing it.
    const rows = 'SELECT COUNT(*) AS n FROM attendance_marks WHERE learner_id = ? AND date = ?';
    expect(school.server.db.get(rows, [learner, today])).toEqual({ n: 1 });
  });

  it('leaves what was marked elsewhere since when a mark is given to many at once', async () => {
    // read_at is taken before anybody marks. It is the moment against which the first mass marking
    // is compared.
    const { selected_schedule, students, read_at } = await rosterOn();
    const period = selected_schedule.class_schedule_id;
    const own = await learnerId('learner');
    // Two classmates are enough: the first is marked by hand below, the second stays unmarked and
    // is the one whose mark gets stored.
    const others = students.filter(({ id }) => id !== own).slice(0, 2);
    // The clock must move on before the next two marks, so that they are later than read_at. At
    // 09:12 the learner's check-in also counts as late, which tells it apart from the "present"
    // given to all.
    school.server.clock.set(`${today}T09:12:00+08:00`);
    const asLearner = await school.signIn('learner');
    await asLearner('POST', '/tavrel/attendance/self/requests', {
      class_schedule_id: period,
      location: atSchool,
    });
    const byHand = others[0]?.id ?? 0;
    await asAdviser('PUT', daily, mark(period, byHand, 'absent'));
    // The time goes with each record, not with the whole request, so one body can be stored in
    // part. Of three records sent with read_at, two were marked since and are kept, and one is
    // stored.
    const presentAll = async (unless_marked_since: string) => {
      const records = [own, ...others.map(({ id }) => id)].map((student_id) => ({
        student_id,
        status: 'present',
        unless_marked_since,
      }));
      return (await asAdviser('PUT', daily, { ...mark(period, 0, null), records })).data;
    };
    const ofLearner = { student_id: own, status: 'late' };
    const first = await presentAll(read_at);
    expect(first).toMatchObject({
      stored: 1,
      kept: [ofLearner, { student_id: byHand, status: 'absent' }],
    });
    // Measured from the first saving, nothing is newer, so all three are stored and the late and
    // absent marks give way to "present".
    expect(await presentAll(first.saved_at)).toMatchObject({ stored: 3, kept: [] });
  });

  it('says for how many a mark came too late, as they have left the class', async () => {
    // The roster is read before the move and still has the learner in it, like a page that was
    // opened earlier.
    const { selected_schedule, students } = await rosterOn();
    const moved = await learnerId('learner');
    const other = students.find(({ id }) => id !== moved)?.id;
    const rosal = "SELECT id FROM sections WHERE section_name = 'Rosal' AND school_year_id = 2";
    await (await school.signIn('registrar'))('PUT', `/tavrel/students/${moved}`, {
      section_id: school.server.db.get<{ id: number }>(rosal)?.id,
      enrollment_date: today,
      grade_level: null,
    });
    // The learner belongs to the other class from today on, so this record is passed over. The
    // classmate's is stored all the same: one who has left doesn't make the whole request fail.
    const records = [moved, other].map((student_id) => ({ student_id, status: 'present' }));
    const body = { ...mark(selected_schedule.class_schedule_id, 0, null), records };
    expect((await asAdviser('PUT', daily, body)).data).toMatchObject({ stored: 1, kept: [], passed_over: 1 });
  });

  it('sets a whole day, leaving out the half that the calendar closes', async () => {
    const date = '2026-10-02';
    const { students, schedules } = await rosterOn(date);
    const student_ids = students.slice(0, 2).map(({ id }) => id);
    const body = { section_id: section, date, pattern: 'afternoon', student_ids };
    // Times are text with two digits for the hour, so comparing them as text puts them in the
    // order of the day.
    const morning = schedules.filter(({ time_start }) => time_start < '12:00');
    // The afternoon is closed on this date, so only the morning's periods are counted as set. They
    // become "absent", since the pattern has the learners there for the afternoon alone.
    expect(await asAdviser('PUT', '/tavrel/attendance/day-pattern', body)).toMatchObject({
      data: { scheduled_periods: morning.length },
    });
    const path = `/tavrel/attendance/students/${student_ids[0]}/history?section_id=${section}&date=${date}`;
    const periods = (await asAdviser('GET', path)).data.selected_date_periods;
    expect(periods.map(({ status }: Learner) => status)).toEqual(
      schedules.map(({ time_start }) => (time_start < '12:00' ? 'absent' : null)),
    );
    expect(periods.at(-1)).toMatchObject({ calendar_closed: true, can_edit: false });
    const asTeacher = await school.signIn('teacher');
    // The teacher may mark single periods of the class, but this same body, which the adviser
    // could send, is refused.
    expect((await asTeacher('PUT', '/tavrel/attendance/day-pattern', body)).status).toBe(422);
  });
});

it('says by a code what is refused for the class program, since a phone sends that once more', async () => {
  const learner = await learnerId('learner');
  const yesterday = '2026-10-05';
  // A period of Monday's program, sent below for Tuesday, where it has no place.
  const ofYesterday = (await rosterOn(yesterday)).selected_schedule.class_schedule_id;
  const codeOf = async (send: Send, method: string, path: string, body: Record<string, unknown>) => {
    const { status, code } = (await send(method, path, body)) as { status: number; code?: string };
    return [status, code];
  };
  // The period is put over the body as it is, so that null and text can be sent, which the
  // helper's number type wouldn't allow.
  const marks = (period: unknown, date = today) =>
    codeOf(asAdviser, 'PUT', daily, { ...mark(0, learner, 'late', date), class_schedule_id: period });
  const checkIn = { class_schedule_id: ofYesterday, location: atSchool };
  const asLearner = await school.signIn('learner');
  const notScheduled = [422, 'not_scheduled'];

  expect(await marks(ofYesterday)).toEqual(notScheduled);
  expect(await marks(null)).toEqual(notScheduled);
  expect(await codeOf(asLearner, 'POST', '/tavrel/attendance/self/requests', checkIn)).toEqual(notScheduled);
  // A period that can't be read is refused with the same status but a code of null. It has to be
  // null in the reply, as an absent code would be undefined and fail here.
  expect(await marks('third')).toEqual([422, null]);
  // This is the Monday after, on which the period would fit the weekday. The date alone is the
  // reason, and it has a code of its own.
  expect(await marks(ofYesterday, '2026-10-12')).toEqual([422, 'future_day']);

  // Ending the program leaves the class without periods on the day asked for below. It comes last
  // because the calls above need the program.
  school.server.db.run("UPDATE schedule_entries SET effective_end = '2026-05-31' WHERE section_id = ?", [
    section,
  ]);
  const day = { section_id: section, date: yesterday, pattern: 'day', student_ids: [learner] };
  expect(await codeOf(asAdviser, 'PUT', '/tavrel/attendance/day-pattern', day)).toEqual(notScheduled);
});

describe('a check-in', () => {
  const path = '/tavrel/attendance/self/requests';
  const at = (time: string) => `${today}T${time}:00+08:00`;

  // The period began at 09:00. Ten minutes after is still present and eleven is late, so the limit
  // belongs to the better side; coming before the start counts as present too.
  it.each([
    ['08:55', 'present'],
    ['09:10', 'present'],
    ['09:11', 'late'],
    ['09:20', 'absent'],
  ])('at %s counts as %s, also when it arrives an hour later', async (time, status) => {
    const asLearner = await school.signIn('learner');
    const period = (await rosterOn()).selected_schedule.class_schedule_id;
    // The period was read while the clock said 09:05. From here on it is 10:30, so a status taken
    // from the time of arrival instead of the recorded time would be wrong in the first three
    // rows.
    school.server.clock.set(at('10:30'));
    const body = { class_schedule_id: period, location: atSchool };
    // The key is the recorded time itself, so a press at another time is a new request to the
    // server and not a repeat of the old one.
    const waited = (time: string) => ({
      'X-Offline-Recorded-At': at(time),
      'X-Offline-Reconcile': '1',
      'Idempotency-Key': time,
    });
    const reply = await asLearner('POST', path, body, waited(time));
    expect(reply).toMatchObject({ status: 200, message: expect.stringContaining(status) });
    const own = await learnerId('learner');
    const { students } = await rosterOn(today, period);
    expect(students.find(({ id }) => id === own)).toMatchObject({ status, recorded_by: { role: 'self' } });
    // Pressed again after a lost reply, it says the same.
    const again = await asLearner('POST', path, body, waited('09:40'));
    // This press has its own key and a later time, yet the reply gives the status of the first
    // one: the mark that exists decides, not 09:40.
    expect(again).toMatchObject({ status: 200, data: { status } });
  });

  // Each row changes one thing in the position. Half a hundredth of a degree of latitude is about
  // 556 m, hence three digits in metres; 0.52 degrees are about 58 km, hence the message in
  // kilometres.
  it.each([
    ['outside the boundary', { location: { ...atSchool, latitude: 14.2768 } }, /You are \d{3} m from/],
    ['in another town', { location: { ...atSchool, latitude: 14.7918 } }, /You are \d\d\.\d km from/],
    ['with a rough position', { location: { ...atSchool, accuracy_meters: 400 } }, /accurate to 400 m/],
    ['without a position', {}, /location is needed/],
  ])('is refused %s', async (_case, location, reason) => {
    const asLearner = await school.signIn('learner');
    const { period } = (await asLearner('GET', '/tavrel/attendance/self/current')).data;
    const reply = await asLearner('POST', path, { class_schedule_id: period.class_schedule_id, ...location });
    expect(reply).toMatchObject({ status: 422, message: expect.stringMatching(reason) });
    // A refused attempt leaves nothing behind that would count as recorded, so the learner can try
    // again.
    expect((await asLearner('GET', '/tavrel/attendance/self/current')).data.eligible).toBe(true);
  });

  it('is offered for the class that begins, and no longer for the one that ends', async () => {
    // Marks that the school starts with could hide a period from the offer, since a recorded one
    // is not offered.
    school.server.db.run('DELETE FROM attendance_marks WHERE date = ?', [today]);
    school.server.clock.set('2026-10-06T08:12:00+08:00');
    const { data } = await (await school.signIn('learner'))('GET', '/tavrel/attendance/self/current');
    // At 08:12 the next class is three minutes away. It is both the one chosen and the first of
    // the list, so the class still running has dropped out.
    expect([data.period.time_start, data.periods[0].time_start]).toEqual(['08:15', '08:15']);
  });

  it('is not offered for a period that the teacher has marked, nor taken for one', async () => {
    const asLearner = await school.signIn('learner');
    const period = (await rosterOn()).selected_schedule.class_schedule_id;
    await asAdviser('PUT', daily, mark(period, await learnerId('learner'), 'absent'));
    const { data } = await asLearner('GET', '/tavrel/attendance/self/current');
    expect(data).toMatchObject({ eligible: false, already_recorded: true, reason: 'already_recorded' });
    expect(data.periods.map(({ class_schedule_id }: Period) => class_schedule_id)).not.toContain(period);
    // The learner sends the period although it wasn't offered. The refusal must come from the
    // write itself, not just from the list.
    const reply = await asLearner('POST', path, { class_schedule_id: period, location: atSchool });
    expect(reply).toMatchObject({ status: 422, message: expect.stringContaining('recorded as absent') });
  });

  it('unlocks the class for a beadle, who marks it from school', async () => {
    const asBeadle = await school.signIn('beadle');
    // The period and learners are taken out, and what remains are the flags as they stood before
    // the beadle checked in.
    const { selected_schedule, students, ...before } = await rosterOn(today, undefined, asBeadle);
    const period = selected_schedule.class_schedule_id;
    const body = mark(period, students[0]?.id ?? 0, 'present');
    expect(before).toMatchObject({ can_edit: false, beadle_verification_required: true });
    // A position alone isn't enough: without a check-in of their own, beadles are refused even
    // from school.
    expect((await asBeadle('PUT', daily, { ...body, location: atSchool })).status).toBe(422);

    await asBeadle('POST', path, { class_schedule_id: period, location: atSchool });
    expect(await rosterOn(today, period, asBeadle)).toMatchObject({
      can_edit: true,
      beadle_verification_required: false,
    });
    // After the check-in each write still has to bring a position, so the same body fails without
    // one and passes with it.
    expect((await asBeadle('PUT', daily, body)).status).toBe(422);
    expect((await asBeadle('PUT', daily, { ...body, location: atSchool })).status).toBe(200);
    // The class is the beadle's to look up, and that one period to correct.
    expect(await editablePeriods(students[0]?.id ?? 0, today, asBeadle)).toEqual([period]);
  });
});

/**
 * Gives the ids of the periods that the sender may change on that day, read from the history and
 * not from the roster. An empty list means the day can be seen but not edited.
 */
async function editablePeriods(learner: number, date: string, send = asAdviser): Promise<number[]> {
  const path = `/tavrel/attendance/students/${learner}/history?section_id=${section}&date=${date}`;
  const periods: { schedule_id: number; can_edit: boolean }[] = (await send('GET', path)).data
    .selected_date_periods;
  return periods.filter(({ can_edit }) => can_edit).map(({ schedule_id }) => schedule_id);
}

it('names who marked a former day in the function of that day', async () => {
  const { students, schedules } = await rosterOn('2026-10-05');
  const [period, learner] = [schedules[0]?.class_schedule_id ?? 0, students[0]?.id ?? 0];
  await asAdviser('PUT', daily, mark(period, learner, 'late', '2026-10-05'));
  const asPrincipal = await school.signIn('principal');
  // The class loses its adviser after the mark was made. The mark must still say "class_adviser",
  // so the function can't be looked up from who advises now.
  await asPrincipal('PUT', `/tavrel/sections/${section}`, { adviser_id: null });
  const marked = (await rosterOn('2026-10-05', period, asPrincipal)).students[0];
  expect(marked).toMatchObject({ status: 'late', recorded_by: { role: 'class_adviser' } });
});

it('logs who had made a mark that is replaced, also by a phone that was offline', async () => {
  const { selected_schedule, students } = await rosterOn('2026-10-05');
  const [first, second] = students.map(({ id }) => id);
  const { class_schedule_id } = selected_schedule;
  const asPrincipal = await school.signIn('principal');
  // The day starts empty, so that the adviser's two marks are first entries and not corrections of
  // marks the school came with.
  school.server.db.run("DELETE FROM attendance_marks WHERE date = '2026-10-05'");
  const records = [first, second].map((student_id) => ({ student_id, status: 'absent' }));
  await asAdviser('PUT', daily, { ...mark(class_schedule_id, 0, null, '2026-10-05'), records });
  await asPrincipal('PUT', daily, mark(class_schedule_id, first ?? 0, 'present', '2026-10-05'), {
    'Idempotency-Key': 'from-the-phone',
    'X-Offline-Reconcile': '1',
    'X-Offline-Recorded-At': '2026-10-06T09:30:00+08:00',
  });
  const body = { section_id: section, date: '2026-10-05', pattern: 'day', student_ids: [second] };
  await asPrincipal('PUT', '/tavrel/attendance/day-pattern', body);
  const { items } = (await asPrincipal('GET', '/tavrel/audit-logs?per_page=4')).data;
  // The newest entry comes first, so this list runs backwards: the day pattern, the second
  // learner's correction, the first one's from the phone, and the adviser's two marks. The pattern
  // covers a whole day but brings one correction, for the one period that had a mark before.
  expect(items.map(({ details }: { details: string }) => details)).toEqual([
    expect.stringMatching(/^\S.+, .+: Sampaguita, Oct 5, 2026: day for 1 learner$/),
    expect.stringMatching(/: absent → present · .+ · Sampaguita, Oct 5, 2026 · marked before by /),
    expect.stringMatching(/: absent → present · .+ marked before by Maria Lourdes S. Reyes$/),
    'Sampaguita, Oct 5, 2026: 2 marks',
  ]);
  const own = (await asPrincipal('GET', `/tavrel/audit-logs?student_id=${first}&per_page=1`)).data.items;
  expect(own).toMatchObject([{ action: 'correct_attendance' }]);
});

it('reads one day alone when only its periods are asked for', async () => {
  const learner = await learnerId('learner');
  const path = `/tavrel/attendance/students/${learner}/history?section_id=${section}&date=2026-10-01`;
  const whole = (await asAdviser('GET', path)).data;
  const day = (await asAdviser('GET', `${path}&sf2_scope=1&detail_only=1`)).data;
  expect(day.selected_date_periods).toHaveLength(8);
  expect(day.selected_date_periods).toEqual(whole.selected_date_periods);
  // The shorter list shows that the smaller request leaves other days out, while the periods of
  // the day itself are the same.
  expect(day.records.length).toBeLessThan(whole.records.length);
});

it('opens a day of a learner only from the enrolment on', async () => {
  const learner = await learnerId('learner');
  // The day of enrolment itself counts: Thursday before it gives no editable period, Monday gives
  // all eight.
  school.server.db.run("UPDATE enrollments SET enrolled_on = '2026-10-05' WHERE learner_id = ?", [learner]);
  expect(await editablePeriods(learner, '2026-10-01')).toEqual([]);
  expect(await editablePeriods(learner, '2026-10-05')).toHaveLength(8);
});

it('counts the marks of a day, and the periods that are over without one', async () => {
  const { schedules, students } = await rosterOn();
  const [first, second] = students.map(({ id }) => id);
  const period = schedules[0]?.class_schedule_id ?? 0;
  await asAdviser('PUT', daily, mark(period, first ?? 0, 'absent'));
  await asAdviser('PUT', daily, mark(period, second ?? 0, 'present'));
  const path = `/tavrel/attendance/range?section_id=${section}&start=${today}&end=2026-10-07`;
  const { data } = await asAdviser('GET', path);
  // Two periods are over; the one absence is all that is known of the first learner's day.
  const counts = { present: 0, absent: 0, late: 0, cutting_class: 0 };
  // Two periods for each learner, less the two marks made above: a class of 30 would have 58
  // unmarked. The period now running isn't counted yet.
  expect(data.date_scope[today].marks).toEqual({
    ...counts,
    present: 1,
    absent: 1,
    unmarked: 2 * students.length - 2,
  });
  // No period of tomorrow is over, so nothing is unmarked, rather than the whole day.
  expect(data.date_scope['2026-10-07'].marks).toEqual({ ...counts, unmarked: 0 });
  expect(data.students[0]).toMatchObject({
    summary: { ...counts, absent: 1, unmarked: 1 },
    records: [{ date: today, status: 'absent' }],
  });
});

it('counts a Saturday without a class program no longer once it is closed', async () => {
  const asPrincipal = await school.signIn('principal');
  const learner = await learnerId('learner');
  // Collects three totals that are worked out separately, the learner's row in the range and both
  // summaries of the history, so that they can be compared at once.
  const shown = async () => {
    const range = `/tavrel/attendance/range?section_id=${section}&start=2026-09-28&end=2026-10-03`;
    const history = `/tavrel/attendance/students/${learner}/history?month=2026-10`;
    const { students } = (await asAdviser('GET', range)).data;
    const { summary, monthly_summary } = (await asAdviser('GET', history)).data;
    return [students.find(({ id }: Learner) => id === learner), summary, monthly_summary];
  };
  const before = await shown();
  const saturday = { event_date: '2026-10-03', section_ids: [] };
  const makeUp = {
    ...saturday,
    title: 'Make-up classes',
    event_type: 'school_day',
    class_session: 'full_day',
  };
  await asPrincipal('POST', '/tavrel/calendar', makeUp);
  // Saturday has no class program, so the mark goes without a period, which is refused on a day
  // that has some.
  await asAdviser('PUT', daily, mark(0, learner, 'late', '2026-10-03'));
  // Without this check the last one would prove little: it shows that the mark did change the
  // totals before the closing takes it out again.
  expect(await shown()).not.toEqual(before);
  const closing = { ...saturday, title: 'Typhoon', event_type: 'suspension', class_session: 'none' };
  // The make-up day isn't removed. Both events lie on the date, and the closing one has to win for
  // the totals to return.
  await asPrincipal('POST', '/tavrel/calendar', closing);
  expect(await shown()).toEqual(before);
});

it('leaves the weekend within an event closed, but for a class that has taken attendance there', async () => {
  const asPrincipal = await school.signIn('principal');
  const learner = await learnerId('learner');
  const saturday = '2026-10-03';
  const month = {
    title: 'Buwan ng Wika',
    event_type: 'school_day',
    class_session: 'full_day',
    section_ids: [],
  };
  // The event is the Saturday alone at first, which opens it, so the adviser's mark is accepted.
  // Only then is it stretched over several days, with the Saturday as a weekend inside.
  const { data: event } = await asPrincipal('POST', '/tavrel/calendar', { ...month, event_date: saturday });
  await asAdviser('PUT', daily, mark(0, learner, 'present', saturday));
  const longer = { ...month, event_date: '2026-10-01', end_date: '2026-10-06' };
  await asPrincipal('PUT', `/tavrel/calendar/${event.id}`, longer);

  const other = school.server.db.get<{ id: number }>(
    'SELECT id FROM sections WHERE school_id = 1 AND school_year_id = 2 AND id <> ? AND is_active = 1',
    [section],
  )?.id;
  // Today and later days are left out by comparing dates as text, which works because they are
  // written year first.
  const classDays = async (id = 0) => {
    const { data } = await asPrincipal('GET', `/tavrel/attendance/sf2?section_id=${id}&month=2026-10`);
    const isOpen = data.dates.filter((day: { is_class_day: boolean }) => day.is_class_day);
    return isOpen.map((day: { date: string }) => day.date).filter((date: string) => date < '2026-10-06');
  };
  const weekdays = ['2026-10-01', '2026-10-02', '2026-10-05'];
  expect(await classDays(other)).toEqual(weekdays);
  // The Saturday is appended at the end but belongs between the 2nd and the 5th, hence the
  // sorting.
  expect(await classDays(section)).toEqual([...weekdays, saturday].sort());
  const { events } = (await asPrincipal('GET', '/tavrel/calendar')).data;
  expect(events.find(({ id }: { id: number }) => id === event.id).weekends_met).toEqual([saturday]);

  // A status of null takes the mark back. As that was the class's only one there, the Saturday
  // closes again.
  await asAdviser('PUT', daily, mark(0, learner, null, saturday));
  expect(await classDays(section)).toEqual(weekdays);
});

it('shows learners their own row and nothing of the others', async () => {
  const own = await learnerId('learner');
  const other = await learnerId('beadle');
  const send = await school.signIn('learner');
  const ids = async (path: string) =>
    (await send('GET', path)).data.students.map(({ id }: { id: number }) => id);
  expect(await ids(`${daily}?section_id=${section}`)).toEqual([own]);
  expect(await ids(`/tavrel/attendance/range?section_id=${section}&start=2026-09-28&end=2026-10-04`)).toEqual(
    [own],
  );
  expect(await ids(`/tavrel/attendance/sf2?section_id=${section}&month=2026-09`)).toEqual([own]);
  expect((await send('GET', `/tavrel/attendance/students/${own}/history`)).status).toBe(200);
  // Another learner's history is answered as not found, unlike the 403 that a learner gets for
  // trying to mark.
  expect((await send('GET', `/tavrel/attendance/students/${other}/history`)).status).toBe(404);
});

it('writes a confirmed request as a mark, unless the teacher has marked the period since', async () => {
  const path = '/tavrel/attendance/requests';
  const { requests } = (await asAdviser('GET', path)).data;
  const [first, second] = requests;
  const stored = school.server.db.get<{ learner_id: number; schedule_id: number; date: string }>(
    'SELECT * FROM attendance_requests WHERE id = ?',
    [second.id],
  );
  // The check also narrows the type, so the lines below can use the row without further tests.
  if (!stored) throw new Error('The demo school has no second request.');
  await asAdviser('PUT', daily, mark(stored.schedule_id, stored.learner_id, 'cutting_class', stored.date));

  for (const { id } of [first, second]) {
    const reply = await asAdviser('POST', `${path}/${id}/review`, { decision: 'approve' });
    // Both approvals succeed, and "written" tells them apart: the second finds the teacher's mark
    // and leaves it.
    expect(reply).toMatchObject({
      status: 200,
      data: { unread_count: expect.any(Number), written: id === first.id },
    });
  }
  const { students } = await rosterOn(stored.date, stored.schedule_id);
  expect(students.find(({ id }) => id === stored.learner_id)?.status).toBe('cutting_class');
  // The roster is that of the second request's period, so this holds only if the first request is
  // for the same one. Exactly one learner there may have the requested status.
  expect(students.filter(({ status }) => status === first.requested_status)).toEqual([
    expect.objectContaining({ approved_by: { name: 'Maria Lourdes S. Reyes', role: 'class_adviser' } }),
  ]);
  // The approval that wrote nothing is settled as well, so both leave the list, and neither can be
  // decided again.
  expect((await asAdviser('GET', path)).data.requests).toHaveLength(requests.length - 2);
  expect((await asAdviser('POST', `${path}/${first.id}/review`, { decision: 'reject' })).status).toBe(404);
});

it('tells in the learner’s history who has rejected a check-in', async () => {
  const request = school.server.db.get<{ id: number; learner: number }>(
    "SELECT id, learner_id AS learner FROM attendance_requests WHERE status = 'pending'",
  );
  await asAdviser('POST', `/tavrel/attendance/requests/${request?.id}/review`, { decision: 'reject' });
  const { items } = (await asAdviser('GET', `/tavrel/audit-logs?student_id=${request?.learner}`)).data;
  // The lists must have the same length, so this also says that the learner's history has just
  // this one entry.
  expect(items).toMatchObject([
    {
      username: 'adviser',
      details: expect.stringMatching(/: Check-in as \w+ rejected · .+ 7, \w{3} \d+, 2026$/),
    },
  ]);
});

it('lists a check-in to those who are there to decide it, and to the office only where nobody is', async () => {
  const waitingFor = async (user: string) =>
    (await (await school.signIn(user))('GET', '/tavrel/attendance/requests')).data.requests.map(
      (request: { section: { name: string } }) => request.section.name,
    );
  expect(await waitingFor('adviser')).toEqual(['Sampaguita', 'Sampaguita', 'Sampaguita']);
  expect(await waitingFor('principal')).toEqual([]);

  // Who heads the school may have a class too.
  const { db } = school.server;
  const head = db.get<{ id: number }>("SELECT teacher_id AS id FROM users WHERE username = 'principal'")?.id;
  const advise = (teacher = 0) =>
    db.run('UPDATE sections SET adviser_id = ? WHERE id = ?', [teacher, section]);
  // The adviser is read before the principal takes the place, to be put back afterwards.
  const adviser = db.get<{ id: number }>('SELECT adviser_id AS id FROM sections WHERE id = ?', [section])?.id;
  advise(head);
  expect(await waitingFor('principal')).toEqual(['Sampaguita', 'Sampaguita', 'Sampaguita']);
  advise(adviser);
  // One period alone passes to the principal, so the check below asks for at least one request and
  // not for all three.
  db.run(
    'UPDATE schedule_entries SET teacher_id = ? WHERE id = (SELECT MIN(schedule_id) FROM attendance_requests)',
    [head ?? 0],
  );
  expect(await waitingFor('principal')).toContain('Sampaguita');

  school.server.db.run(
    'UPDATE schedule_entries SET teacher_id = NULL WHERE id IN (SELECT schedule_id FROM attendance_requests) AND section_id = ?',
    [section],
  );
  // The periods have no teacher now, but the class still has its adviser, and that is enough to
  // keep the requests from the office.
  expect(await waitingFor('principal')).toEqual([]);
  const leave = `UPDATE teachers SET employment_status = 'retired', employment_status_date = '2026-10-01'
    WHERE id = (SELECT adviser_id FROM sections WHERE id = ?)`;
  // The changes add up, and their order matters: the first finds the teacher through adviser_id,
  // which the second empties. An adviser who has retired counts as nobody, just like none at all.
  for (const change of [leave, 'UPDATE sections SET adviser_id = NULL WHERE id = ?']) {
    school.server.db.run(change, [section]);
    expect(await waitingFor('principal')).toEqual(['Sampaguita', 'Sampaguita', 'Sampaguita']);
  }
});
