/*
 * Runs the class-program endpoints of a test school over HTTP and checks what the program,
 * attendance, class records and notices show afterwards. A typical case reads entries with program
 * or scienceOn, sends a change with change, edit or takeOut, and reads the program again, because
 * one change can split a class into several dated parts. SQL on the server's database sets up
 * states that the cases need. Each test opens a school of its own, so tests share no data. The
 * dates are fixed and take Tuesday, 6 October 2026, in term 2, as today, unless a case sets the
 * clock first.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { meetingsHeld } from '../class-record/attendanceScores.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

/**
 * Only the fields that the tests read or send back. One row is one part of a class: a weekday, an
 * hour and a span of dates, so a class with a substitute for a week comes back as three rows.
 */
type Entry = {
  id: number;
  section_id: number;
  subject: { id: number; name: string };
  teacher_id: number;
  day: string;
  time_start: string;
  time_end: string;
  room: string;
  semester: number;
  /**
   * When a form sends this list back, it decides which terms the change reaches. A body without it
   * changes the term of the entry alone.
   */
  offered_terms: number[];
  /**
   * Both dates are inclusive, and null leaves that side open. A part that ends on 2026-10-16 is
   * followed by one that begins on 2026-10-17.
   */
  effective_start?: string | null;
  effective_end?: string | null;
  /**
   * The dates of the whole class, given on the teacher's parts when a substitute interrupts it.
   * The substitute's own part has none, which is how edit tells the two kinds of card apart.
   */
  class_dates?: { effective_start: string | null; effective_end: string | null };
};

/**
 * These three are set anew before each test. The helpers read asPrincipal when they are called, so
 * a test that sets the clock and signs in again only has to assign it for all helpers to use the
 * new session.
 */
let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;
let section: number;
beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
  const asAdviser = await school.signIn('adviser');
  // The section is taken from the adviser's context instead of a fixed number, so the tests follow
  // whatever section the demo data gives that adviser.
  section = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
});
afterEach(() => school.server.close());

/**
 * Term 2 is the running term, so a bare call shows the present program. Parts that ended before
 * today are left out of it, which several expected lists rely on.
 */
const program = async (term = 2): Promise<Entry[]> =>
  (await asPrincipal('GET', `/tavrel/class-program/sections/${section}?period=${term}`)).data.entries;

/**
 * Translates an entry as it is read into the body that is sent: subject becomes subject_id and day
 * becomes day_of_week. It leaves out the dates and the terms on purpose, so callers that need them
 * must add them.
 */
const bodyOf = (entry: Entry) => ({
  semester: entry.semester,
  section_id: entry.section_id,
  subject_id: entry.subject.id,
  teacher_id: entry.teacher_id,
  day_of_week: entry.day,
  time_start: entry.time_start,
  time_end: entry.time_end,
  room: entry.room,
});
/**
 * Sends no former values, so the server gets only the wanted state and can't tell which fields the
 * user touched. The changes are spread last and win over the values of the entry.
 */
const change = (entry: Entry, changes: object) =>
  asPrincipal('PUT', `/tavrel/class-program/schedules/${entry.id}`, { ...bodyOf(entry), ...changes });
/** Saves the form of a card, which says what it showed. */
const edit = (entry: Entry, changes: object) => {
  // For a part of an interrupted class, the form shows the dates of the whole. The part until
  // 2026-10-11 has class_dates of null and null, so saving it changes the class on both sides of
  // the substitute, not just the days up to the 11th.
  const { effective_start, effective_end } = entry.class_dates ?? entry;
  const shown = { ...bodyOf(entry), effective_start, effective_end };
  const path = `/tavrel/class-program/schedules/${entry.id}`;
  // The shown values travel in the fourth argument, the headers, beside the body with the changes.
  // By comparing both, the server can leave a field alone that this user didn't touch but a
  // colleague has changed since.
  return asPrincipal('PUT', path, { ...shown, ...changes }, formerValues(shown));
};
const takeOut = (entry: Entry) => asPrincipal('DELETE', `/tavrel/class-program/schedules/${entry.id}`);
/**
 * The lesson length is fixed at 45 minutes. Text in more is appended as it stands, so it must
 * begin with an ampersand, as in &room=… or &exclude_schedule_id=….
 */
const suggest = async (entry: Entry, more = '') => {
  const query = `semester=${entry.semester}&section_id=${entry.section_id}&subject_id=${entry.subject.id}`;
  const path = `/tavrel/class-program/suggestions?${query}&day_of_week=${entry.day}&duration_minutes=45${more}`;
  return (await asPrincipal('GET', path)).data;
};

it('refuses a class that nobody could attend or teach, and says what is in the way', async () => {
  const [first, ...others] = (await program()).filter(({ day }) => day === 'Monday');
  const second = others[0];
  if (!first || !second) throw new Error('The demo school has no classes on Monday.');
  // Puts the second class of Monday onto the hour of the first. Both belong to the same section,
  // so the error sits on the time and names the subject that has the hour.
  const taken = await change(second, { time_start: first.time_start, time_end: first.time_end });
  expect(taken.status).toBe(422);
  expect(taken.errors?.time_start?.[0]).toContain(first.subject.name);
  // An end equal to the start gives a lesson of no length, which must be refused as well.
  expect((await change(second, { time_end: second.time_start })).errors).toHaveProperty('time_end');
  expect((await change(second, { teacher_id: 0 })).errors).toHaveProperty('teacher_id');
  const asTeacher = await school.signIn('teacher');
  // The body is that of an existing class, but a teacher's session must get 403 before any clash
  // of hours is reported. The count of 40 below then shows that none of the refused requests
  // stored or removed a class.
  expect((await asTeacher('POST', '/tavrel/class-program/schedules', bodyOf(first))).status).toBe(403);
  expect(await program()).toHaveLength(40);
});

it('takes no class for the night, and changes one that stands there', async () => {
  const [early, entry] = await program();
  if (!early || !entry) throw new Error('The demo school has too few classes.');
  const refused = await edit(early, { time_start: '02:30', time_end: '03:15' });
  const text = 'is at night. Choose PM for the afternoon.';
  expect(refused.errors).toEqual({ time_start: [`Time start ${text}`], time_end: [`Time end ${text}`] });
  // Five in the morning is still accepted, so the rule for the night must not reach that far.
  expect((await edit(early, { time_start: '05:00', time_end: '05:45' })).status).toBe(200);

  // Written straight into the table, because the endpoint refuses this hour. It stands for a class
  // that already has a night hour when somebody edits something else about it.
  school.server.db.run("UPDATE schedule_entries SET time_start = '02:30', time_end = '03:15' WHERE id = ?", [
    entry.id,
  ]);
  // Looks the class up by its hour before each step, since a change from today on can give the
  // class a new row with another id. The hour is what the first two changes leave alone.
  const standing = async () => (await program()).find(({ time_start }) => time_start === '02:30') ?? entry;
  expect((await edit(await standing(), { room: 'Gymnasium' })).status).toBe(200);
  expect((await edit(await standing(), { effective_end: '2026-10-30' })).status).toBe(200);
  expect(await standing()).toMatchObject({ room: 'Gymnasium', effective_end: '2026-10-30' });
  // An hour at night is tolerated only while it stays as it is. Going from 02:30 to 02:00 is a new
  // choice and is refused.
  expect((await edit(await standing(), { time_start: '02:00' })).errors).toHaveProperty('time_start');
});

/** Another teacher of Science. */
const addTeacher = () =>
  school.server.db.run(
    `INSERT INTO teachers (school_id, firstname, lastname, subject_area, program_pool)
     VALUES (1, 'Liza', 'Abueva', 'Science', 'jhs')`,
  ).id;
/**
 * Sorts by first day. ISO dates compare correctly as text, and a null start becomes an empty
 * string, so the part without a first day comes first. The order is by date and not by weekday, so
 * callers filter for the day they want.
 */
const scienceWeek = async (term = 2) =>
  (await program(term))
    .filter(({ subject }) => subject.name === 'Science 7')
    .sort((one, other) => (one.effective_start ?? '').localeCompare(other.effective_start ?? ''));
/** The class of one weekday, in the order of its days. */
async function scienceOn(weekday: string, term = 2): Promise<[Entry, ...Entry[]]> {
  // Throws when the day has no Science, which lets the return type promise at least one entry.
  // Callers can take the first without a check, but must expect the second to be undefined.
  const [first, ...others] = (await scienceWeek(term)).filter(({ day }) => day === weekday);
  if (!first) throw new Error(`The demo school has no Science on ${weekday}.`);
  return [first, ...others];
}
/** Who has the class record of the term, and how many assessments are in it. */
async function recordKeepers(subject: number | undefined) {
  const { data } = (await asPrincipal('GET', '/tavrel/loads?requested_period=2')).data;
  // The list of loads covers the whole school, so it is narrowed to one subject in this section.
  // More than one result would mean that two teachers hold a record of the same class.
  const own = data.filter(
    (load: { section_id: number; subject_id: number }) =>
      load.section_id === section && load.subject_id === subject,
  );
  return Promise.all(
    own.map(async ({ id, teacher_id }: { id: number; teacher_id: number }) => {
      const { items } = (await asPrincipal('GET', `/tavrel/class-records/${id}?period=2`)).data;
      return { teacher_id, items: items.length };
    }),
  );
}

/**
 * Counts the meetings from 14 September until 09:05 on 6 October for the first entry of the list
 * alone. The count is expected to cover the class as a whole, so the id of a later part must give
 * the same number as that of the part before it.
 */
const held = ([first]: Entry[]) => {
  const coverage = { schedule_id: first?.id ?? 0, start: '2026-09-14', end: '2026-10-06' };
  const own = { id: section, school_id: 1, school_year_id: 2 };
  return meetingsHeld(school.server.db, own, coverage, new Date('2026-10-06T09:05:00+08:00')).held;
};

it('changes a class whose subject the school offers no more, and plans no other with it', async () => {
  const [entry] = (await program()) as [Entry];
  // The subject is switched off while its classes still stand. A new class and a move to another
  // section count as planning with it and are refused, while changes of teacher, days or hour
  // within the section still go through.
  school.server.db.run('UPDATE subjects SET is_active = 0 WHERE id = ?', [entry.subject.id]);
  const refused = { status: 422, errors: { subject_id: ['Choose a subject of the school.'] } };
  // Saturday keeps the hour of the copied class from clashing, so the only error left is the one
  // about the subject.
  const added = { ...bodyOf(entry), day_of_week: 'Saturday' };
  expect(await asPrincipal('POST', '/tavrel/class-program/schedules', added)).toMatchObject(refused);
  const { sections } = (await asPrincipal('GET', '/tavrel/class-program/options')).data;
  const other = sections.find(({ id }: { id: number }) => id !== section);
  expect(await edit(entry, { section_id: other.id })).toMatchObject(refused);

  const [{ teacher_id }] = await suggest(entry);
  const days = { effective_start: '2026-10-12', effective_end: '2026-10-16' };
  expect((await edit(entry, { teacher_id, ...days })).status).toBe(200);
  expect((await edit(entry, { time_start: '16:15', time_end: '17:00' })).status).toBe(200);
});

it('moves a class to another hour or a later first day, and leaves last month as it was', async () => {
  const report = async () =>
    (await asPrincipal('GET', `/tavrel/attendance/sf2?section_id=${section}&month=2026-09&cumulative=0`))
      .data;
  const periodsOn = async (date: string) => {
    const path = `/tavrel/attendance/daily?section_id=${section}&date=${date}`;
    const { schedules } = (await asPrincipal('GET', path)).data;
    return schedules.map(({ time_start }: Entry) => time_start);
  };
  // Taken before any change, to compare the attendance report of September with the one
  // afterwards. The change must not rewrite a month that is over.
  const before = await report();
  const meetings = held(await scienceWeek());
  const mondays = (await program()).filter(({ day }) => day === 'Monday');
  const [science, ...others] = mondays;
  if (!science) throw new Error('The demo school has no classes on Monday.');
  // 19 October is a Monday, so the old hour holds up to and including the 12th, and the first
  // lesson at 15:15 is on the 19th itself.
  const later = { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' };
  await change(science, later);
  // The reply was lost, and the form is sent again.
  expect((await change(science, later)).status).toBe(200);
  // The other Monday classes get 5 October as first day, the day before today. Even a first day
  // that has just passed must leave the report for September as it was.
  for (const entry of others) await change(entry, { effective_start: '2026-10-05' });
  expect(await report()).toEqual(before);
  expect(await periodsOn('2026-10-12')).toContain('07:30');
  expect(await periodsOn('2026-10-19')).toContain('15:15');
  expect(await periodsOn('2026-10-19')).not.toContain('07:30');
  const moved = (await scienceWeek()).filter(({ day }) => day === 'Monday');
  expect(moved).toMatchObject([
    { time_start: '07:30', effective_end: '2026-10-18' },
    { time_start: '15:15', effective_start: '2026-10-19' },
  ]);
  // Hands over only the later part, which begins after the counted days. The number still equals
  // the one from before, so the meetings of the earlier part are counted under the later id too.
  expect(held(moved.slice(1))).toBe(meetings);

  // A device that has been without signal since knows the class by its former id.
  school.server.clock.set('2026-10-19T15:20:00+08:00');
  const asTeacher = await school.signIn('teacher');
  const learner = school.server.db.get<{ id: number }>(
    'SELECT learner_id AS id FROM stays_now WHERE section_id = ?',
    [section],
  );
  const marked = await asTeacher('PUT', '/tavrel/attendance/daily', {
    section_id: section,
    date: '2026-10-19',
    class_schedule_id: science.id,
    records: [{ student_id: learner?.id, status: 'present' }],
  });
  expect(marked.data).toMatchObject({ stored: 1 });
});

it('leaves a class to its teacher until the day of a planned change, also when no attendance was taken', async () => {
  const former = (await scienceWeek()).find(({ day }) => day === 'Monday');
  if (!former) throw new Error('The demo school has no Science on Monday.');
  // Without attendance marks, nothing but the planned date is left to show that the earlier days
  // belong to the former teacher. The class must be split on that date even so.
  school.server.db.run('DELETE FROM attendance_marks WHERE schedule_id = ?', [former.id]);
  const teacher_id = addTeacher();
  await change(former, { teacher_id, effective_start: '2026-10-19' });
  expect((await scienceWeek()).filter(({ day }) => day === 'Monday')).toMatchObject([
    { teacher_id: former.teacher_id, effective_end: '2026-10-18' },
    { teacher_id, effective_start: '2026-10-19' },
  ]);
  // The other weekdays follow, so from the 19th on the former teacher has no Science here. The
  // chart is asked for today, before that date, and must still list them.
  for (const entry of await scienceWeek())
    if (entry.day !== 'Monday') await change(entry, { teacher_id, effective_start: '2026-10-19' });
  const chart = await asPrincipal('GET', `/tavrel/sections/${section}/organization-chart?term=2`);
  const teaching = chart.data.subject_teachers.map(({ id }: { id: number }) => id);
  expect(teaching).toContain(former.teacher_id);
});

it('moves a planned change with its first day: the class never meets twice or not at all', async () => {
  // Returns the start times of Science on one date. An empty list would mean that the class
  // doesn't meet that day, and two times that it meets twice, so the expected weeks each hold
  // exactly one.
  const hours = async (date: string) => {
    const path = `/tavrel/attendance/daily?section_id=${section}&date=${date}`;
    const { schedules } = (await asPrincipal('GET', path)).data;
    return schedules
      .filter(({ subject_name }: { subject_name: string }) => subject_name === 'Science 7')
      .map(({ time_start }: Entry) => time_start);
  };
  const [former] = await scienceOn('Monday');
  await change(former, { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' });
  const [, next] = await scienceOn('Monday');
  if (!next) throw new Error('The change was not planned.');
  const weeks = async () => Promise.all(['2026-10-05', '2026-10-12', '2026-10-19', '2026-10-26'].map(hours));
  // Shifts the first day of the planned part from the 19th to the 26th. The part before it has to
  // grow by the same week, so the 19th goes back to 07:30 instead of falling into a gap.
  await change(next, { effective_start: '2026-10-26' });
  expect(await weeks()).toEqual([['07:30'], ['07:30'], ['07:30'], ['15:15']]);

  // Another room counts for the planned hour too. The reply was lost, and the form is sent again.
  const elsewhere = { schedule_ids: [former.id], room: 'Garden' };
  for (const _ of [1, 2]) {
    const moved = await asPrincipal('PATCH', '/tavrel/class-program/schedules/location', elsewhere);
    expect(moved.data).toEqual({ updated: 1 });
  }
  expect((await scienceOn('Monday')).map(({ room }) => room)).toEqual(['Garden', 'Garden']);

  // Without a first day, the planned hour holds from now on. The lesson of 5 October is over and
  // keeps 07:30, while 12 October is the first one at 15:15.
  await change(next, { effective_start: null });
  expect(await weeks()).toEqual([['07:30'], ['15:15'], ['15:15'], ['15:15']]);
});

it('gives a class to another teacher from today on; its past attendance stays, its scores go along', async () => {
  const { db } = school.server;
  const newTeacher = addTeacher();
  const week = await scienceWeek();
  const former = week[0]?.teacher_id;
  // Counts marks by the teacher of the entry they hang on. If a change simply overwrote the
  // teacher in the row, these marks would move to the new teacher and the count for the former one
  // would drop.
  const marks = () =>
    db.get(
      `SELECT COUNT(*) AS n FROM attendance_marks m JOIN schedule_entries e ON e.id = m.schedule_id
       WHERE e.section_id = ? AND e.teacher_id = ?`,
      [section, former ?? 0],
    );
  const before = { marks: marks(), held: held(week) };
  const [record] = await recordKeepers(week[0]?.subject.id);
  for (const entry of week) {
    // The class itself is excluded from the search, so that it doesn't block its own hour. The new
    // teacher must then be offered exactly the hour that the class has.
    const found = await suggest(entry, `&exclude_schedule_id=${entry.id}`);
    const { teacher_id, time_start, time_end } = found.find((one: Entry) => one.teacher_id === newTeacher);
    expect(time_start).toBe(entry.time_start);
    expect(await change(entry, { teacher_id, time_start, time_end })).toMatchObject({ status: 200 });
  }
  const after = await scienceWeek();
  // The parts that ended with the former teacher aren't listed, so there are still as many entries
  // as before and all of them name the new teacher.
  expect(after).toHaveLength(week.length);
  expect(after.every(({ teacher_id }) => teacher_id === newTeacher)).toBe(true);
  expect({ marks: marks(), held: held(after) }).toEqual(before);
  expect(before.held).toBeGreaterThan(0);
  // The whole list is compared, so a second record left with the former teacher would fail here.
  // Only the teacher changes, and the number of assessments must be the same.
  expect(await recordKeepers(week[0]?.subject.id)).toEqual([{ ...record, teacher_id: newTeacher }]);
});

it('suggests whoever has the class already, else teachers with few hours', async () => {
  const [entry] = await scienceWeek();
  if (!entry) throw new Error('The demo section has no Science.');
  const newTeacher = addTeacher();
  expect((await suggest(entry))[0].teacher_id).toBe(entry.teacher_id);
  // Ends every Science class before today, so that nobody has the subject in this section any
  // more. The ranking then falls back to the teaching load, where the new teacher with 0 minutes
  // comes first.
  for (const { id } of await scienceWeek()) {
    school.server.db.run("UPDATE schedule_entries SET effective_end = '2026-10-04' WHERE id = ?", [id]);
  }
  expect((await suggest(entry))[0]).toMatchObject({ teacher_id: newTeacher, weekly_minutes: 0 });
});

it('tells the teachers whose classes the office moves or gives away, in one notice for each class', async () => {
  const news = async (send: Send) =>
    (await send('GET', '/notifications?status=unread')).data.items
      .map(({ title, message }: { title: string; message: string }) => `${title}: ${message}`)
      .filter((text: string) => text.includes('in your program: Science 7'));
  const asTeacher = await school.signIn('teacher');
  const [monday, tuesday, ...others] = await scienceWeek();
  if (!monday || !tuesday) throw new Error('The demo section has no Science.');
  // A save that changes nothing must send no notice. Without this step, the single notice expected
  // below could be a leftover of it.
  await change(monday, {});
  expect(await news(asTeacher)).toEqual([]);

  await change(monday, { time_start: '16:00', time_end: '16:45' });
  expect(await news(asTeacher)).toEqual([expect.stringContaining('Monday 4:00 PM–4:45 PM')]);
  // Read again, because the first move may have given the class a new row. The second change has
  // to start from the hour of 16:00.
  const movedOnce = (await scienceWeek()).find(({ day }) => day === 'Monday') ?? monday;
  await change(movedOnce, { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' });
  // The pattern runs from start to end of the text and allows a single semicolon, so the notice
  // names exactly two spans: 4:00 PM up to the change, and 3:15 PM from October 19. The list must
  // hold this one text, so it takes the place of the unread notice about the first move.
  const moved = expect.stringMatching(
    /^Changed [^;]* Monday 4:00 PM–4:45 PM, [^;]*; [^;]* Monday 3:15 PM–4:00 PM, .*from Oct 19, 2026$/,
  );
  expect(await news(asTeacher)).toEqual([moved]);

  const teacher_id = addTeacher();
  // The new teacher has no account of their own, so the adviser's is linked to them. This comes
  // before signing in and before the classes are given away, so that the notice has somebody to
  // reach.
  school.server.db.run("UPDATE users SET teacher_id = ? WHERE username = 'adviser'", [teacher_id]);
  const asSuccessor = await school.signIn('adviser');
  for (const entry of [tuesday, ...others]) await change(entry, { teacher_id });
  // Several weekdays given away one by one end up in one notice that runs from Tuesday to Friday.
  // The notice about Monday stays beside it, since that class wasn't given away.
  expect(await news(asTeacher)).toEqual([expect.stringMatching(/^No longer .* Tuesday .* Friday /), moved]);
  expect(await news(asSuccessor)).toEqual([expect.stringMatching(/^New .* Tuesday .* Friday /)]);
});

it('gives the scores also to a teacher whose classes are archived and added anew', async () => {
  const week = await scienceWeek();
  const teacher_id = addTeacher();
  const [before] = await recordKeepers(week[0]?.subject.id);
  // All classes are archived first and only then added again, so their hours are free. For a
  // moment nobody teaches the subject, and the scores must survive that.
  for (const { id } of week) await asPrincipal('DELETE', `/tavrel/class-program/schedules/${id}`);
  for (const entry of week) {
    await asPrincipal('POST', '/tavrel/class-program/schedules', { ...bodyOf(entry), teacher_id });
  }
  // Makes sure there are assessments at all. With an empty record, the comparison below would say
  // nothing about scores that go along.
  expect(before?.items).toBeGreaterThan(0);
  expect(await recordKeepers(week[0]?.subject.id)).toEqual([{ ...before, teacher_id }]);
  const asked = `/tavrel/attendance/daily?section_id=${section}&date=2026-09-28`;
  // The new classes don't stand beside the former ones on the days before.
  expect((await asPrincipal('GET', asked)).data.schedules).toHaveLength(8);
});

it('takes what the former teacher has marked without signal, also when the class is a colleague’s by then', async () => {
  const teacher_id = addTeacher();
  // 6 October 2026 is a Tuesday, so this is the class that meets on the date of the marks below.
  const today = (await scienceWeek()).find(({ day }) => day === 'Tuesday');
  const { db } = school.server;
  // In the first term, somebody else had it.
  db.run('UPDATE schedule_entries SET teacher_id = ? WHERE section_id = ? AND teacher_id = ? AND term = 1', [
    teacher_id,
    section,
    today?.teacher_id ?? 0,
  ]);
  // Terms 2 and 3 are given away as well. The right to hand in the marks can then come only from
  // having had the class on the day itself, not from teaching it in some other term.
  for (const term of [2, 3]) {
    const own = (await program(term)).filter(({ subject }) => subject.name === 'Science 7');
    for (const entry of own) await change(entry, { teacher_id });
  }
  // Removes what the demo data has for this day, so that the stored mark is the one sent here.
  db.run("DELETE FROM attendance_marks WHERE schedule_id = ? AND date = '2026-10-06'", [today?.id ?? 0]);
  const learner = db.get<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [
    section,
  ]);
  // The time of recording goes into the record and into a header. Every call signs in anew,
  // because the clock moves by three weeks between them.
  const mark = async (status: string, recorded_at: string) => {
    const marks = { section_id: section, date: '2026-10-06', class_schedule_id: today?.id };
    const records = [{ student_id: learner?.id, status, recorded_at }];
    const times = { 'X-Offline-Recorded-At': recorded_at };
    const send = await school.signIn('teacher');
    return send('PUT', '/tavrel/attendance/daily', { ...marks, records }, times);
  };
  expect((await mark('late', '2026-10-06T07:50:00+08:00')).data).toMatchObject({ stored: 1 });
  school.server.clock.set('2026-10-27T12:00:00+08:00');
  // Sent on 27 October but recorded on the day of the lesson, while the teacher still had the
  // class, so it is taken. The next one is recorded on the 27th itself and gets 404.
  expect((await mark('absent', '2026-10-06T07:55:00+08:00')).data).toMatchObject({ stored: 1 });
  // On a page that is still open, the day is no longer theirs.
  expect((await mark('present', '2026-10-27T12:00:00+08:00')).status).toBe(404);
});

it('takes a check-in from a device that knows the class as it was the day before', async () => {
  const wednesday = (await scienceWeek()).find(({ day }) => day === 'Wednesday');
  if (!wednesday) throw new Error('The demo section has no Science on Wednesday.');
  await change(wednesday, { teacher_id: addTeacher() });
  // The clock stands at the very start of Wednesday's lesson. The device sends the id it learned
  // before the class went to another teacher, and must get the normal answer for somebody who is
  // on time.
  school.server.clock.set(`2026-10-07T${wednesday.time_start}:00+08:00`);
  const asLearner = await school.signIn('learner');
  const location = { latitude: 14.2718, longitude: 121.4153, accuracy_meters: 12 };
  const checkIn = { class_schedule_id: wednesday.id, location };
  const { data } = await asLearner('POST', '/tavrel/attendance/self/requests', checkIn);
  expect(data).toEqual({ status: 'present' });
});

it('leaves a class to a teacher who goes next month, and offers that teacher for no other', async () => {
  const [entry] = await scienceWeek();
  if (!entry) throw new Error('The demo section has no Science.');
  // The retirement lies four weeks ahead. Until then the teacher keeps the class, so a change of
  // room alone must not fail because of a teacher who may get nothing new.
  const retires = { employment_status: 'retired', employment_status_date: '2026-11-03' };
  await asPrincipal('PUT', `/tavrel/teachers/${entry.teacher_id}`, retires);
  expect((await change(entry, { room: 'Garden' })).status).toBe(200);
  const { data } = await asPrincipal('GET', `/tavrel/class-program/sections/${section}?period=2`);
  const known = data.references.teachers.find(({ id }: Entry) => id === entry.teacher_id);
  // An empty list of level groups keeps the teacher out of the choices for other classes, while
  // the name stays known for the class they still have. The reason is the coming retirement, so
  // the hint about a program pool must not appear.
  expect(known).toMatchObject({ level_groups: [] });
  expect(known).not.toHaveProperty('lacks_pool');
});

it('tells who can have no class for want of a program pool', async () => {
  const [known, hired] = [addTeacher(), addTeacher()];
  school.server.db.run('UPDATE teachers SET program_pool = NULL WHERE id = ?', [hired]);
  const { data } = await asPrincipal('GET', `/tavrel/class-program/sections/${section}?period=2`);
  // The flag is left out for teachers who have a pool, so an absent value is read as false.
  const lacksPool = (teacher: number) =>
    data.references.teachers.find(({ id }: Entry) => id === teacher).lacks_pool ?? false;
  expect([known, hired].map(lacksPool)).toEqual([false, true]);
});

it('replaces a teacher who has left without asking about a change that nobody made', async () => {
  const teacher_id = addTeacher();
  const [first] = await scienceWeek();
  school.server.db.run(
    "UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-10-01' WHERE id = ?",
    [first?.teacher_id ?? 0],
  );
  // Read again after the resignation: the class is still there, but its teacher now comes back as
  // null, although nobody edited the schedule.
  const [entry] = await scienceWeek();
  if (!entry) throw new Error('The class is gone with its teacher.');
  expect(entry.teacher_id).toBeNull();
  const path = `/tavrel/class-program/schedules/${entry.id}`;
  const body = { ...bodyOf(entry), teacher_id };
  // The form showed no teacher and sends one. The server must not take the difference between its
  // stored teacher and the shown null for a colleague's change, which would end in a conflict
  // instead of 200.
  expect(await asPrincipal('PUT', path, body, formerValues(bodyOf(entry)))).toMatchObject({ status: 200 });
});

it('changes a subject in all the terms of the form that aren’t over, and in no other', async () => {
  const [entry] = await scienceOn('Monday');
  const offered_terms = [1, 2, 3];
  expect(entry.offered_terms).toEqual(offered_terms);
  const rooms = async () =>
    Promise.all(offered_terms.map(async (term) => (await scienceOn('Monday', term)).map(({ room }) => room)));
  await edit(entry, { room: 'Garden', offered_terms });
  // The form names terms 1 to 3, but term 1 is over and keeps its room. Only terms 2 and 3 get the
  // new one.
  expect(await rooms()).toEqual([[entry.room], ['Garden'], ['Garden']]);

  // In another term the class has an hour and a last day of its own.
  const own = { time_start: '16:00', time_end: '16:45', effective_end: '2027-02-26' };
  // Gives the class of term 3 its own hour and last day in two saves. The change of room from term
  // 2 that follows must carry over the room alone and leave both as they are.
  const [last] = await scienceOn('Monday', 3);
  await edit(last, { time_start: own.time_start, time_end: own.time_end });
  await edit((await scienceOn('Monday', 3))[0], { effective_end: own.effective_end });
  const [present] = (await scienceOn('Monday')).slice(-1);
  if (present) await edit(present, { room: 'Stage', offered_terms });
  expect(await scienceOn('Monday', 3)).toMatchObject([{ ...own, room: 'Stage' }]);

  // Days of this term are none of the next one's.
  const [again] = (await scienceOn('Monday')).slice(-1);
  if (again) await edit(again, { room: 'Gym', ...days, offered_terms });
  // In term 2, the dated change cuts the class in three: Stage, one week in the Gym, Stage again.
  // Term 3 stays in one piece, since the dates lie outside it.
  expect(await rooms()).toEqual([[entry.room], ['Stage', 'Gym', 'Stage'], ['Stage']]);

  const [first] = await scienceOn('Monday');
  // Leaving out a term that is over would mean erasing its classes, so this is refused. Leaving
  // out term 3 below is fine and takes one of its 40 classes away, which makes 39.
  const refused = await edit(first, { room: 'Attic', offered_terms: [2, 3] });
  expect(refused.errors?.semester?.[0]).toContain('Term 1 is over');
  expect((await edit(first, { offered_terms: [1, 2] })).status).toBe(200);
  expect([(await program(1)).length, (await program(3)).length]).toEqual([40, 39]);
});

it('takes a subject out of the term of the page, and moves it to another section in all terms to come', async () => {
  const [entry] = await scienceOn('Monday');
  // The entry was read for term 2, and the list leaves out just that term. The class must vanish
  // from term 2 and go on unchanged in term 3.
  expect((await edit(entry, { offered_terms: [1, 3] })).status).toBe(200);
  expect((await scienceWeek()).filter(({ day }) => day === 'Monday')).toEqual([]);
  expect(await scienceOn('Monday', 3)).toMatchObject([{ time_start: entry.time_start }]);

  const [thursday] = await scienceOn('Thursday');
  // Looks for a section of the same grade and school year, so that the subject still fits there.
  // The free hour at 16:00 below avoids a clash with what that section already has.
  const elsewhere = school.server.db.get<{ id: number }>(
    `SELECT o.id FROM sections s JOIN sections o ON o.grade_level_id = s.grade_level_id AND o.id <> s.id
       AND o.school_year_id = s.school_year_id WHERE s.id = ?`,
    [section],
  );
  const free = { section_id: elsewhere?.id, time_start: '16:00', time_end: '16:45' };
  expect((await edit(thursday, { ...free, offered_terms: [1, 2, 3] })).status).toBe(200);
  const left = async (term: number) =>
    (await scienceWeek(term)).filter(({ day }) => day === 'Thursday').length;
  // The move reaches only terms that aren't over. Term 1 keeps its Thursday class in the old
  // section, and terms 2 and 3 have it in the new one.
  expect([await left(1), await left(2), await left(3)]).toEqual([1, 0, 0]);
  const moved =
    'SELECT term FROM schedule_entries WHERE section_id = ? AND day = ? AND time_start = ? ORDER BY term';
  expect(school.server.db.all(moved, [free.section_id ?? 0, 'Thursday', '16:00'])).toEqual([
    { term: 2 },
    { term: 3 },
  ]);
});

it('plans a subject over several days, and moves only those that are taken', async () => {
  const [entry] = (await program()).filter(({ subject }) => subject.name === 'Science 7');
  if (!entry) throw new Error('The demo section has no Science.');
  const { db } = school.server;
  // Leaves only Monday's lesson in term 3. The plan for three days then has to keep one class and
  // create two.
  db.run('DELETE FROM schedule_entries WHERE section_id = ? AND term = 3 AND subject_id = ? AND day <> ?', [
    section,
    entry.subject.id,
    'Monday',
  ]);
  db.run(
    "UPDATE schedule_entries SET time_start = '15:15', time_end = '16:00' WHERE section_id = ? AND term = 3 AND day = 'Friday' AND time_start = '07:30'",
    [section],
  );
  // The values come from an entry of term 2, so semester is overridden to plan term 3. With
  // auto_arrange, a day may get another hour when the wanted one is taken.
  const planned = await asPrincipal('PUT', '/tavrel/class-program/subject-plan', {
    ...bodyOf(entry),
    semester: 3,
    days: ['Monday', 'Tuesday', 'Friday'],
    auto_arrange: true,
  });
  expect(planned).toMatchObject({ status: 200 });
  const { items } = (await asPrincipal('GET', '/tavrel/audit-logs?q=subject plan')).data;
  expect(items[0].details).toMatch(/^Science 7, Grade \d+ \w+: Monday, Tuesday, Friday \d/);
  const week = (await program(3)).filter(({ subject }) => subject.id === entry.subject.id);
  // The days are sorted as text, so Friday comes before Monday. The list also shows that the plan
  // made no second class on any day.
  expect(week.map(({ day }) => day).sort()).toEqual(['Friday', 'Monday', 'Tuesday']);
  const conflicts = await asPrincipal('GET', '/tavrel/class-program/conflicts?semester=3');
  // The list covers the whole school, and each conflict names two classes. Either side may be the
  // one in this section, so both are looked at, and conflicts elsewhere don't disturb the test.
  const ofSection = conflicts.data.filter(({ a, b }: Record<'a' | 'b', { section_id: number }>) =>
    [a.section_id, b.section_id].includes(section),
  );
  expect(ofSection).toEqual([]);
});

it('tells the leaders once that nobody is free for a class', async () => {
  const [entry] = await program();
  const { db } = school.server;
  const notices = () => db.get<{ n: number }>('SELECT COUNT(*) AS n FROM notifications')?.n ?? 0;
  const before = notices();
  const need = { ...(entry && bodyOf(entry)), exclude_schedule_id: entry?.id, duration_minutes: 45 };
  for (const _ of [1, 2]) await asPrincipal('POST', '/tavrel/class-program/staffing-alerts', need);
  expect(notices() - before).toBeGreaterThan(0);
  const told = notices();
  // The count has already risen after the requests in the loop. One more request with the same
  // need must leave it where it is.
  await asPrincipal('POST', '/tavrel/class-program/staffing-alerts', need);
  expect(notices()).toBe(told);
});

it('marks no class of a section that the office doesn’t plan', async () => {
  const [entry] = await program();
  const { db } = school.server;
  const other = db.get<{ id: number; grade: number }>(
    `SELECT s.id, s.grade_level_id AS grade FROM sections s JOIN sections own ON own.id = ?
     WHERE s.school_year_id = own.school_year_id AND s.grade_level_id <> own.grade_level_id`,
    [section],
  );
  // Limits the principal to the grade of the other section. The request below then names a section
  // inside that scope, but the id of a class outside it.
  db.run("UPDATE users SET grade_scope = json_array(?) WHERE role = 'principal'", [other?.grade ?? 0]);
  const need = { ...(entry && bodyOf(entry)), section_id: other?.id, exclude_schedule_id: entry?.id };
  const { status } = await asPrincipal('POST', '/tavrel/class-program/staffing-alerts', need);
  const marked = db.get('SELECT staffing_marked AS marked FROM schedule_entries WHERE id = ?', [
    entry?.id ?? 0,
  ]);
  // The refusal alone isn't enough: the mark in the table must be 0 as well, so the class may not
  // be written to before the scope of both ids has been checked.
  expect([status, marked]).toEqual([404, { marked: 0 }]);
});

it('gives nobody two classes at once until a planned change', async () => {
  const former = (await scienceWeek()).find(({ day }) => day === 'Monday');
  if (!former) throw new Error('The demo school has no Science on Monday.');
  const teaching = (await asPrincipal('GET', `/tavrel/class-program/teachers/${former.teacher_id}?period=2`))
    .data.entries as Entry[];
  const other = teaching.find(({ day, section_id }) => day === 'Monday' && section_id !== section);
  if (!other) throw new Error('The teacher of Science has no other class on Monday.');
  // Clears this hour in the other section. The teacher is then the only thing that can be in the
  // way, and the refusal below has to be about them.
  school.server.db.run('DELETE FROM schedule_entries WHERE section_id = ? AND time_start = ?', [
    other.section_id,
    former.time_start,
  ]);
  const later = { effective_start: '2026-10-19' };
  await change(former, { time_start: '15:15', time_end: '16:00', ...later });
  const hour = { time_start: former.time_start, time_end: former.time_end };
  // The teacher still has the 07:30 class until 18 October, so taking another one at that hour
  // from now on overlaps for some weeks. Beginning it on the 19th, the day the first class moves,
  // leaves no day with both.
  const refused = await change(other, hour);
  expect(refused.errors?.teacher_id?.[0]).toContain('7:30 AM–8:15 AM, until Oct 18, 2026');
  expect((await change(other, { ...hour, ...later })).status).toBe(200);
});

it('keeps a planned hour in step with a class that changes before it, and lets that go on when it is called off', async () => {
  const [former] = await scienceOn('Monday');
  await edit(former, { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' });
  // Changes the present part after a later hour has been planned. The room reaches the planned
  // part too, but that keeps its own hour of 15:15, because the hour is what was planned for it.
  await edit((await scienceOn('Monday'))[0], { time_start: '16:00', time_end: '16:45', room: 'Garden' });
  const [, next] = await scienceOn('Monday');
  if (!next) throw new Error('The change was not planned.');
  await edit(next, { effective_start: '2026-10-26' });
  expect(await scienceOn('Monday')).toMatchObject([
    { time_start: '16:00', room: 'Garden', effective_end: '2026-10-25' },
    { time_start: '15:15', room: 'Garden', effective_start: '2026-10-26' },
  ]);
  // Taking out the planned part only calls off the change. The part before it loses its last day
  // and goes on without an end.
  await takeOut(next);
  expect(await scienceOn('Monday')).toMatchObject([{ time_start: '16:00', effective_end: null }]);
});

/**
 * One school week from Monday to Friday, with a single Monday in it. A class that is changed for
 * these days goes on as before from 17 October. Tests further up use it as well, which works
 * because their bodies run only after the whole module has been loaded.
 */
const days = { effective_start: '2026-10-12', effective_end: '2026-10-16' };
const mondayScience = () => scienceOn('Monday');

it('a class that a colleague has only moved counts as added, one taken out doesn’t', async () => {
  const [own] = await mondayScience();
  // Frees the hour, so that the same class can be added by a request with a key.
  await takeOut(own);
  const path = '/tavrel/class-program/schedules';
  const press = () => asPrincipal('POST', path, bodyOf(own), { 'Idempotency-Key': 'press-1' });
  const first = await press();
  expect(first.status).toBe(200);
  const [added] = await mondayScience();
  expect((await edit(added, { time_start: '17:00', time_end: '17:30' })).status).toBe(200);
  // The same key gives the first answer again and must not add a second class, although the added
  // one now stands at 17:00 and no longer looks like the request.
  expect(await press()).toEqual(first);
  const [moved] = await mondayScience();
  await takeOut(moved);
  // Once the class is taken out, repeating the old success would be untrue, and adding it again
  // would undo a colleague's work. So the answer is 409.
  expect((await press()).status).toBe(409);
});

it('a class entered for days that are over is not called taken out when it is pressed again', async () => {
  const [own] = await mondayScience();
  // The last day lies before today, so the class isn't in the present program right after it is
  // added. The repeated request must not take that for a class that somebody took out.
  const past = {
    time_start: '17:00',
    time_end: '17:30',
    effective_start: '2026-09-21',
    effective_end: '2026-10-02',
  };
  const press = () =>
    asPrincipal(
      'POST',
      '/tavrel/class-program/schedules',
      { ...bodyOf(own), ...past },
      { 'Idempotency-Key': 'press-1' },
    );
  const first = await press();
  expect(first.status).toBe(200);
  expect(await press()).toEqual(first);
});

it('gives a class to a substitute for some days; before and after them it is the teacher’s', async () => {
  const [own] = await mondayScience();
  const { db } = school.server;
  // Gives the row a date that differs from the day of the change. The parts that are split off
  // must take it over, which the query for distinct dates shows further down.
  db.run("UPDATE schedule_entries SET added_on = '2026-08-03' WHERE id = ?", [own.id]);
  const teacher_id = addTeacher();
  const ill = { teacher_id, ...days, offered_terms: own.offered_terms };
  const shown = {
    ...bodyOf(own),
    effective_start: null,
    effective_end: null,
    offered_terms: own.offered_terms,
  };
  // Sends the very same form each time, with the id and values from before the substitute came.
  // The second call has to recognise the plan as already made instead of splitting the class once
  // more.
  const send = () => {
    const path = `/tavrel/class-program/schedules/${own.id}`;
    return asPrincipal('PUT', path, { ...shown, ...ill }, formerValues(shown));
  };
  const figures = async () =>
    (await asPrincipal('GET', `/tavrel/class-program/teachers/${own.teacher_id}?period=2`)).data.stats;
  const usual = await figures();
  expect((await send()).message).toContain('From Oct 17, 2026 on, the class is as it was before.');
  // A week with a substitute must not change the figures of the teacher, even though their class
  // now consists of two parts.
  expect(await figures()).toEqual(usual);
  // The reply was lost, and the form is sent again.
  expect((await send()).status).toBe(200);
  const weeks = [
    { teacher_id: own.teacher_id, effective_end: '2026-10-11' },
    { teacher_id, ...days },
    { teacher_id: own.teacher_id, effective_start: '2026-10-17', effective_end: null },
  ];
  expect(await mondayScience()).toMatchObject(weeks);
  const stored = 'SELECT DISTINCT added_on FROM schedule_entries WHERE class_id = ?';
  expect(db.all(stored, [own.id])).toEqual([{ added_on: '2026-08-03' }]);
  // The form lists all terms, but the days lie in term 2. The class of term 3 must stay in one
  // piece with its own teacher.
  const nextTerm = (await program(3)).filter(
    ({ day, subject }) => day === 'Monday' && subject.id === own.subject.id,
  );
  expect(nextTerm).toMatchObject([{ teacher_id: own.teacher_id, effective_start: null }]);

  // The illness takes a week longer.
  const [, week] = await mondayScience();
  const before = { ...bodyOf(week ?? own), ...days };
  const longer = { ...before, effective_end: '2026-10-23' };
  const weekPath = `/tavrel/class-program/schedules/${week?.id}`;
  expect((await asPrincipal('PUT', weekPath, longer, formerValues(before))).status).toBe(200);
  // Only the substitute's last day was moved, from the 16th to the 23rd. The part after it has to
  // begin later by the same week, on the 24th, or two teachers would have the class.
  expect((await mondayScience()).map((one) => one.effective_start)).toEqual([
    null,
    '2026-10-12',
    '2026-10-24',
  ]);
  // Meanwhile the teacher has another class in that second week.
  const shorten = () => asPrincipal('PUT', weekPath, before, formerValues(longer));
  const elsewhere = `UPDATE schedule_entries SET teacher_id = ?, effective_start = '2026-10-19', effective_end = ?
    WHERE id = (SELECT MIN(id) FROM schedule_entries WHERE section_id <> ? AND term = 2 AND day = 'Monday' AND time_start = ?)`;
  db.run(elsewhere, [own.teacher_id, '2026-10-23', section, own.time_start]);
  // Shortening gives the week of the 19th back to the teacher, who by now has another class at
  // that hour. The days that change hands must be checked as well, not only those on the
  // substitute's card.
  expect((await shorten()).errors?.teacher_id?.[0]).toContain('already teaches');
  db.run(elsewhere, [null, '2026-10-23', section, own.time_start]);
  await shorten();
  expect(await mondayScience()).toMatchObject(weeks);

  // The hour is taken, also for the days after.
  const path = '/tavrel/class-program/schedules';
  const again = await asPrincipal('POST', path, { ...bodyOf(own), effective_start: '2026-10-19' });
  expect(again.errors?.time_start?.[0]).toContain('already has Science 7');

  const [, substitute] = await mondayScience();
  await asPrincipal('DELETE', `${path}/${substitute?.id}`);
  const resumed = await mondayScience();
  // With the substitute gone, the parts grow together again into one row under the first id, with
  // no dates left behind.
  expect(resumed).toMatchObject([{ id: own.id, effective_start: null, effective_end: null }]);
});

// Each row is a plan whose first sending was stored although no reply came. Today is Tuesday the
// 6th, so the cases cover a start that has passed, a class that pauses after today's lesson, and
// days that begin next week.
it.each([
  [
    'from a day that is over',
    'Friday',
    { room: 'Garden', effective_start: '2026-10-05', effective_end: '2026-10-16' },
  ],
  ['after a pause that begins tomorrow', 'Tuesday', { effective_start: '2026-10-19' }],
  ['for some days of a class that has met today', 'Tuesday', { ...days }],
])('knows a plan again whose reply was lost, %s', async (_, weekday, changes) => {
  const [own] = await scienceOn(weekday);
  const shown = { ...bodyOf(own), effective_start: null, effective_end: null };
  const planned = { ...shown, ...changes };
  const path = `/tavrel/class-program/schedules/${own.id}`;
  expect((await asPrincipal('PUT', path, planned, formerValues(shown))).status).toBe(200);
  const first = await scienceOn(weekday);
  // The second argument of formerValues holds what was sent earlier from this form. It lets the
  // server see that the present state is the result of that first try and not a colleague's
  // change.
  expect(await asPrincipal('PUT', path, planned, formerValues(shown, [planned]))).toMatchObject({
    status: 200,
  });
  expect(await scienceOn(weekday)).toEqual(first);
});

it('takes no plan for its own that a colleague has changed since the reply was lost', async () => {
  const [own] = await scienceOn('Tuesday');
  const shown = { ...bodyOf(own), effective_start: null, effective_end: null };
  const send = (sent: object[] = []) => {
    const path = `/tavrel/class-program/schedules/${own.id}`;
    return asPrincipal('PUT', path, { ...shown, ...days }, formerValues(shown, sent));
  };
  await send();
  await edit((await scienceOn('Tuesday'))[0], { room: 'Garden' });
  // The room has changed since the first try, so what stands there isn't what this form made. It
  // may neither report success nor write the old room back.
  expect((await send([{ ...shown, ...days }])).status).toBe(409);
  expect(await scienceOn('Tuesday')).toMatchObject([{ room: 'Garden', ...days }]);
});

// In the second row, the form names an earlier try that was never stored. Its values equal the
// wanted result, and the server must not conclude from them that the work is already done.
it.each([
  ['at once', false],
  ['after a try that has not reached the school', true],
])('gives a class back with its teacher on a substitute’s card, %s', async (_, isRepeated) => {
  const [own] = await mondayScience();
  await edit(own, { teacher_id: addTeacher(), ...days });
  const [, substitute] = await mondayScience();
  if (!substitute) throw new Error('The substitute has no class.');
  const shown = { ...bodyOf(substitute), ...days };
  const back = { ...bodyOf(own), effective_start: null, effective_end: null };
  const path = `/tavrel/class-program/schedules/${substitute.id}`;
  await asPrincipal('PUT', path, back, formerValues(shown, isRepeated ? [back] : []));
  // Sending the teacher's own values without dates from the substitute's card removes the week,
  // and the three parts become one class again.
  expect(await mondayScience()).toMatchObject([{ teacher_id: own.teacher_id, effective_end: null }]);
});

// The last column is the first day on which the teacher has the class again. With the clock at 21
// October, an end today gives the 22nd, while an end yesterday and taking the substitute out both
// give the 21st.
it.each([
  ['until today', '2026-10-21', '2026-10-22'],
  ['until yesterday', '2026-10-20', '2026-10-21'],
  ['by taking the substitute out of the program', null, '2026-10-21'],
])('gives a class back before the days of a substitute are over, %s', async (_, effective_end, since) => {
  const [own] = await mondayScience();
  const ill = { effective_start: '2026-10-12', effective_end: '2026-10-30' };
  await change(own, { teacher_id: addTeacher(), ...ill });
  const [, substitute] = await mondayScience();
  if (!substitute) throw new Error('The substitute has no class.');
  school.server.clock.set('2026-10-21T07:00:00+08:00');
  asPrincipal = await school.signIn('principal');
  const path = `/tavrel/class-program/schedules/${substitute.id}`;
  const shown = { ...bodyOf(substitute), ...ill };
  // A row without a last day takes the substitute out, and the others shorten the days on the
  // card.
  const ended = effective_end
    ? await asPrincipal('PUT', path, { ...shown, effective_end }, formerValues(shown))
    : await asPrincipal('DELETE', path);
  expect(ended.status).toBe(200);
  const back = { teacher_id: own.teacher_id, effective_start: since, effective_end: null };
  expect((await mondayScience()).at(-1)).toMatchObject(back);
});

it('moves a class to another room or hour for some days, and ends it when only a last day is given', async () => {
  // Sorted by id and not by first day. The expected order of usual, changed, usual therefore also
  // relies on the parts being numbered in the order of their days.
  const of = async (weekday: string) =>
    (await scienceWeek()).filter(({ day }) => day === weekday).sort((one, other) => one.id - other.id);
  const cases: [string, object][] = [
    ['Monday', { room: 'Garden' }],
    ['Thursday', { time_start: '16:00', time_end: '16:45' }],
  ];
  for (const [weekday, changes] of cases) {
    const [own] = await of(weekday);
    if (!own) throw new Error(`The demo school has no Science on ${weekday}.`);
    await change(own, { ...changes, ...days });
    const usual = { room: own.room, time_start: own.time_start };
    expect(await of(weekday)).toMatchObject([usual, changes, usual]);
  }
  const [friday] = await of('Friday');
  if (!friday) throw new Error('The demo school has no Science on Friday.');
  const past = { room: 'Garden', effective_start: '2026-09-21', effective_end: '2026-09-25' };
  expect((await change(friday, past)).errors).toHaveProperty('effective_end');
  // With nothing but a last day, there is no other value that could hold until then. So the class
  // ends on it, and no part follows.
  await change(friday, { effective_end: '2026-10-16' });
  expect(await of('Friday')).toMatchObject([{ id: friday.id, effective_end: '2026-10-16' }]);
});

it('changes and ends a class that a substitute interrupts as one', async () => {
  const [own] = await mondayScience();
  const teacher_id = addTeacher();
  const rooms = async () => (await mondayScience()).map(({ room }) => room);
  await edit(own, { teacher_id, ...days });
  // So the form shows the dates with which it is told from that of one part.
  const whole = { effective_start: null, effective_end: null };
  // The class has no dates as a whole, so both of the teacher's parts show null and null. The
  // substitute's card in the middle has no such field and shows its own week.
  expect((await mondayScience()).map(({ class_dates }) => class_dates)).toEqual([whole, undefined, whole]);
  // The substitute has it where it is.
  expect((await edit(own, { room: 'Garden' })).status).toBe(200);
  expect(await rooms()).toEqual(['Garden', 'Garden', 'Garden']);
  const subject = { ...bodyOf(own), room: 'Library', days: ['Monday'], auto_arrange: true };
  await asPrincipal('PUT', '/tavrel/class-program/subject-plan', subject);
  expect(await rooms()).toEqual(['Library', 'Library', 'Library']);

  // The teacher is ill again.
  const again = { teacher_id, effective_start: '2026-11-09', effective_end: '2026-11-13' };
  expect((await edit((await mondayScience())[0], again)).status).toBe(200);
  const weeks = (await mondayScience()).map((one) => [one.teacher_id, one.effective_end]);
  expect(weeks).toEqual([
    [own.teacher_id, '2026-10-11'],
    [teacher_id, '2026-10-16'],
    [own.teacher_id, '2026-11-08'],
    [teacher_id, '2026-11-13'],
    [own.teacher_id, null],
  ]);
  const [, , between] = await mondayScience();
  // Takes out the teacher's part between the two substitutions. The class then ends there for
  // good: the second substitute goes with it, while the days up to 16 October stay.
  await takeOut(between ?? own);
  expect((await mondayScience()).map((one) => [one.teacher_id, one.effective_end])).toEqual([
    [own.teacher_id, '2026-10-11'],
    [teacher_id, '2026-10-16'],
  ]);
  await takeOut((await mondayScience())[0]);
  expect((await scienceWeek()).filter(({ day }) => day === 'Monday')).toEqual([]);
});

it('says on which days a class is not what was asked for', async () => {
  const [own] = await mondayScience();
  const forDays = await edit(own, { teacher_id: addTeacher(), effective_end: '2026-12-04' });
  // A substitute until 4 December is a matter of term 2, so the reply has no reason to speak of
  // term 3.
  expect(forDays.message).not.toContain('Term 3');
  const [, after = own] = await mondayScience();
  const said = await edit(after, { teacher_id: addTeacher() });
  // The new teacher gets the class, but the substitute keeps it up to the agreed day. Both bear
  // the same name here, as addTeacher gives it to everybody. The form names no other terms, so the
  // reply also has to say that term 3 isn't changed.
  expect(said.message).toContain('Until Dec 4, 2026, Liza Abueva has the class.');
  expect(said.message).toContain('Term 3 stays as it was planned.');
});

it('takes a form that was opened before a colleague changed the class, or the program was renewed', async () => {
  const [shown] = await mondayScience();
  await edit(shown, { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' });
  await edit(shown, { time_start: '16:00', time_end: '16:45' });
  // Forms of the former release showed the day before the next change.
  await edit({ ...shown, effective_end: '2026-10-18' }, { room: 'Garden' });
  // The last two forms still showed 07:30. The second save changed that to 16:00, and the third
  // sent 07:30 only because it had shown it, so 16:00 stays. Its room reaches both parts.
  expect(await mondayScience()).toMatchObject([
    { time_start: '16:00', room: 'Garden', effective_end: '2026-10-18' },
    { time_start: '15:15', room: 'Garden', effective_end: null },
  ]);
});

it('tells who changes a substitute’s card that a colleague has taken it out, and leaves the class', async () => {
  const [own] = await mondayScience();
  await edit(own, { teacher_id: addTeacher(), ...days });
  const [, shown = own] = await mondayScience();
  await takeOut(shown);
  // Both requests are started while the list is built, before the first reply is awaited. Each
  // must find that the card is gone and leave the teacher's class alone.
  for (const late of [edit(shown, { room: 'Garden' }), takeOut(shown)]) {
    expect((await late).message).toContain('changed or ended meanwhile');
  }
  expect(await mondayScience()).toMatchObject([{ teacher_id: own.teacher_id, room: own.room }]);
});

it('leaves the other week of a substitute alone when one is taken out twice, or still changed on an open page', async () => {
  const [own] = await mondayScience();
  const teacher_id = addTeacher();
  const again = { effective_start: '2026-11-09', effective_end: '2026-11-13' };
  for (const week of [days, again]) await edit(own, { teacher_id, ...week });
  const [, shown = own] = await mondayScience();
  expect((await takeOut(shown)).status).toBe(200);
  // The same teacher still has the week in November. An id whose week is gone must give 404 and
  // not fall through to that other week.
  expect((await takeOut(shown)).status).toBe(404);
  expect((await edit(shown, { room: 'Garden' })).status).toBe(404);
  const locate = async (id: number, room: string) => {
    const body = { schedule_ids: [id], room };
    return (await asPrincipal('PATCH', '/tavrel/class-program/schedules/location', body)).status;
  };
  expect(await locate(shown.id, 'Garden')).toBe(404);
  // In another room, the week that is left has another number, and is still found by the one on the page.
  const left = (await mondayScience())[1]?.id ?? 0;
  // The elements are awaited in order: first to the Garden, then back to the usual room. Both use
  // the id read before, which no longer is that of the row at the second call.
  expect([await locate(left, 'Garden'), await locate(left, own.room)]).toEqual([200, 200]);
  expect(await mondayScience()).toMatchObject([
    { teacher_id: own.teacher_id, effective_end: '2026-11-08' },
    { teacher_id, room: own.room, ...again },
    { teacher_id: own.teacher_id, effective_start: '2026-11-14' },
  ]);
});

it('refuses days on which a class would never meet, but lets a substitute go before the first lesson', async () => {
  const [own] = await scienceOn('Wednesday');
  const friday = { day_of_week: 'Friday', time_start: '18:15', time_end: '19:00' };
  // 4 November 2026 is a Wednesday. With a single day and a class on Friday there would be no
  // lesson at all, whether the class is moved or added.
  const wednesday = { effective_start: '2026-11-04', effective_end: '2026-11-04' };
  const moved = await edit(own, { ...friday, ...wednesday });
  const place = { ...bodyOf(own), ...friday, ...wednesday };
  const added = await asPrincipal('POST', '/tavrel/class-program/schedules', place);
  for (const { errors } of [moved, added])
    expect(errors?.effective_end?.[0]).toContain('no Friday within these days');
  expect(await scienceOn('Wednesday')).toMatchObject([{ id: own.id, effective_end: null }]);

  const [monday] = await mondayScience();
  const ill = { effective_start: '2026-10-06', effective_end: '2026-10-16' };
  await edit(monday, { teacher_id: addTeacher(), ...ill });
  const [substitute] = await mondayScience();
  // The substitute has the class from today, but the first Monday is the 12th. Ending on the 8th
  // leaves them without a lesson, which is allowed here because the class simply goes back to the
  // teacher.
  expect((await edit(substitute, { effective_end: '2026-10-08' })).status).toBe(200);
  expect((await mondayScience()).at(-1)).toMatchObject({
    teacher_id: monday.teacher_id,
    effective_end: null,
  });
});

it('plans a subject anew around the days of a substitute', async () => {
  const [own] = await mondayScience();
  const substitute = addTeacher();
  await edit(own, { teacher_id: substitute, ...days });
  const teacher_id = addTeacher();
  await edit((await mondayScience())[0], { teacher_id });
  const subject = { ...bodyOf(own), teacher_id, time_start: '16:00', time_end: '16:45', days: ['Monday'] };
  await asPrincipal('PUT', '/tavrel/class-program/subject-plan', subject);
  const weeks = (await mondayScience()).map((one) => [one.teacher_id, one.time_start]);
  // The new hour holds for all three parts. The new teacher gets only the parts that aren't the
  // substitute's, so a plan for the subject doesn't end a substitution.
  expect(weeks).toEqual([
    [teacher_id, '16:00'],
    [substitute, '16:00'],
    [teacher_id, '16:00'],
  ]);
});

it('puts all hours of a teacher into another room, whatever is planned for them', async () => {
  const [own] = await mondayScience();
  await edit(own, { room: 'Hut', ...days });
  await edit((await mondayScience())[0], { teacher_id: addTeacher(), effective_start: '2026-11-09' });
  const move = async (entry: Entry) => {
    const body = { schedule_ids: [entry.id], room: 'Gym', apply_to_all: true };
    return (await asPrincipal('PATCH', '/tavrel/class-program/schedules/location', body)).data;
  };
  // Counts classes and not parts: Monday has been split several times by now, yet the five
  // weekdays give 5.
  expect(await move((await scienceOn('Thursday'))[0])).toEqual({ updated: 5 });
  // In one room throughout, the week in the Hut no longer differs from the days around it and is
  // joined with them. The two parts left are those of the two teachers.
  expect((await mondayScience()).map(({ room }) => room)).toEqual(['Gym', 'Gym']);
  // In a term that hasn't begun, no day keeps the former room.
  expect(await move((await scienceOn('Thursday', 3))[0])).toEqual({ updated: 5 });
  expect((await scienceWeek(3)).map((one) => [one.room, one.effective_start])).toEqual(
    Array(5).fill(['Gym', null]),
  );
});

it('leaves a class to whoever had it once its last lesson of the term has begun', async () => {
  const [own] = await scienceOn('Tuesday');
  // The term now ends today, and today's Tuesday lesson has already begun. No lesson is left to
  // give away, so the term counts as over for this class although its last day is still running.
  school.server.db.run("UPDATE terms SET end_date = '2026-10-06' WHERE school_year_id = 2 AND term = 2");
  const late = await edit(own, { teacher_id: addTeacher() });
  expect(late.errors?.semester?.[0]).toContain('Term 2 is over');
  expect(await scienceOn('Tuesday')).toMatchObject([{ id: own.id, teacher_id: own.teacher_id }]);
});

it('ends a substitute’s days with the class, and has them back when the class goes on', async () => {
  const [own] = await mondayScience();
  const ill = { effective_start: '2026-11-23', effective_end: '2026-12-04' };
  const teacher_id = addTeacher();
  await edit(own, { teacher_id, ...ill });
  await edit((await mondayScience())[0], { effective_end: '2026-10-26' });
  // The class now ends before the substitution begins, so no part of it may stand there alone. The
  // next step opens the end again, and the substitute's days must come back as they were planned.
  expect(await mondayScience()).toMatchObject([{ id: own.id, effective_end: '2026-10-26' }]);
  await edit((await mondayScience())[0], { effective_end: null });
  expect((await mondayScience())[1]).toMatchObject({ teacher_id, ...ill });
});

it('leaves the days before a later change as they are, also between it and a substitute’s', async () => {
  const [own] = await mondayScience();
  const path = `/tavrel/class-program/schedules/${own.id}`;
  const shown = { ...bodyOf(own), effective_start: null, effective_end: null };
  // Hides the edit of the module for this test. It always sends the first id and the values from
  // before, as a page does that has stayed open through both changes.
  const edit = (changes: object) => asPrincipal('PUT', path, { ...shown, ...changes }, formerValues(shown));
  const teacher_id = addTeacher();
  await edit({ teacher_id, ...days });
  await edit({ room: 'Garden', effective_start: '2026-11-02' });
  // The room changes only from 2 November on. The teacher's days between 17 October and 1 November
  // form a part of their own and keep the former room.
  expect(await mondayScience()).toMatchObject([
    { room: own.room, effective_end: '2026-10-11' },
    { teacher_id, ...days },
    { room: own.room, effective_start: '2026-10-17', effective_end: '2026-11-01' },
    { room: 'Garden', effective_start: '2026-11-02', effective_end: null },
  ]);
  const [, substitute] = await mondayScience();
  if (!substitute) throw new Error('The substitute has no class.');
  const hour = { time_start: '16:00', time_end: '16:45' };
  // Days wholly before or wholly after the substitute's own week. Giving another hour for them on
  // that card would concern the teacher's class, so the reply names the limit that was passed.
  const outside: [string, string, string][] = [
    ['2026-10-08', '2026-10-09', 'begins on Oct 12, 2026'],
    ['2026-11-09', '2026-11-13', 'ends on Oct 16, 2026'],
  ];
  for (const [effective_start, effective_end, text] of outside) {
    const before = { ...bodyOf(substitute), ...days };
    const after = { ...before, ...hour, effective_start, effective_end };
    const itsPath = `/tavrel/class-program/schedules/${substitute.id}`;
    const refused = await asPrincipal('PUT', itsPath, after, formerValues(before));
    expect(refused.errors?.effective_start?.[0]).toContain(text);
  }
});

it('gives the first week of the next term to a substitute, and that alone', async () => {
  const science = () => scienceOn('Monday', 3);
  const [own] = await science();
  const teacher_id = addTeacher();
  // No first day is given, so the substitute begins with the term. The term itself hasn't begun,
  // and the teacher's part starts on 9 January, the day after the last day given.
  await change(own, { teacher_id, effective_end: '2027-01-08' });
  const back = (await science()).at(-1);
  expect(back).toMatchObject({ teacher_id: own.teacher_id, effective_start: '2027-01-09' });
  if (back) await change(back, { room: 'Garden', effective_start: '2027-01-18' });
  expect(await science()).toMatchObject([
    { teacher_id, effective_end: '2027-01-08' },
    { room: own.room, effective_start: '2027-01-09', effective_end: '2027-01-17' },
    { room: 'Garden', effective_start: '2027-01-18', effective_end: null },
  ]);
});

it('lets a class that has begun pause, and begins one that has not on the day given', async () => {
  const teacher_id = addTeacher();
  const [tuesday] = await scienceOn('Tuesday');
  await edit(tuesday, { teacher_id, ...days });
  await edit(tuesday, { effective_start: '2026-11-03' });
  const later = { teacher_id: tuesday.teacher_id, effective_start: '2026-11-03', effective_end: null };
  // One row is left: the pause until 3 November swallows the substitute's week that lay in it.
  expect(await scienceOn('Tuesday')).toMatchObject([later]);

  const [next] = await scienceOn('Tuesday', 3);
  await edit(next, { effective_start: '2027-01-12' });
  // Term 3 hasn't begun, so there are no days to keep. The row gets its first day in place and
  // keeps its id.
  expect(await scienceOn('Tuesday', 3)).toMatchObject([{ id: next.id, effective_start: '2027-01-12' }]);
});

it('gives a class back after the first of two substitutions when that takes longer', async () => {
  const [own] = await mondayScience();
  const path = '/tavrel/class-program/schedules';
  const shown = { ...bodyOf(own), effective_start: null, effective_end: null };
  const teacher_id = addTeacher();
  for (const ill of [days, { effective_start: '2026-11-09', effective_end: '2026-11-13' }]) {
    await asPrincipal('PUT', `${path}/${own.id}`, { ...shown, teacher_id, ...ill }, formerValues(shown));
  }
  const [, first] = await mondayScience();
  const week = { ...bodyOf(first ?? own), ...days };
  const longer = { ...week, effective_end: '2026-10-23' };
  const answer = await asPrincipal('PUT', `${path}/${first?.id}`, longer, formerValues(week));
  expect(answer.status).toBe(200);
  // The longer first week takes seven days from the part between the substitutions. That part now
  // begins on the 24th and still ends on 8 November, the day before the second week.
  const back = { teacher_id: own.teacher_id, effective_start: '2026-10-24', effective_end: '2026-11-08' };
  expect((await mondayScience())[2]).toMatchObject(back);
});

it('begins a class that is entered anew after the last day of the one that had its hour', async () => {
  const [own] = await mondayScience();
  school.server.db.run("UPDATE schedule_entries SET effective_end = '2026-10-02' WHERE id = ?", [own.id]);
  await asPrincipal('POST', '/tavrel/class-program/schedules', bodyOf(own));
  // No first day is sent. The new class joins the old one without overlap, so it begins on the
  // 3rd, the day after the last day, even though that is already past.
  expect((await mondayScience()).at(-1)).toMatchObject({ effective_start: '2026-10-03' });
});

it('refuses a first day that lies in the next term', async () => {
  school.server.clock.set('2026-09-11T10:00:00+08:00');
  asPrincipal = await school.signIn('principal');
  const [friday] = await scienceOn('Friday', 1);
  const later = { teacher_id: addTeacher(), effective_start: '2026-09-14' };
  // 14 September is the day after the last one of term 1. The same first day is accepted at the
  // end of this test, when the form offers the subject in term 2 as well.
  const text = 'Term 1 ends on Sep 13, 2026. For later days, change the class program of the next term.';
  expect((await edit(friday, later)).errors).toEqual({ effective_start: [text] });
  const added = { ...bodyOf(friday), ...later, day_of_week: 'Saturday' };
  const path = '/tavrel/class-program/schedules';
  expect((await asPrincipal('POST', path, added)).errors).toEqual({ effective_start: [text] });
  expect((await asPrincipal('POST', path, { ...added, offered_terms: [1, 2] })).status).toBe(200);
});

it('says in the last days of a term that a class which is added then meets no more in it', async () => {
  // A Saturday. Term 2 ends on Sunday, so neither Monday nor Friday comes again in it. The class
  // is still stored, but the reply has to say so.
  school.server.clock.set('2026-12-26T10:00:00+08:00');
  asPrincipal = await school.signIn('principal');
  const [monday] = await scienceOn('Monday');
  const add = async (semester: number, days: object = {}) => {
    const body = { ...bodyOf(monday), semester, time_start: '17:00', time_end: '17:45', ...days };
    return (await asPrincipal('POST', '/tavrel/class-program/schedules', body)).message;
  };
  expect(await add(2)).toMatch(/ Term 2 ends on Dec 27, 2026: this class won’t meet in it any more\.$/);
  expect(await add(3)).toBe('Class and teacher programs synchronized.');
  const path = '/tavrel/class-program/subject-plan';
  const whole = { ...bodyOf(monday), days: ['Monday', 'Friday'], time_start: '17:00', time_end: '17:45' };
  expect((await asPrincipal('PUT', path, whole)).message).toContain('won’t meet in it any more');
});

it('refuses days that lie before the term, also with a class that has got some in an earlier release', async () => {
  const [tuesday] = await scienceOn('Tuesday', 3);
  const before = { effective_start: '2026-09-07', effective_end: '2026-10-30' };
  const text =
    'Term 3 begins on Dec 28, 2026. For earlier days, change the class program of the term before.';
  const refused = { effective_end: [text] };
  expect((await edit(tuesday, before)).errors).toEqual(refused);
  const added = { ...bodyOf(tuesday), ...before, day_of_week: 'Saturday' };
  expect((await asPrincipal('POST', '/tavrel/class-program/schedules', added)).errors).toEqual(refused);

  // The values are filled in by position, so this relies on effective_start standing before
  // effective_end in the object above.
  school.server.db.run('UPDATE schedule_entries SET effective_start = ?, effective_end = ? WHERE id = ?', [
    ...Object.values(before),
    tuesday.id,
  ]);
  const teacher_id = addTeacher();
  const [stored] = await scienceOn('Tuesday', 3);
  // Only the teacher is changed, but the stored days would be saved again with it, and they lie
  // before the term. Clearing both dates in the same save is the way out.
  expect((await edit(stored, { teacher_id })).errors).toEqual(refused);
  expect((await edit(stored, { teacher_id, effective_start: null, effective_end: null })).status).toBe(200);
  expect(await scienceOn('Tuesday', 3)).toMatchObject([{ teacher_id }]);
});

describe('a class that two sections have together', () => {
  // A fixed section of the demo school. Its Thursday is cleared below, so that the shared lesson
  // finds the hour free there.
  const other = 13;
  const conflicts = async () =>
    (await asPrincipal('GET', '/tavrel/class-program/conflicts?semester=2')).data.map(
      ({ kinds }: { kinds: string[] }) => kinds,
    );
  let own: Entry;
  let joined: Entry;
  beforeEach(async () => {
    [own] = await scienceOn('Thursday');
    school.server.db.run("DELETE FROM schedule_entries WHERE section_id = ? AND day = 'Thursday'", [other]);
    const path = '/tavrel/class-program/schedules';
    const elsewhere = { ...bodyOf(own), section_id: other, room: 'Garden' };
    // The same teacher at the same hour in two rooms is a clash and must store nothing. With the
    // same room in both sections, the server takes it for one lesson that they have together.
    expect((await asPrincipal('POST', path, elsewhere)).errors).toHaveProperty('teacher_id');
    expect((await asPrincipal('POST', path, { ...elsewhere, room: own.room })).status).toBe(200);
    const { entries } = (await asPrincipal('GET', `/tavrel/class-program/sections/${other}?period=2`)).data;
    joined = entries.find(({ day }: Entry) => day === 'Thursday');
  });

  it.each([
    ['a substitute', days],
    ['another teacher', {}],
  ])('gets %s, one section after the other', async (_, dates) => {
    const teacher_id = addTeacher();
    expect(await suggest(own, `&room=${own.room}&exclude_schedule_id=${own.id}`)).toContainEqual(
      expect.objectContaining({ teacher_id, time_start: own.time_start }),
    );
    expect((await edit(own, { teacher_id, ...dates })).status).toBe(200);
    // After the first section is changed, two teachers stand in one room at the same hour. The
    // save goes through and is listed as a room conflict, until the second section follows.
    expect(await conflicts()).toEqual([['room']]);
    expect((await edit(joined, { teacher_id, ...dates })).status).toBe(200);
    expect(await conflicts()).toEqual([]);
  });

  it('is offered the teacher that the other section has by then, unless that may be in another room', async () => {
    const teacher_id = addTeacher();
    await edit(joined, { teacher_id });
    const isOffered = async (more: string) =>
      (await suggest(own, `&exclude_schedule_id=${own.id}${more}`)).some(
        (one: Entry) => one.teacher_id === teacher_id && one.time_start === own.time_start,
      );
    expect(await isOffered(`&room=${own.room}`)).toBe(true);
    // Without a room, nothing shows that both sections would sit together, so the teacher counts
    // as busy at that hour.
    school.server.db.run('UPDATE schedule_entries SET room = NULL WHERE id = ?', [own.id]);
    expect(await isOffered('')).toBe(false);
  });

  it('that had no room gets one, and then another teacher, one section after the other', async () => {
    school.server.db.run('UPDATE schedule_entries SET room = NULL WHERE id IN (?, ?)', [own.id, joined.id]);
    expect(await conflicts()).toEqual([['teacher']]);
    const teacher_id = addTeacher();
    // First the room, then the teacher. The conflicts are read only after both sections have been
    // changed, since the state in between may clash.
    for (const planned of [{ room: 'Gym' }, { room: 'Gym', teacher_id }]) {
      expect((await change(own, planned)).status).toBe(200);
      expect((await change(joined, planned)).status).toBe(200);
      expect(await conflicts()).toEqual([]);
    }
  });

  it('is no correction of its own conflict while it has no room', async () => {
    school.server.db.run('UPDATE schedule_entries SET room = NULL WHERE id IN (?, ?)', [own.id, joined.id]);
    const { teacher_id, time_start } = own;
    const suggested = await suggest(own, `&exclude_schedule_id=${own.id}`);
    expect(suggested).toContainEqual(expect.objectContaining({ teacher_id }));
    // The teacher may be suggested for other hours, but not for the present one, as that would
    // offer the conflict as its own solution.
    expect(suggested).not.toContainEqual(expect.objectContaining({ teacher_id, time_start }));
  });

  it('is no conflict any more once its last lesson has begun', async () => {
    const { db, clock } = school.server;
    db.run("UPDATE schedule_entries SET room = 'Gym', effective_end = '2026-10-08' WHERE id = ?", [own.id]);
    const listed = async () => {
      const { cases } = (await asPrincipal('GET', '/tavrel/reconciliation')).data;
      const { issues } = (await asPrincipal('GET', '/tavrel/data-quality')).data;
      // The id of a listed case holds both class ids joined by a hyphen, with the one of this
      // section first.
      const isOwn = ({ id }: { id: string }) => id.includes([own.id, joined.id].join('-'));
      return [await conflicts(), cases.filter(isOwn), issues.filter(isOwn)].map(({ length }) => length);
    };
    clock.set('2026-10-08T06:00:00+08:00');
    expect(await listed()).toEqual([1, 1, 1]);
    // Thursday the 8th is the last day of the class. At the minute its lesson starts, nothing is
    // left that could be corrected, so all three lists drop the case together.
    clock.set(`2026-10-08T${own.time_start}:00+08:00`);
    expect(await listed()).toEqual([0, 0, 0]);
  });

  it('is no conflict any more once it is corrected, also while its lesson is on', async () => {
    school.server.db.run("UPDATE schedule_entries SET room = 'Gym' WHERE id = ?", [own.id]);
    school.server.clock.set(`2026-10-08T${own.time_start}:00+08:00`);
    expect(await conflicts()).toEqual([['teacher']]);
    // The lesson is running, so a change may hold only from the next one. The conflict must
    // disappear from the list at once all the same.
    expect((await change({ ...own, room: 'Gym' }, { room: joined.room })).status).toBe(200);
    expect(await conflicts()).toEqual([]);
  });

  it('is known without a room only in subsections of one section', async () => {
    const { db } = school.server;
    db.run('DELETE FROM schedule_entries WHERE id = ?', [joined.id]);
    const hour = { ...bodyOf(own), section_id: other, room: null };
    const add = () => asPrincipal('POST', '/tavrel/class-program/schedules', hour);
    const wayOut = 'If both sections have it together, enter the same room in both.';
    expect((await add()).errors?.teacher_id).toEqual([expect.stringMatching(`${wayOut}$`)]);
    // With no active room to choose, the advice to enter one would lead nowhere, so the message
    // goes on and says where rooms are added.
    db.run('UPDATE rooms SET is_active = 0');
    const noRooms = `${wayOut} The school has no rooms yet: they are added under “Rooms”.`;
    expect((await add()).errors?.teacher_id).toEqual([expect.stringContaining(noRooms)]);
    // Names that differ only in the letter in brackets mark two subsections of one section. For
    // them the lesson counts as shared even without a room, and the plan goes through.
    db.run("UPDATE sections SET section_name = 'Narra (A)' WHERE id = ?", [own.section_id]);
    db.run("UPDATE sections SET section_name = 'Narra (B)' WHERE id = ?", [other]);
    const plan = { ...hour, days: ['Thursday'], auto_arrange: true };
    const planned = await asPrincipal('PUT', '/tavrel/class-program/subject-plan', plan);
    expect(planned.message).toBe('Class and teacher programs synchronized.');
    expect(await conflicts()).toEqual([]);
  });

  it('keeps its hour when the subject is planned anew', async () => {
    const plan = { ...bodyOf(own), teacher_id: addTeacher(), days: ['Thursday'], auto_arrange: true };
    expect((await asPrincipal('PUT', '/tavrel/class-program/subject-plan', plan)).status).toBe(200);
    const { teacher_id } = plan;
    // The other section still has the former teacher at this hour and in this room. Even with
    // auto_arrange, the plan must not move the lesson away from it.
    expect(await scienceOn('Thursday')).toMatchObject([{ teacher_id, time_start: own.time_start }]);
  });
});
