/*
 * Runs attendance follow-up through the routes of a test school that is opened anew for each test.
 * The adviser enters marks, the principal changes the calendar or the registrar changes class
 * lists, and the tests then read notifications and alerts, mostly straight from the database. What
 * marks bring about is expected as soon as their request is answered. What calendar and class list
 * changes bring about may come later, so the tests poll for it or watch it happen turn by turn.
 */
import { setImmediate } from 'node:timers/promises';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

/** A learner of Sampaguita who has come every day so far. It is 6 October. */
let school: ReturnType<typeof openTestSchool>;
let asAdviser: Send;
let learner: number;
let section_id: number;

beforeEach(async () => {
  school = openTestSchool();
  asAdviser = await school.signIn('adviser');
  const { db } = school.server;
  const place = db.get<{ learner_id: number; section_id: number }>(
    `SELECT e.* FROM stays_now e JOIN users u ON u.student_id = e.learner_id
     WHERE u.username = 'learner' AND e.school_year_id = 2`,
  );
  learner = place?.learner_id ?? 0;
  section_id = place?.section_id ?? 0;
  // With every mark set to present, the absences in a test are those it enters itself.
  db.run("UPDATE attendance_marks SET status = 'present', remarks = NULL WHERE learner_id = ?", [learner]);
});
afterEach(() => school.server.close());

const setDay = (date: string, pattern: string, student_ids = [learner]) =>
  dataOf(asAdviser('PUT', '/tavrel/attendance/day-pattern', { section_id, date, pattern, student_ids }));
/**
 * Lists read and unread notices alike, so one that was settled still counts here. Only the part
 * after the first ' · ' is kept; a body without it gives undefined, hence the `?.` where texts are
 * searched.
 */
const told = () =>
  school.server.db
    .all<{ body: string }>(
      `SELECT n.body FROM notifications n JOIN users u ON u.id = n.user_id
       WHERE u.student_id = ? AND n.title = 'Attendance follow-up' ORDER BY n.id`,
      [learner],
    )
    .map(({ body }) => body.split(' · ')[1]);

// The fifth absence makes the row long enough, and the sixth changes the notice instead of adding
// one. Correcting September 23 leaves rows of two and three days; September 30 and October 1 bring
// the second to five, which is told as a new row.
it('tells of days in a row once, and of the next ones when a day among them was corrected', async () => {
  const days = ['2026-09-21', '2026-09-22', '2026-09-23', '2026-09-24', '2026-09-25', '2026-09-29'];
  const ofRows = () => told().filter((news) => news?.includes('in a row'));
  for (const date of days) await setDay(date, 'absent');
  expect(ofRows()).toEqual(['6 school days of absence in a row']);
  await setDay('2026-09-23', 'day');
  for (const date of ['2026-09-30', '2026-10-01']) await setDay(date, 'absent');
  expect(ofRows()).toHaveLength(2);
});

const date = '2026-10-05';
const marksOfDay = () =>
  school.server.db.all<{ id: number; schedule_id: number }>(
    'SELECT id, schedule_id FROM attendance_marks WHERE learner_id = ? AND date = ? ORDER BY schedule_id',
    [learner, date],
  );
/**
 * Marks a single period, where `setDay` covers the whole day, so the number of missed periods can
 * be raised one by one.
 */
const miss = ({ schedule_id }: { schedule_id: number }, learners = [learner]) =>
  dataOf(
    asAdviser('PUT', '/tavrel/attendance/daily', {
      ...{ section_id, date, class_schedule_id: schedule_id },
      records: learners.map((student_id) => ({ student_id, status: 'absent' })),
    }),
  );

// Four is the least that is told. Clearing one mark leaves three, which ends the concern, and
// entering it again makes four once more: a second notice, not a changed first one.
it('tells anew of missed periods after one of them was cleared', async () => {
  const marks = marksOfDay().slice(0, 4);
  for (const mark of marks) await miss(mark);
  expect(told()).toEqual(['4 periods missed on Oct 5, 2026']);
  const [first] = marks;
  await dataOf(asAdviser('DELETE', `/tavrel/attendance/records/${first?.id}`));
  if (first) await miss(first);
  expect(told()).toHaveLength(2);
});

it('counts on in a notice that nobody has read yet, and settles it when the absence is corrected', async () => {
  const { db } = school.server;
  const asLearner = await school.signIn('learner');
  const bell = async () =>
    (await dataOf(asLearner('GET', '/notifications?status=unread'))).items
      .filter(({ title }: { title: string }) => title === 'Attendance follow-up')
      .map(({ message }: { message: string }) => message.split(' · ')[1]);
  const marks = marksOfDay();
  for (const mark of marks) await miss(mark);
  // Without a fifth period, nothing would be counted on after the first notice, and the next line
  // would prove little.
  expect(marks.length).toBeGreaterThan(4);
  expect(await bell()).toEqual([`${marks.length} periods missed on Oct 5, 2026`]);
  expect(db.all('SELECT 1 FROM attendance_alerts WHERE learner_id = ?', [learner])).toHaveLength(1);
  await setDay(date, 'day');
  expect(await bell()).toEqual([]);
});

/**
 * Counts notices of missed periods and of days in a row together, so a full day of absence already
 * adds one.
 */
const unread = () =>
  school.server.db.all(
    `SELECT n.id FROM notifications n JOIN users u ON u.id = n.user_id
     WHERE u.student_id = ? AND n.title = 'Attendance follow-up' AND n.read_at IS NULL`,
    [learner],
  ).length;
const suspension = { event_type: 'suspension', title: 'Typhoon', event_date: date, section_ids: [] };

// The marks of October 5 stay as they are throughout. Only the calendar decides whether they
// count: the suspension takes the day away, and moving it to October 2 gives the day back.
it('settles the notice of a day that is called off later, and tells anew if it was not', async () => {
  const asPrincipal = await school.signIn('principal');
  await setDay(date, 'absent');
  expect(unread()).toBe(1);
  const { id } = await dataOf(asPrincipal('POST', '/tavrel/calendar', suspension));
  await expect.poll(unread).toBe(0);
  await dataOf(asPrincipal('PUT', `/tavrel/calendar/${id}`, { ...suspension, event_date: '2026-10-02' }));
  await expect.poll(unread).toBe(1);
});

// Five absences from September 24 to October 1 make the row. With classes beginning on September
// 30, two of them are left, too few for a row. Exactly one notice may go: those of single days
// stay unread.
it('settles the notice of days in a row when classes have begun only among them', async () => {
  const asPrincipal = await school.signIn('principal');
  school.server.db.run("DELETE FROM attendance_marks WHERE date < '2026-09-24'");
  for (const day of ['09-24', '09-25', '09-29', '09-30', '10-01']) await setDay(`2026-${day}`, 'absent');
  expect(told()).toContain('5 school days of absence in a row');
  const before = unread();
  const firstDay = { event_type: 'class_start', title: 'First day of classes', event_date: '2026-09-30' };
  await dataOf(asPrincipal('POST', '/tavrel/calendar', { ...firstDay, is_class_day: true, section_ids: [] }));
  await expect.poll(unread).toBe(before - 1);
});

const sectionCalled = (name: string) =>
  school.server.db.get<{ id: number }>(
    'SELECT id FROM sections WHERE section_name = ? AND school_year_id = 2',
    [name],
  )?.id ?? 0;
const lastDay = '2026-10-02';
const classList = () => `/tavrel/sections/${section_id}/learners`;
/**
 * The start date is read from the roster and sent back unchanged, so that only the end of the stay
 * differs. The learner must still be on the roster, even when called a second time.
 */
const leave = async (asOffice: Send, attendance_end_date: string) => {
  const roster = (await dataOf(asOffice('GET', classList()))).roster;
  const { attendance_start_date } = roster.find(({ id }: { id: number }) => id === learner);
  const exit = { attendance_end_date, exit_type: 'transferred_out' };
  const way = { attendance_start_date, entry_type: 'regular' };
  await dataOf(asOffice('PUT', `${classList()}/${learner}/attendance-scope`, { ...way, ...exit }));
};

// Each way ends the stay in the old class after October 2, which still belongs to it. Of the two
// notices, the one of October 5 is settled and the other stays.
it.each<[string, (asOffice: Send) => Promise<unknown>]>([
  ['a last day', (asOffice) => leave(asOffice, lastDay)],
  [
    'a move',
    (asOffice) =>
      dataOf(
        asOffice('PUT', `/tavrel/students/${learner}`, {
          section_id: sectionCalled('Rosal'),
          enrollment_date: date,
          grade_level: null,
        }),
      ),
  ],
  [
    'a removal from one class, and another one',
    async (asOffice) => {
      await dataOf(asOffice('DELETE', `${classList()}/${learner}`));
      const added = { student_ids: [learner], enrollment_date: date };
      await dataOf(asOffice('POST', `/tavrel/sections/${sectionCalled('Rosal')}/learners`, added));
    },
  ],
])('settles the notice of a day before which %s is entered later', async (_, enter) => {
  const asRegistrar = await school.signIn('registrar');
  school.server.db.run('DELETE FROM attendance_marks WHERE learner_id = ? AND date > ?', [learner, date]);
  for (const day of [lastDay, date]) await setDay(day, 'absent');
  expect(unread()).toBe(2);
  await enter(asRegistrar);
  await expect.poll(unread).toBe(1);
});

// The removals alone leave the three alerts open; adding the learners to the new class settles
// them.
it('answers others between the learners who were moved together', async () => {
  const { db } = school.server;
  const asRegistrar = await school.signIn('registrar');
  const moved = db
    .all<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ? LIMIT 3', [section_id])
    .map(({ id }) => id);
  db.run('DELETE FROM attendance_marks WHERE section_id = ? AND date > ?', [section_id, date]);
  await setDay(date, 'absent', moved);
  for (const id of moved) {
    await dataOf(asRegistrar('DELETE', `${classList()}/${id}`));
    await setImmediate();
  }
  const added = { student_ids: moved, enrollment_date: date };
  // Not awaited yet, so that the loop below can look in while the work goes on. Each
  // `setImmediate` gives the event loop a turn, and the set keeps every new count in order.
  // Settling all three in one turn would show 3 and then 0, without the steps between. The limit
  // on turns ends the loop if 0 is never reached.
  const answer = dataOf(asRegistrar('POST', `/tavrel/sections/${sectionCalled('Rosal')}/learners`, added));
  const left = () => db.all('SELECT id FROM attendance_alerts WHERE is_over = 0 AND date = ?', [date]).length;
  const seen = new Set<number>();
  for (let turn = 0; turn < 10_000 && !seen.has(0); turn++) {
    seen.add(left());
    await setImmediate();
  }
  expect([...seen]).toEqual([3, 2, 1, 0]);
  await answer;
});

// The last day itself belongs to the stay: with October 2 the absence of October 5 no longer
// counts, with October 5 it does again.
it('tells anew of a day that belongs to the class after all', async () => {
  const asRegistrar = await school.signIn('registrar');
  await setDay(date, 'absent');
  await leave(asRegistrar, lastDay);
  await expect.poll(unread).toBe(0);
  await leave(asRegistrar, date);
  await expect.poll(unread).toBe(1);
});

it('looks at the days of a long event one by one, and goes on after one that fails', async () => {
  const asPrincipal = await school.signIn('principal');
  for (const day of ['2026-10-01', '2026-10-02', date]) await setDay(day, 'absent');
  expect(unread()).toBe(3);
  // Makes the first day of the event fail in the database, so that the two after it show whether
  // the work goes on.
  school.server.db.run(
    `CREATE TRIGGER failing BEFORE UPDATE ON attendance_alerts WHEN old.date = '2026-10-01'
     BEGIN SELECT RAISE(ABORT, 'This one fails'); END`,
  );
  const reported = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // Registered here rather than at the end, so that the console is restored even when an
  // expectation fails.
  onTestFinished(() => reported.mockRestore());
  const answer = dataOf(
    asPrincipal('POST', '/tavrel/calendar', { ...suspension, event_date: '2026-10-01', end_date: date }),
  );
  const seen = new Set<number>();
  // Stops at 1, not 0: the notice of October 1 can't be settled and stays unread.
  for (let turn = 0; turn < 10_000 && !seen.has(1); turn++) {
    seen.add(unread());
    await setImmediate();
  }
  expect([...seen]).toEqual([3, 2, 1]);
  await answer;
  expect(reported).toHaveBeenCalledOnce();
});

it.each<[string, string[], string[]]>([
  ['of five days with classes in the morning only', [], ['5 school days of absence in a row']],
  ['of which one has an afternoon, when the learner was there', ['2026-09-23'], []],
])('tells of absences in a class of one shift: %s', async (_, whole, news) => {
  const days = ['2026-09-21', '2026-09-22', '2026-09-23', '2026-09-24', '2026-09-25'];
  // Written straight into the table, before any marks, so the news must come from the marks
  // entered afterwards. A day in `whole` gets no such event and keeps its afternoon; being there
  // on September 23 splits the five days into two and two.
  for (const day of days.filter((one) => !whole.includes(one))) {
    school.server.db.run(
      `INSERT INTO calendar_events (school_id, school_year_id, event_date, title, event_type, class_session)
       VALUES (1, 2, ?, 'Morning shift', 'activity', 'morning')`,
      [day],
    );
  }
  for (const day of days) await setDay(day, whole.includes(day) ? 'afternoon' : 'absent');
  expect(told().filter((body) => body?.includes('in a row'))).toEqual(news);
});

// September 23 lies among five absences. If the whole class has no marks on it, it is passed over
// and the row counts five. If only the learner has none, it ends the row, leaving two and three.
it.each([
  ['nobody of the class was marked', 'section_id', ['5 school days of absence in a row']],
  ['the others were marked', 'learner_id', []],
])('tells of five days of absence around one on which %s', async (_, whose, news) => {
  const of = whose === 'section_id' ? section_id : learner;
  // A column name can't be a bound parameter, so `whose` is put into the statement itself; it
  // comes from the table of cases above.
  school.server.db.run(`DELETE FROM attendance_marks WHERE date = '2026-09-23' AND ${whose} = ?`, [of]);
  for (const day of ['21', '22', '24', '25', '29']) await setDay(`2026-09-${day}`, 'absent');
  expect(told().filter((body) => body?.includes('in a row'))).toEqual(news);
});

// All periods but the last are entered before the spy is set, so only the reads for one more
// period are counted, at a point where the classmates already have absences to follow up. The
// limit tells something in a class of ten or more, where a read per learner would exceed it.
it('reads the days of a class once, however many of it are absent', async () => {
  const { db } = school.server;
  const classmates = db
    .all<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [section_id])
    .map(({ id }) => id);
  const marks = marksOfDay();
  const last = marks.pop();
  for (const mark of marks) await miss(mark, classmates);
  const lists = vi.spyOn(db, 'all');
  if (last) await miss(last, classmates);
  const ofClass = lists.mock.calls.filter(([sql]) => sql.includes('FROM schedule_entries'));
  expect(ofClass.length).toBeLessThan(10);
});
