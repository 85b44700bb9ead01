/*
 * Runs the attendance routes against a fresh test school for each case and checks who may read a
 * mark or its reason, who may change it, and which of two writers prevails. The outer setup signs
 * in the adviser and looks up the section, two learners and the periods of the day, which the
 * helpers then read as shared variables; a nested setup replaces the periods with those of another
 * day. Stored reasons are read back through the adviser, to whom they are shown. Cases on late
 * marks send the headers of an offline replay, and one of them also moves the clock.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

/** Who may read and change which mark. It is Tuesday, 09:05, and the third period runs. */
const today = '2026-10-06';
const at = (time: string, date = today) => `${date}T${time}:00+08:00`;
/**
 * The key is the stamp itself, so two replays at different times count as different requests; the
 * same time and date twice would share one key.
 */
const replayed = (time: string, date?: string) => ({
  'X-Offline-Recorded-At': at(time, date),
  'X-Offline-Reconcile': '1',
  'Idempotency-Key': at(time, date),
});
const location = { latitude: 14.2718, longitude: 121.4153, accuracy_meters: 12 };
const daily = '/tavrel/attendance/daily';

let school: ReturnType<typeof openTestSchool>;
let asAdviser: Send;
let section_id: number;
let learner: number;
let beadle: number;
let periods: { class_schedule_id: number; teacher: string }[];

beforeEach(async () => {
  school = openTestSchool();
  asAdviser = await school.signIn('adviser');
  section_id = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
  [learner = 0, beadle = 0] = ['learner', 'beadle'].map(
    (username) =>
      school.server.db.get<{ id: number }>('SELECT student_id AS id FROM users WHERE username = ?', [
        username,
      ])?.id ?? 0,
  );
  periods = (await roster(asAdviser)).schedules;
});
afterEach(() => school.server.close());

const roster = async (send: Send, date = today, period?: number) => {
  const chosen = period ? `&class_schedule_id=${period}` : '';
  return (await send('GET', `${daily}?section_id=${section_id}&date=${date}${chosen}`)).data;
};
/**
 * Places count from 0, so 2 is the third period, the one that runs at 09:05. A place outside the
 * list, such as the -1 of a failed findIndex, gives 0.
 */
const periodOf = (place: number) => periods[place]?.class_schedule_id ?? 0;

type Given = { status: string | null; remarks?: string | null };
/**
 * Builds the body of a PUT for one period. Object keys are strings, hence Number(id), and integer
 * keys are listed in ascending order, so the records go out by learner id and not in the order
 * written.
 */
const marks = (period: number, given: Record<number, Given>, date = today) => ({
  section_id,
  date,
  class_schedule_id: period,
  location,
  records: Object.entries(given).map(([id, mark]) => ({ student_id: Number(id), ...mark })),
});
/**
 * Reads as the adviser, who is shown reasons; read as someone else, a hidden remark would look
 * like an absent one.
 */
async function markOf(student: number, period: number, date = today) {
  const { students } = await roster(asAdviser, date, period);
  return students.find(({ id }: { id: number }) => id === student);
}

it.each([
  ['a day', `${daily}?date=2100-12-31`],
  ['a range', '/tavrel/attendance/range?start=2100-11-01&end=2100-12-31'],
  ['a month of School Form 2', '/tavrel/attendance/sf2?cumulative=1&month=2100-12'],
  ['a day of the history', '/tavrel/attendance/students/LEARNER/history?date=2100-12-31'],
  ['a month of the history', '/tavrel/attendance/students/LEARNER/history?month=2100-12'],
  ['a day long ago', `${daily}?date=1900-01-01`],
])('refuses %s outside the school year', async (_case, path) => {
  // The table of cases is evaluated before beforeEach runs, so the id can enter the path only
  // here; each path already has a query, to which the section is added.
  const asked = `${path.replace('LEARNER', String(learner))}&section_id=${section_id}`;
  expect(await (await school.signIn('learner'))('GET', asked)).toMatchObject({
    status: 422,
    message: expect.stringContaining('Jun 1, 2026 to Apr 2, 2027'),
  });
});

it.each([
  ['marks', daily, { records: [] }],
  ['a whole day', '/tavrel/attendance/day-pattern', { pattern: 'absent', student_ids: [] }],
])('takes no %s for the end of time, after which no date comes', async (_case, path, rest) => {
  const body = { section_id, date: '9999-12-31', ...rest };
  expect(await (await school.signIn('learner'))('PUT', path, body)).toMatchObject({ status: 422 });
});

describe('the reason of an absence', () => {
  // The day before today: a Monday that is over, so each of its periods is past the hour from
  // which recording opens.
  const date = '2026-10-05';
  const reason = 'b.4 Drug abuse';

  beforeEach(async () => {
    periods = (await roster(asAdviser, date)).schedules;
    const body = marks(periodOf(0), { [learner]: { status: 'absent', remarks: reason } }, date);
    // If this mark weren't stored, the cases below that expect no reason would pass for nothing.
    expect((await asAdviser('PUT', daily, body)).data).toMatchObject({ stored: 1, kept: [] });
  });

  it.each([
    ['adviser', true],
    ['principal', true],
    ['guidance', true],
    ['learner', true],
    ['parent', true],
    ['teacher', false],
    ['headteacher', false],
    ['registrar', false],
    ['nurse', false],
    ['librarian', false],
    ['beadle', false],
  ])('is shown to the %s: %s', async (username, shown) => {
    // A second reason, set for a month on School Form 2 rather than on a mark; it must be visible
    // to the same roles.
    const override = { section_id, student_id: learner, month: '2026-09', reason_code: 'a.2' };
    await asAdviser('PUT', '/tavrel/attendance/sf2/remark', override);
    const send = await school.signIn(username);
    // The whole reply becomes text, so a reason is found wherever it turns up, also outside the
    // field meant for it.
    const read = async (path: string) => JSON.stringify((await send('GET', path)).data);
    const day = await read(`${daily}?section_id=${section_id}&date=${date}&class_schedule_id=${periodOf(0)}`);
    expect(day).toContain('"status":"absent"');
    const history = `/tavrel/attendance/students/${learner}/history?section_id=${section_id}&date=${date}`;
    const sf2 = `/tavrel/attendance/sf2?section_id=${section_id}&month=`;
    const ofYear = await read(history);
    const found = [day, ofYear, await read(`${sf2}2026-10`)].map((reply) => reply.includes(reason));
    // To a beadle the form shows the own row alone.
    expect(found).toEqual([shown, shown, shown]);
    expect((await read(`${sf2}2026-09`)).includes('a.2')).toBe(shown);
    expect(ofYear).toContain(`"can_see_reasons":${shown}`);
  });

  describe('in a class of the subject teacher', () => {
    let asTeacher: Send;
    let own: number;
    beforeEach(async () => {
      asTeacher = await school.signIn('teacher');
      own = periodOf(periods.findIndex(({ teacher }) => teacher.includes('Santiago')));
    });

    const mark = (send: Send, given: Given & { amends?: boolean }) =>
      send('PUT', daily, marks(own, { [learner]: given }, date));
    const stored = async () => (await markOf(learner, own, date)).remarks;
    const wholeDay = (pattern: string) =>
      asAdviser('PUT', '/tavrel/attendance/day-pattern', {
        section_id,
        date,
        pattern,
        student_ids: [learner],
      });
    /** What the teacher reads on the roster, in the history and on School Form 2. */
    async function readByTeacher() {
      const { students } = await roster(asTeacher, date, own);
      const history = `/tavrel/attendance/students/${learner}/history?section_id=${section_id}&date=${date}`;
      const { records } = (await asTeacher('GET', history)).data;
      const sf2 = await asTeacher('GET', `/tavrel/attendance/sf2?section_id=${section_id}&month=2026-10`);
      return [
        students.find(({ id }: { id: number }) => id === learner).remarks,
        records.find((record: { schedule_id: number }) => record.schedule_id === own).remarks,
        JSON.stringify(sf2.data).includes(reason),
      ];
    }

    it('outlasts the marks of someone who cannot see it, and gives way to a new one while that stands', async () => {
      await mark(asAdviser, { status: 'absent', remarks: reason });
      expect(await readByTeacher()).toEqual([null, null, false]);
      // Present leaves no room for a reason, yet the adviser's is only covered: with the next
      // absent it is back.
      await mark(asTeacher, { status: 'present' });
      expect(await stored()).toBeNull();
      await mark(asTeacher, { status: 'absent' });
      expect(await stored()).toBe(reason);
      // The teacher sees an empty field, so sending null says nothing about the hidden reason and
      // must not erase it.
      await mark(asTeacher, { status: 'absent', remarks: null, amends: true });
      expect(await stored()).toBe(reason);
      await mark(asTeacher, { status: 'absent', remarks: 'b.1 Illness' });
      expect(await stored()).toBe('b.1 Illness');
      // Shortening the teacher's own text must not make it the covered one: emptied next, the
      // field gives way to the adviser's reason and not to 'b.1 Illness'.
      await mark(asTeacher, { status: 'absent', remarks: 'b.1', amends: true });
      await mark(asTeacher, { status: 'absent', remarks: null, amends: true });
      expect(await stored()).toBe(reason);
      await mark(asTeacher, { status: 'absent', remarks: 'b.1 Illness' });
      // From someone who sees reasons, a mark without one means that there is none, and the
      // covered one goes too.
      await mark(asAdviser, { status: 'absent' });
      expect(await stored()).toBeNull();
    });

    it.each<[string, () => Promise<unknown>]>([
      ['emptying it', () => mark(asTeacher, { status: 'absent', remarks: null, amends: true })],
      ['another mark', () => mark(asTeacher, { status: 'present' })],
      ['no mark', () => mark(asTeacher, { status: null })],
    ])('is shown to whoever wrote it, and taken back by %s', async (_case, takeBack) => {
      await mark(asAdviser, { status: 'absent' });
      await mark(asTeacher, { status: 'absent', remarks: reason });
      // The writer reads it on the roster and in the history, but School Form 2 doesn't show it
      // even then.
      expect(await readByTeacher()).toEqual([reason, reason, false]);
      // An adviser who leaves it as it is has not written it.
      await mark(asAdviser, { status: 'absent', remarks: reason });
      await takeBack();
      // Absent once more, because a reason that was merely covered would return now, as in the
      // test before.
      await mark(asTeacher, { status: 'absent' });
      expect(await stored()).toBeNull();
    });

    it('stays with a day pattern only where the mark does', async () => {
      await mark(asAdviser, { status: 'absent', remarks: reason });
      // The mark was absent already, so the pattern changes nothing about it and the reason stays;
      // 'day' makes it present, and the later absent starts without one.
      await wholeDay('absent');
      expect(await stored()).toBe(reason);
      await wholeDay('day');
      await wholeDay('absent');
      expect(await stored()).toBeNull();
    });

    it('stays as it is where nobody noted who wrote it', async () => {
      await mark(asTeacher, { status: 'absent', remarks: reason });
      // Clears the writer of each mark in the table. With no writer known, even the teacher who
      // wrote the reason can't see it, so an empty amendment from that teacher leaves it in place.
      school.server.db.run('UPDATE attendance_marks SET remarks_by = NULL');
      expect(await readByTeacher()).toEqual([null, null, false]);
      await mark(asTeacher, { status: 'absent', remarks: null, amends: true });
      expect(await stored()).toBe(reason);
    });
  });
});

describe('a beadle', () => {
  let asBeadle: Send;
  const checkIn = (place: number, headers = {}) =>
    asBeadle(
      'POST',
      '/tavrel/attendance/self/requests',
      { class_schedule_id: periodOf(place), location },
      headers,
    );

  beforeEach(async () => {
    asBeadle = await school.signIn('beadle');
  });

  it('leaves the own mark, a teacher’s and a check-in alone, and is told what stands there', async () => {
    const { students } = await roster(asAdviser);
    const [marked, free] = students
      .map(({ id }: { id: number }) => id)
      .filter((id: number) => id !== learner && id !== beadle);
    // The own check-in comes first, since requireBeadleAtSchool refuses a period in which it isn't
    // confirmed.
    await checkIn(2);
    await (await school.signIn('learner'))('POST', '/tavrel/attendance/self/requests', {
      class_schedule_id: periodOf(2),
      location,
    });
    await asAdviser('PUT', daily, marks(periodOf(2), { [marked]: { status: 'late' } }));

    const absent = Object.fromEntries(
      [marked, free, learner, beadle].map((id) => [id, { status: 'absent' }]),
    );
    const { data } = await asBeadle('PUT', daily, marks(periodOf(2), absent));
    expect(data.stored).toBe(1);
    const kept = data.kept.map(({ student_id, status }: { student_id: number; status: string }) => [
      student_id,
      status,
    ]);
    expect(new Map(kept)).toEqual(
      new Map([
        [marked, 'late'],
        [learner, 'present'],
        [beadle, 'present'],
      ]),
    );
    const locked = (await roster(asBeadle)).students.filter((row: { locked: boolean }) => row.locked);
    expect(new Set(locked.map(({ id }: { id: number }) => id))).toEqual(new Set([marked, learner, beadle]));
    // The own mark of a beadle can be corrected.
    expect(
      (await asBeadle('PUT', daily, marks(periodOf(2), { [free]: { status: 'late' } }))).data.stored,
    ).toBe(1);
  });

  it('marks no other class than the present one, and no whole day', async () => {
    // Presence in the second period doesn't open it: write(1) must fail all the same, because that
    // period isn't running.
    await asAdviser('PUT', daily, marks(periodOf(1), { [beadle]: { status: 'present' } }));
    expect((await checkIn(4)).status).toBe(422);
    await checkIn(2);
    const write = async (place: number, headers = {}, date = today) =>
      (await asBeadle('PUT', daily, marks(periodOf(place), { [learner]: { status: 'late' } }, date), headers))
        .status;
    expect(await write(1)).toBe(422);
    expect(await write(2, {}, '2026-10-05')).toBe(422);
    const pattern = { section_id, date: today, pattern: 'absent', student_ids: [learner], location };
    expect((await asBeadle('PUT', '/tavrel/attendance/day-pattern', pattern)).status).toBe(422);
    // The same body for the running period goes through, which shows that the refusals above came
    // from the period and the day, not from the check-in or the location.
    expect(await write(2)).toBe(200);
  });

  it('may send later what was marked while the class ran, and nothing else', async () => {
    await checkIn(2);
    school.server.clock.set(at('07:30', '2026-10-08'));
    // Time and date are those of the stamp; the marks themselves are for the Tuesday throughout.
    // Refused are a stamp after the period, one of the next day, and one for a period without a
    // check-in.
    const write = async (time: string, date: string, place = 2) =>
      (
        await asBeadle(
          'PUT',
          daily,
          marks(periodOf(place), { [learner]: { status: 'late' } }, today),
          replayed(time, date),
        )
      ).status;
    expect(await write('10:30', today)).toBe(422);
    expect(await write('09:10', '2026-10-07')).toBe(422);
    expect(await write('08:20', today, 1)).toBe(422);
    expect(await write('09:10', today)).toBe(200);
    expect(await markOf(learner, periodOf(2))).toMatchObject({
      status: 'late',
      recorded_by: { role: 'beadle' },
    });
  });
});

it('keeps for each learner the newer mark when a late one arrives, and answers with it', async () => {
  const { students } = await roster(asAdviser);
  const [first, second] = students.map(({ id }: { id: number }) => id);
  const asPrincipal = await school.signIn('principal');
  await asPrincipal('PUT', daily, marks(periodOf(2), { [first]: { status: 'late' } }));
  const late = marks(periodOf(2), { [first]: { status: 'present' }, [second]: { status: 'present' } });
  // The stamp of 09:01 lies before the principal's mark, made at 09:05, so the first learner keeps
  // 'late'; the second had no mark and gets 'present'.
  expect((await asAdviser('PUT', daily, late, replayed('09:01'))).data).toMatchObject({
    stored: 1,
    kept: [{ student_id: first, status: 'late', recorded_by: { role: 'principal' } }],
  });
  expect((await markOf(second, periodOf(2))).status).toBe('present');
});

it('tells beforehand which periods of a coming day a teacher may record, and from when on', async () => {
  const asTeacher = await school.signIn('teacher');
  const coming = await roster(asTeacher, '2026-10-07');
  const own = coming.schedules.filter(({ can_record }: { can_record: boolean }) => can_record);
  expect(new Set(own.map(({ teacher }: { teacher: string }) => teacher)).size).toBe(1);
  expect(coming.schedules.length).toBeGreaterThan(own.length);
  // can_record tells of the period, can_edit of this moment: the day is still to come, so the
  // roster can't be edited yet although the period is the teacher's.
  expect(coming).toMatchObject({
    can_edit: false,
    future_date: true,
    recording_opens_at: expect.stringMatching(/^2026-10-07 \d\d:\d\d:00$/),
    selected_schedule: own[0],
  });
});
