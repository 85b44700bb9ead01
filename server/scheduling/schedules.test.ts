import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { meetingsHeld } from '../class-record/attendanceScores.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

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
  offered_terms: number[];
  effective_start?: string | null;
  class_dates?: object;
};

let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;
let section: number;
beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
  const asAdviser = await school.signIn('adviser');
  section = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
});
afterEach(() => school.server.close());

const program = async (term = 2): Promise<Entry[]> =>
  (await asPrincipal('GET', `/tavrel/class-program/sections/${section}?period=${term}`)).data.entries;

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
const change = (entry: Entry, changes: object) =>
  asPrincipal('PUT', `/tavrel/class-program/schedules/${entry.id}`, { ...bodyOf(entry), ...changes });
const suggest = async (entry: Entry, more = '') => {
  const query = `semester=${entry.semester}&section_id=${entry.section_id}&subject_id=${entry.subject.id}`;
  const path = `/tavrel/class-program/suggestions?${query}&day_of_week=${entry.day}&duration_minutes=45${more}`;
  return (await asPrincipal('GET', path)).data;
};

it('refuses a class that nobody could attend or teach, and says what is in the way', async () => {
  const [first, ...others] = (await program()).filter(({ day }) => day === 'Monday');
  const second = others[0];
  if (!first || !second) throw new Error('The demo school has no classes on Monday.');
  const taken = await change(second, { time_start: first.time_start, time_end: first.time_end });
  expect(taken.status).toBe(422);
  expect(taken.errors?.time_start?.[0]).toContain(first.subject.name);
  expect((await change(second, { time_end: second.time_start })).errors).toHaveProperty('time_end');
  expect((await change(second, { teacher_id: 0 })).errors).toHaveProperty('teacher_id');
  const asTeacher = await school.signIn('teacher');
  expect((await asTeacher('POST', '/tavrel/class-program/schedules', bodyOf(first))).status).toBe(403);
  expect(await program()).toHaveLength(40);
});

/** Another teacher of Science. */
const addTeacher = () =>
  school.server.db.run(
    `INSERT INTO teachers (school_id, firstname, lastname, subject_area, program_pool)
     VALUES (1, 'Liza', 'Abueva', 'Science', 'jhs')`,
  ).id;
const scienceWeek = async () => (await program()).filter(({ subject }) => subject.name === 'Science 7');
/** Whose class record has the scores of the term. */
const recordKeepers = (subject: number | undefined) =>
  school.server.db.all<{ teacher_id: number }>(
    `SELECT DISTINCT l.teacher_id FROM grade_items i JOIN teaching_loads l ON l.id = i.load_id
     WHERE l.section_id = ? AND l.subject_id = ? AND i.period = 2`,
    [section, subject ?? 0],
  );

const held = ([first]: Entry[]) => {
  const coverage = { schedule_id: first?.id ?? 0, start: '2026-09-14', end: '2026-10-06' };
  const own = { id: section, school_id: 1, school_year_id: 2 };
  return meetingsHeld(school.server.db, own, coverage, new Date('2026-10-06T09:05:00+08:00')).held;
};

it('moves a class to another hour or a later first day, and leaves last month as it was', async () => {
  const report = async () =>
    (await asPrincipal('GET', `/tavrel/attendance/sf2?section_id=${section}&month=2026-09&cumulative=0`))
      .data;
  const periodsOn = async (date: string) => {
    const path = `/tavrel/attendance/daily?section_id=${section}&date=${date}`;
    const { schedules } = (await asPrincipal('GET', path)).data;
    return schedules.map(({ time_start }: Entry) => time_start);
  };
  const before = await report();
  const meetings = held(await scienceWeek());
  const mondays = (await program()).filter(({ day }) => day === 'Monday');
  const [science, ...others] = mondays;
  if (!science) throw new Error('The demo school has no classes on Monday.');
  const later = { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' };
  await change(science, later);
  // The reply was lost, and the form is sent again.
  expect((await change(science, later)).status).toBe(200);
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
  school.server.db.run('DELETE FROM attendance_marks WHERE schedule_id = ?', [former.id]);
  const teacher_id = addTeacher();
  await change(former, { teacher_id, effective_start: '2026-10-19' });
  expect((await scienceWeek()).filter(({ day }) => day === 'Monday')).toMatchObject([
    { teacher_id: former.teacher_id, effective_end: '2026-10-18' },
    { teacher_id, effective_start: '2026-10-19' },
  ]);
  for (const entry of await scienceWeek())
    if (entry.day !== 'Monday') await change(entry, { teacher_id, effective_start: '2026-10-19' });
  const chart = await asPrincipal('GET', `/tavrel/sections/${section}/organization-chart?term=2`);
  const teaching = chart.data.subject_teachers.map(({ id }: { id: number }) => id);
  expect(teaching).toEqual(expect.arrayContaining([former.teacher_id, teacher_id]));
});

it('moves a planned change with its first day: the class never meets twice or not at all', async () => {
  const hours = async (date: string) => {
    const path = `/tavrel/attendance/daily?section_id=${section}&date=${date}`;
    const { schedules } = (await asPrincipal('GET', path)).data;
    return schedules
      .filter(({ subject_name }: { subject_name: string }) => subject_name === 'Science 7')
      .map(({ time_start }: Entry) => time_start);
  };
  const science = async () => (await scienceWeek()).filter(({ day }) => day === 'Monday');
  const [former] = await science();
  if (!former) throw new Error('The demo school has no Science on Monday.');
  await change(former, { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' });
  const next = (await science())[1];
  if (!next) throw new Error('The change was not planned.');
  const weeks = async () => Promise.all(['2026-10-05', '2026-10-12', '2026-10-19', '2026-10-26'].map(hours));
  await change(next, { effective_start: '2026-10-26' });
  expect(await weeks()).toEqual([['07:30'], ['07:30'], ['07:30'], ['15:15']]);

  // Until then it can be held elsewhere.
  const elsewhere = { schedule_ids: [former.id], room: 'Garden' };
  const moved = await asPrincipal('PATCH', '/tavrel/class-program/schedules/location', elsewhere);
  expect(moved.data).toEqual({ updated: 1 });
  expect((await science()).map(({ room }) => room)).toEqual(['Garden', next.room]);

  await change(next, { effective_start: null });
  expect(await weeks()).toEqual([['07:30'], ['15:15'], ['15:15'], ['15:15']]);
});

it('gives a class to another teacher from today on; its past attendance stays, its scores go along', async () => {
  const { db } = school.server;
  const newTeacher = addTeacher();
  const week = await scienceWeek();
  const former = week[0]?.teacher_id;
  const marks = () =>
    db.get(
      `SELECT COUNT(*) AS n FROM attendance_marks m JOIN schedule_entries e ON e.id = m.schedule_id
       WHERE e.section_id = ? AND e.teacher_id = ?`,
      [section, former ?? 0],
    );
  const before = { marks: marks(), held: held(week) };
  for (const entry of week) {
    const found = await suggest(entry, `&exclude_schedule_id=${entry.id}`);
    const { teacher_id, time_start, time_end } = found.find((one: Entry) => one.teacher_id === newTeacher);
    expect(time_start).toBe(entry.time_start);
    expect(await change(entry, { teacher_id, time_start, time_end })).toMatchObject({ status: 200 });
  }
  const after = await scienceWeek();
  expect(after).toHaveLength(week.length);
  expect(after.every(({ teacher_id }) => teacher_id === newTeacher)).toBe(true);
  expect({ marks: marks(), held: held(after) }).toEqual(before);
  expect(before.held).toBeGreaterThan(0);
  expect(recordKeepers(week[0]?.subject.id)).toEqual([{ teacher_id: newTeacher }]);
});

it('suggests whoever has the class already, else teachers with few hours', async () => {
  const [entry] = await scienceWeek();
  if (!entry) throw new Error('The demo section has no Science.');
  const newTeacher = addTeacher();
  expect((await suggest(entry))[0].teacher_id).toBe(entry.teacher_id);
  for (const { id } of await scienceWeek()) {
    school.server.db.run("UPDATE schedule_entries SET archived_on = '2026-10-05' WHERE id = ?", [id]);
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
  await change(monday, {});
  expect(await news(asTeacher)).toEqual([]);

  await change(monday, { time_start: '16:00', time_end: '16:45' });
  expect(await news(asTeacher)).toEqual([expect.stringContaining('Monday 16:00–16:45')]);
  const movedOnce = (await scienceWeek()).find(({ day }) => day === 'Monday') ?? monday;
  await change(movedOnce, { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' });
  const moved = expect.stringMatching(/^Changed [^;]* Monday 15:15–16:00, .*from Oct 19, 2026$/);
  expect(await news(asTeacher)).toEqual([moved]);

  const teacher_id = addTeacher();
  school.server.db.run("UPDATE users SET teacher_id = ? WHERE username = 'adviser'", [teacher_id]);
  const asSuccessor = await school.signIn('adviser');
  for (const entry of [tuesday, ...others]) await change(entry, { teacher_id });
  expect(await news(asTeacher)).toEqual([expect.stringMatching(/^No longer .* Tuesday .* Friday /), moved]);
  expect(await news(asSuccessor)).toEqual([expect.stringMatching(/^New .* Tuesday .* Friday /)]);
});

it('gives the scores also to a teacher whose classes are archived and added anew', async () => {
  const week = await scienceWeek();
  const teacher_id = addTeacher();
  for (const { id } of week) await asPrincipal('DELETE', `/tavrel/class-program/schedules/${id}`);
  for (const entry of week) {
    await asPrincipal('POST', '/tavrel/class-program/schedules', { ...bodyOf(entry), teacher_id });
  }
  expect(recordKeepers(week[0]?.subject.id)).toEqual([{ teacher_id }]);
  const asked = `/tavrel/attendance/daily?section_id=${section}&date=2026-09-28`;
  // The new classes don't stand beside the former ones on the days before.
  expect((await asPrincipal('GET', asked)).data.schedules).toHaveLength(8);
});

it('takes what the former teacher has marked without signal, also when the class is a colleague’s by then', async () => {
  const asTeacher = await school.signIn('teacher');
  const teacher_id = addTeacher();
  const today = (await scienceWeek()).find(({ day }) => day === 'Tuesday');
  for (const term of [1, 2, 3]) {
    const own = (await program(term)).filter(({ subject }) => subject.name === 'Science 7');
    for (const entry of own) await change(entry, { teacher_id });
  }
  const { db } = school.server;
  db.run("DELETE FROM attendance_marks WHERE schedule_id = ? AND date = '2026-10-06'", [today?.id ?? 0]);
  const learner = db.get<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [
    section,
  ]);
  const sent = await asTeacher('PUT', '/tavrel/attendance/daily', {
    section_id: section,
    date: '2026-10-06',
    class_schedule_id: today?.id,
    records: [{ student_id: learner?.id, status: 'late', recorded_at: '2026-10-06T07:50:00+08:00' }],
  });
  expect(sent.data).toMatchObject({ stored: 1 });
});

it('takes a check-in from a device that knows the class as it was the day before', async () => {
  const wednesday = (await scienceWeek()).find(({ day }) => day === 'Wednesday');
  if (!wednesday) throw new Error('The demo section has no Science on Wednesday.');
  await change(wednesday, { teacher_id: addTeacher() });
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
  const retires = { employment_status: 'retired', employment_status_date: '2026-11-03' };
  await asPrincipal('PUT', `/tavrel/teachers/${entry.teacher_id}`, retires);
  expect((await change(entry, { room: 'Garden' })).status).toBe(200);
  const { data } = await asPrincipal('GET', `/tavrel/class-program/sections/${section}?period=2`);
  const known = data.references.teachers.find(({ id }: Entry) => id === entry.teacher_id);
  expect(known).toMatchObject({ level_groups: [] });
});

it('replaces a teacher who has left without asking about a change that nobody made', async () => {
  const teacher_id = addTeacher();
  const [first] = await scienceWeek();
  school.server.db.run(
    "UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-10-01' WHERE id = ?",
    [first?.teacher_id ?? 0],
  );
  const [entry] = await scienceWeek();
  if (!entry) throw new Error('The class is gone with its teacher.');
  expect(entry.teacher_id).toBeNull();
  const path = `/tavrel/class-program/schedules/${entry.id}`;
  const body = { ...bodyOf(entry), teacher_id };
  expect(await asPrincipal('PUT', path, body, formerValues(bodyOf(entry)))).toMatchObject({ status: 200 });
});

it('changes a subject in all the terms in which it is offered, and in no other', async () => {
  const entry = (await program()).find(({ offered_terms }) => offered_terms.length === 3);
  if (!entry) throw new Error('No subject of the demo section is offered in three terms.');
  await change(entry, { room: 'Garden', offered_terms: entry.offered_terms });
  const rooms = async (term: number) => (await program(term)).filter(({ room }) => room === 'Garden').length;
  expect([await rooms(1), await rooms(2), await rooms(3)]).toEqual([1, 1, 1]);
  const moved = (await program()).find(({ room }) => room === 'Garden');
  if (moved) await change(moved, { room: 'Stage', offered_terms: [2, 3] });
  expect((await program(1)).length).toBe(39);

  // In another term the class has an hour and a last day of its own.
  const { db } = school.server;
  const own = { time_start: '16:00', time_end: '16:45', effective_end: '2027-02-26' };
  const last = (await program(3)).find(({ room }) => room === 'Stage');
  db.run(
    'UPDATE schedule_entries SET time_start = :time_start, time_end = :time_end, effective_end = :effective_end WHERE id = :id',
    { ...own, id: last?.id ?? 0 },
  );
  if (moved) await change(moved, { room: 'Garden', offered_terms: [2, 3] });
  expect(await program(3)).toContainEqual(expect.objectContaining({ ...own, room: 'Garden' }));
});

it('plans a subject over several days, and moves only those that are taken', async () => {
  const [entry] = (await program()).filter(({ subject }) => subject.name === 'Science 7');
  if (!entry) throw new Error('The demo section has no Science.');
  const { db } = school.server;
  db.run('DELETE FROM schedule_entries WHERE section_id = ? AND term = 3 AND subject_id = ? AND day <> ?', [
    section,
    entry.subject.id,
    'Monday',
  ]);
  db.run(
    "UPDATE schedule_entries SET time_start = '15:15', time_end = '16:00' WHERE section_id = ? AND term = 3 AND day = 'Friday' AND time_start = '07:30'",
    [section],
  );
  const planned = await asPrincipal('PUT', '/tavrel/class-program/subject-plan', {
    ...bodyOf(entry),
    semester: 3,
    days: ['Monday', 'Tuesday', 'Friday'],
    auto_arrange: true,
  });
  expect(planned).toMatchObject({ status: 200 });
  const week = (await program(3)).filter(({ subject }) => subject.id === entry.subject.id);
  expect(week.map(({ day }) => day).sort()).toEqual(['Friday', 'Monday', 'Tuesday']);
  const conflicts = await asPrincipal('GET', '/tavrel/class-program/conflicts?semester=3');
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
  await asPrincipal('POST', '/tavrel/class-program/staffing-alerts', need);
  expect(notices()).toBe(told);
});

it('gives nobody two classes at once until a planned change', async () => {
  const former = (await scienceWeek()).find(({ day }) => day === 'Monday');
  if (!former) throw new Error('The demo school has no Science on Monday.');
  const teaching = (await asPrincipal('GET', `/tavrel/class-program/teachers/${former.teacher_id}?period=2`))
    .data.entries as Entry[];
  const other = teaching.find(({ day, section_id }) => day === 'Monday' && section_id !== section);
  if (!other) throw new Error('The teacher of Science has no other class on Monday.');
  school.server.db.run('DELETE FROM schedule_entries WHERE section_id = ? AND time_start = ?', [
    other.section_id,
    former.time_start,
  ]);
  const later = { effective_start: '2026-10-19' };
  await change(former, { time_start: '15:15', time_end: '16:00', ...later });
  const hour = { time_start: former.time_start, time_end: former.time_end };
  const refused = await change(other, hour);
  expect(refused.errors?.teacher_id?.[0]).toContain('07:30–08:15, until Oct 18, 2026');
  expect((await change(other, { ...hour, ...later })).status).toBe(200);
});

it('changes the class that goes on until a planned change, and lets it go on when that is called off', async () => {
  const science = async () =>
    (await scienceWeek()).filter(({ day }) => day === 'Monday') as (Entry & {
      effective_end: string | null;
    })[];
  const [former] = await science();
  if (!former) throw new Error('The demo school has no Science on Monday.');
  await change(former, { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' });
  const [present, next] = await science();
  if (!present || !next) throw new Error('The change was not planned.');
  const edit = (changes: object) => {
    const { offered_terms, effective_end } = present;
    const shown = { ...bodyOf(present), offered_terms, effective_start: null, effective_end };
    const path = `/tavrel/class-program/schedules/${present.id}`;
    return asPrincipal('PUT', path, { ...shown, ...changes }, formerValues(shown));
  };
  await edit({ room: 'Garden' });
  expect((await science()).map(({ room }) => room)).toEqual(['Garden', next.room]);
  expect((await edit({ effective_end: '2026-10-25' })).errors).toHaveProperty('effective_end');
  await asPrincipal('DELETE', `/tavrel/class-program/schedules/${next.id}`);
  expect(await science()).toMatchObject([{ id: present.id, room: 'Garden', effective_end: null }]);
});

it('keeps a planned change in step with a class that moves before it', async () => {
  const science = async () => (await scienceWeek()).filter(({ day }) => day === 'Monday');
  const [former] = await science();
  if (!former) throw new Error('The demo school has no Science on Monday.');
  const planned = { time_start: '15:15', time_end: '16:00', effective_start: '2026-10-19' };
  await change(former, planned);
  const [, next] = await science();
  if (!next) throw new Error('The change was not planned.');
  await change(former, { time_start: '16:00', time_end: '16:45', effective_end: '2026-10-18' });
  await change(next, { effective_start: '2026-10-26' });
  expect(await science()).toMatchObject([
    { time_start: '15:15', effective_start: '2026-10-26' },
    { time_start: '16:00', effective_end: '2026-10-25' },
  ]);
  await asPrincipal('DELETE', `/tavrel/class-program/schedules/${next.id}`);
  expect(await science()).toMatchObject([{ time_start: '16:00', effective_end: null }]);
});

const days = { effective_start: '2026-10-12', effective_end: '2026-10-16' };
const mondayScience = async () => (await scienceWeek()).filter(({ day }) => day === 'Monday');

it('gives a class to a substitute for some days; before and after them it is the teacher’s', async () => {
  const [own] = await mondayScience();
  if (!own) throw new Error('The demo school has no Science on Monday.');
  const { db } = school.server;
  db.run("UPDATE schedule_entries SET added_on = '2026-08-03' WHERE id = ?", [own.id]);
  const teacher_id = addTeacher();
  const ill = { teacher_id, ...days, offered_terms: own.offered_terms };
  const shown = {
    ...bodyOf(own),
    effective_start: null,
    effective_end: null,
    offered_terms: own.offered_terms,
  };
  const send = () => {
    const path = `/tavrel/class-program/schedules/${own.id}`;
    return asPrincipal('PUT', path, { ...shown, ...ill }, formerValues(shown));
  };
  const figures = async () =>
    (await asPrincipal('GET', `/tavrel/class-program/teachers/${own.teacher_id}?period=2`)).data.stats;
  const usual = await figures();
  expect((await send()).message).toContain('From Oct 17, 2026 on, the class is as it was before.');
  expect(await figures()).toEqual(usual);
  // The reply was lost, and the form is sent again.
  expect((await send()).status).toBe(200);
  const weeks = [
    { teacher_id: own.teacher_id, effective_end: '2026-10-11' },
    { teacher_id, ...days },
    { teacher_id: own.teacher_id, effective_start: '2026-10-17', effective_end: null },
  ];
  expect(await mondayScience()).toMatchObject(weeks);
  const stored = 'SELECT DISTINCT added_on FROM schedule_entries WHERE teacher_id = ? OR follows IS NOT NULL';
  expect(db.all(stored, [teacher_id])).toEqual([{ added_on: '2026-08-03' }]);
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
  expect(resumed).toMatchObject([{ id: own.id, effective_end: '2026-10-16' }, weeks[2]]);
});

it.each([
  ['until today', '2026-10-21', '2026-10-22'],
  ['until yesterday', '2026-10-20', '2026-10-21'],
  ['by taking the substitute out of the program', null, '2026-10-21'],
])('gives a class back before the days of a substitute are over, %s', async (_, effective_end, since) => {
  const [own] = await mondayScience();
  if (!own) throw new Error('The demo school has no Science on Monday.');
  const ill = { effective_start: '2026-10-12', effective_end: '2026-10-30' };
  await change(own, { teacher_id: addTeacher(), ...ill });
  const [, substitute] = await mondayScience();
  if (!substitute) throw new Error('The substitute has no class.');
  school.server.clock.set('2026-10-21T07:00:00+08:00');
  asPrincipal = await school.signIn('principal');
  const path = `/tavrel/class-program/schedules/${substitute.id}`;
  const shown = { ...bodyOf(substitute), ...ill };
  const ended = effective_end
    ? await asPrincipal('PUT', path, { ...shown, effective_end }, formerValues(shown))
    : await asPrincipal('DELETE', path);
  expect(ended.status).toBe(200);
  const back = { teacher_id: own.teacher_id, effective_start: since, effective_end: null };
  expect((await mondayScience()).at(-1)).toMatchObject(back);
});

it('moves a class to another room or hour for some days, and ends it when only a last day is given', async () => {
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
  await change(friday, { effective_end: '2026-10-16' });
  expect(await of('Friday')).toMatchObject([{ id: friday.id, effective_end: '2026-10-16' }]);
});

it('changes and ends a class that a substitute interrupts as one', async () => {
  const [own] = await mondayScience();
  if (!own) throw new Error('The demo school has no Science on Monday.');
  const path = `/tavrel/class-program/schedules/${own.id}`;
  const shown = { ...bodyOf(own), effective_start: null, effective_end: null };
  const edit = (changes: object, before = shown) =>
    asPrincipal('PUT', path, { ...before, ...changes }, formerValues(before));
  const teacher_id = addTeacher();
  const rooms = async () => (await mondayScience()).map(({ room }) => room);
  await edit({ teacher_id, ...days });
  // So the form shows the dates with which it is told from that of one part.
  const whole = { effective_start: null, effective_end: null };
  expect((await mondayScience()).map(({ class_dates }) => class_dates)).toEqual([whole, undefined, whole]);
  expect((await edit({ room: 'Garden' })).status).toBe(200);
  expect(await rooms()).toEqual(['Garden', own.room, 'Garden']);
  const subject = { ...shown, room: 'Library', days: ['Monday'], auto_arrange: true };
  await asPrincipal('PUT', '/tavrel/class-program/subject-plan', subject);
  expect(await rooms()).toEqual(['Library', own.room, 'Library']);
  await asPrincipal('PATCH', '/tavrel/class-program/schedules/location', {
    schedule_ids: [own.id],
    room: 'Stage',
  });
  expect(await rooms()).toEqual(['Stage', own.room, 'Stage']);

  // The teacher is ill again.
  const again = { teacher_id, effective_start: '2026-11-09', effective_end: '2026-11-13' };
  expect((await edit(again, { ...shown, room: 'Stage' })).status).toBe(200);
  const weeks = (await mondayScience()).map((one) => [one.teacher_id, one.effective_start]);
  expect(weeks).toEqual([
    [own.teacher_id, null],
    [teacher_id, '2026-10-12'],
    [own.teacher_id, '2026-10-17'],
    [teacher_id, '2026-11-09'],
    [own.teacher_id, '2026-11-14'],
  ]);
  await asPrincipal('DELETE', path);
  expect(await mondayScience()).toMatchObject([
    { teacher_id, ...days },
    { teacher_id, effective_end: '2026-11-13' },
  ]);
});

it('moves a substitute’s days of a class that ends before them to the day given', async () => {
  const [own] = await mondayScience();
  if (!own) throw new Error('The demo school has no Science on Monday.');
  const ill = { effective_start: '2026-11-23', effective_end: '2026-12-04' };
  await change(own, { teacher_id: addTeacher(), ...ill });
  const shown = { ...bodyOf(own), effective_start: null, effective_end: null };
  const path = '/tavrel/class-program/schedules';
  const ending = { ...shown, effective_end: '2026-10-26' };
  await asPrincipal('PUT', `${path}/${own.id}`, ending, formerValues(shown));
  const substitute = (await mondayScience()).at(-1);
  if (!substitute) throw new Error('The substitute has no class.');
  const hour = { time_start: '17:00', time_end: '17:45', effective_start: '2026-11-16' };
  await change(substitute, { ...ill, ...hour });
  expect((await mondayScience()).at(-1)).toMatchObject(hour);
});

it('leaves the days before a later change as they are, also between it and a substitute’s', async () => {
  const [own] = await mondayScience();
  if (!own) throw new Error('The demo school has no Science on Monday.');
  const path = `/tavrel/class-program/schedules/${own.id}`;
  const shown = { ...bodyOf(own), effective_start: null, effective_end: null };
  const edit = (changes: object) => asPrincipal('PUT', path, { ...shown, ...changes }, formerValues(shown));
  const teacher_id = addTeacher();
  await edit({ teacher_id, ...days });
  await edit({ room: 'Garden', effective_start: '2026-11-02' });
  expect(await mondayScience()).toMatchObject([
    { room: own.room, effective_end: '2026-10-11' },
    { teacher_id, ...days },
    { room: own.room, effective_start: '2026-10-17', effective_end: '2026-11-01' },
    { room: 'Garden', effective_start: '2026-11-02', effective_end: null },
  ]);
  const [, substitute] = await mondayScience();
  if (!substitute) throw new Error('The substitute has no class.');
  const hour = { time_start: '16:00', time_end: '16:45' };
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
  const science = async () =>
    (await program(3)).filter(({ day, subject }) => day === 'Monday' && subject.name === 'Science 7');
  const [own] = await science();
  if (!own) throw new Error('The demo school has no Science on Monday.');
  const teacher_id = addTeacher();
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

it('keeps a class to the dates that it is given alone, around the days of a substitute too', async () => {
  const [own] = await mondayScience();
  if (!own) throw new Error('The demo school has no Science on Monday.');
  const path = '/tavrel/class-program/schedules';
  const whole = { ...bodyOf(own), effective_start: null, effective_end: null };
  const edit = (id: number | undefined, shown: object, changes: object) =>
    asPrincipal('PUT', `${path}/${id}`, { ...shown, ...changes }, formerValues(shown));
  const teacher_id = addTeacher();
  await edit(own.id, whole, { teacher_id, ...days });
  await edit(own.id, whole, { effective_end: '2026-10-11' });
  const [, substitute] = await mondayScience();
  await asPrincipal('DELETE', `${path}/${substitute?.id}`);
  expect(await mondayScience()).toMatchObject([{ id: own.id, effective_end: '2026-10-11' }]);

  const tuesdayScience = async () => (await scienceWeek()).filter(({ day }) => day === 'Tuesday');
  const [tuesday] = await tuesdayScience();
  if (!tuesday) throw new Error('The demo school has no Science on Tuesday.');
  const shown = { ...bodyOf(tuesday), effective_start: null, effective_end: null };
  await edit(tuesday.id, shown, { teacher_id, ...days });
  await edit(tuesday.id, shown, { effective_start: '2026-11-03' });
  const later = { teacher_id: tuesday.teacher_id, effective_start: '2026-11-03', effective_end: null };
  expect((await tuesdayScience()).slice(-2)).toMatchObject([{ teacher_id, ...days }, later]);

  // Nor does a substitute who was called off come back.
  const thursdayScience = async () => (await scienceWeek()).filter(({ day }) => day === 'Thursday');
  const [thursday] = await thursdayScience();
  if (!thursday) throw new Error('The demo school has no Science on Thursday.');
  const usual = { ...bodyOf(thursday), effective_start: null, effective_end: null };
  await edit(thursday.id, usual, { teacher_id, ...days });
  await asPrincipal('DELETE', `${path}/${(await thursdayScience())[1]?.id}`);
  await edit(thursday.id, usual, { effective_start: '2026-11-05' });
  expect(await thursdayScience()).toMatchObject([{ effective_start: '2026-11-05', effective_end: null }]);

  const wednesdayScience = async () => (await scienceWeek()).filter(({ day }) => day === 'Wednesday');
  const [wednesday] = await wednesdayScience();
  if (wednesday) await change(wednesday, { effective_start: '2026-11-04' });
  expect(await wednesdayScience()).toMatchObject([{ effective_start: '2026-11-04' }]);
});

it('gives a class back after the first of two substitutions when that takes longer', async () => {
  const [own] = await mondayScience();
  if (!own) throw new Error('The demo school has no Science on Monday.');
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
  const back = { teacher_id: own.teacher_id, effective_start: '2026-10-24', effective_end: '2026-11-08' };
  expect((await mondayScience())[2]).toMatchObject(back);
});

it('begins a class that is entered anew after the last day of the one that had its hour', async () => {
  const [own] = await mondayScience();
  if (!own) throw new Error('The demo school has no Science on Monday.');
  school.server.db.run("UPDATE schedule_entries SET effective_end = '2026-10-02' WHERE id = ?", [own.id]);
  await asPrincipal('POST', '/tavrel/class-program/schedules', bodyOf(own));
  expect((await mondayScience()).at(-1)).toMatchObject({ effective_start: '2026-10-03' });
});
