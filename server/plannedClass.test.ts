/*
 * Checks what the server tells different people while some days of a class are given to a
 * substitute. Every test starts with a new school and one more teacher, plans changes as the
 * principal, and reads the pages as the people concerned, often after moving the server's clock.
 * `plan` goes through the same route as the office's page, while `hoursOf` reads the schedule rows
 * straight from the database. Planning can leave several rows for one weekday, so a test either
 * keeps the rows it read beforehand or looks for the right one again.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool, type Send } from './testSchool.ts';

/**
 * These three are set anew before each test, so no plan, clock or notice carries over into the
 * next one.
 */
let school: ReturnType<typeof openTestSchool>;
let office: Send;
let substitute: number;
beforeEach(async () => {
  school = openTestSchool();
  office = await school.signIn('principal');
  const { db } = school.server;
  // The substitute needs both a teacher's record, which hours refer to, and an account, which can
  // sign in. `substitute` holds the id of the teacher's record and not that of the account.
  substitute = db.run(
    "INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, 'Liza', 'Abueva')",
  ).id;
  // Copying the row of `teacher` gives the new account the same password, role and school and the
  // accepted privacy notice. Only the username, the name and the teacher's record differ.
  db.run(
    `INSERT INTO users (username, password_hash, firstname, lastname, role, school_id, teacher_id, privacy_accepted_at)
     SELECT 'substitute', password_hash, 'Liza', 'Abueva', role, school_id, ?, privacy_accepted_at
     FROM users WHERE username = 'teacher'`,
    [substitute],
  );
});
afterEach(() => school.server.close());

/**
 * Only the columns that the tests use by name; the rows hold all of `schedule_entries`, and `plan`
 * sends these along.
 */
type Hour = {
  id: number;
  section_id: number;
  subject_id: number;
  teacher_id: number;
  term: number;
  day: string;
  room: string;
};
/** The hours of Science 7 in Sampaguita, as the program has them at first. */
const hoursOf = (term = 2) =>
  school.server.db.all<Hour>(
    `SELECT e.* FROM schedule_entries e JOIN sections s ON s.id = e.section_id JOIN subjects b ON b.id = e.subject_id
     WHERE s.section_name = 'Sampaguita' AND b.name = 'Science 7' AND e.term = ? ORDER BY e.id`,
    [term],
  );
/**
 * Sends the whole hour with some fields replaced. The route calls the term `semester` and the day
 * `day_of_week`, so both are added under these names, and `change` comes last to win over the old
 * values. `toEqual` ignores undefined properties, so a reply without `errors` passes, and one with
 * errors shows them in the failure.
 */
async function plan(hour: Hour | undefined, change: object) {
  const body = { ...hour, semester: hour?.term, day_of_week: hour?.day, ...change };
  const { status, errors } = await office('PUT', `/tavrel/class-program/schedules/${hour?.id}`, body);
  expect({ status, errors }).toEqual({ status: 200 });
}
/**
 * Monday to Friday, so each weekday of the class occurs exactly once in it.
 */
const week = { effective_start: '2026-10-12', effective_end: '2026-10-16' };

/** What pages say of the class at the moment. */
async function pages(section: number) {
  // Unpacks the `data` of a reply; the sender decides whose view is read.
  const read = async (send: Send, path: string) => (await send('GET', `/tavrel${path}`)).data;
  const teacher = await school.signIn('teacher');
  const { scoped_sections, scoped_rooms, metrics } = await read(office, '/dashboard');
  const room = school.server.db.get<{ id: number }>("SELECT id FROM rooms WHERE room_name = 'Room 101'");
  const chart = await read(office, `/sections/${section}/organization-chart?term=2`);
  // This path has no `/tavrel` in front, so it can't go through `read`.
  const { schedules } = (await office('GET', '/anecdotal/options')).data;
  return {
    section: scoped_sections.find(({ name }: { name: string }) => name === 'Sampaguita'),
    rooms: scoped_rooms,
    waiting: metrics.pending_grades,
    classesInRoom: (await read(office, `/rooms/${room?.id}/occupancy`)).summary.scheduled_classes,
    teachers: chart.subject_teachers.map(({ name }: { name: string }) => name),
    periods: schedules.filter(({ section_id, term }: Hour) => section_id === section && term === 2).length,
    ownClasses: (await read(teacher, '/class-program/my-review')).entries.length,
  };
}

it('shows a class once, with the teacher and room of today, whatever is planned for it', async () => {
  // The rows are read before anything is planned. `hours[0]` is the Monday hour, as the end of
  // this test shows, and its section serves for all pages.
  const hours = hoursOf();
  const section = hours[0]?.section_id ?? 0;
  const before = await pages(section);
  await plan(hours[0], { ...week, teacher_id: substitute, room: 'Library' });
  // This change has a start and no end, unlike the week above, so both forms of a plan are waiting
  // when the pages are compared.
  await plan(hours[2], { effective_start: '2026-11-02', teacher_id: substitute });
  // Nothing has begun yet, so each count must be the same as before. A page that counted the
  // planned rows too would show the class twice here.
  expect(await pages(section)).toEqual(before);

  // Monday morning of the planned week; the change from November is still to come.
  school.server.clock.set('2026-10-12T07:00:00+08:00');
  office = await school.signIn('principal');
  const during = await pages(section);
  // One hour has gone to the Library and to the substitute, so Room 101 and the teacher each have
  // one less. The number of periods stays, because the substitute's hour stands in place of the
  // teacher's and not beside it.
  expect(during).toMatchObject({
    waiting: before.waiting,
    classesInRoom: before.classesInRoom - 1,
    periods: before.periods,
    ownClasses: before.ownClasses - 1,
  });
  expect(during.section.teachers).toContain('Liza Abueva');
  const ofSubstitute = await (await school.signIn('substitute'))('GET', '/tavrel/class-program/my-review');
  // `toMatchObject` also compares the length of the array, so the substitute has this one hour and
  // no other.
  expect(ofSubstitute.data.entries).toMatchObject([{ day: 'Monday', room: 'Library' }]);
});

it('waits for one grade of each learner while a substitute has a single hour of the subject', async () => {
  const waiting = async (user: string) =>
    (await (await school.signIn(user))('GET', '/tavrel/dashboard')).data.metrics.pending_grades;
  // The count is taken before planning and must be above zero, or the comparison at the end would
  // hold for a page that counts nothing.
  const before = await waiting('adviser');
  expect(before).toBeGreaterThan(0);
  await plan(hoursOf()[0], { ...week, teacher_id: substitute });
  school.server.clock.set('2026-10-12T07:00:00+08:00');
  expect(await waiting('adviser')).toBe(before);
  // One of the subject's hours doesn't bring its grades along: they stay out of the substitute's
  // count and aren't added to the adviser's a second time.
  expect(await waiting('substitute')).toBe(0);
});

it('opens a class to a substitute until the last evening, and to its teacher all the time', async () => {
  const { db, clock } = school.server;
  const hours = hoursOf();
  const section = hours[0]?.section_id ?? 0;
  // Here every hour of the subject is handed over, so for that week the substitute has the whole
  // class and not a single period.
  for (const hour of hours) await plan(hour, { ...week, teacher_id: substitute });
  const learner = db.get<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [
    section,
  ])?.id;
  /** The class, the learner, the own record of the term. */
  const opens = async (user: string) => {
    // Signs in at each call, so each answer is given at the moment to which the clock was set just
    // before.
    const send = await school.signIn(user);
    const { data } = (await send('GET', '/tavrel/loads?requested_period=2')).data;
    return [
      (await send('GET', `/tavrel/attendance/daily?section_id=${section}`)).status === 200,
      (await send('GET', `/tavrel/students/${learner}`)).status === 200,
      data.some((load: { section: { name: string } }) => load.section.name === 'Sampaguita'),
    ];
  };
  const found = [];
  // Some days ahead, the first morning, the last evening and the morning after. The offset is
  // written out, so the date doesn't depend on the time zone of the machine.
  for (const moment of ['2026-10-06T09:00', '2026-10-12T09:00', '2026-10-16T21:00', '2026-10-17T06:00']) {
    clock.set(`${moment}:00+08:00`);
    found.push([moment, await opens('substitute'), await opens('teacher')]);
  }
  // The substitute can open the class and the learner before the week begins, but the record of
  // the term only from 12 to 16 October. The teacher keeps the class and the learner throughout
  // and lacks the record for just those days. On the evening of the 16th nothing has changed yet;
  // by six the next morning the substitute has lost all three.
  expect(found).toEqual([
    ['2026-10-06T09:00', [true, true, false], [true, true, true]],
    ['2026-10-12T09:00', [true, true, true], [true, true, false]],
    ['2026-10-16T21:00', [true, true, true], [true, true, false]],
    ['2026-10-17T06:00', [false, false, false], [true, true, true]],
  ]);

  // What was marked in these days may still wait on a device, which knows the class by its former id.
  const late = async (user: string) => {
    // The clock still stands at 17 October, when the class is already closed to the substitute.
    // What counts is the date of the mark, Tuesday the 13th, and `hours[1]` holds the id that the
    // hour had before the week was planned.
    const records = [{ student_id: learner, status: 'absent' }];
    const body = { section_id: section, date: '2026-10-13', class_schedule_id: hours[1]?.id, records };
    const { status, message } = await (await school.signIn(user))('PUT', '/tavrel/attendance/daily', body);
    // Gives true or the message of the refusal, so that a failing comparison shows why it was
    // refused.
    return status === 200 || message;
  };
  expect(await late('substitute')).toBe(true);
  expect(await late('teacher')).toBe('You may record the attendance of your own periods only.');
});

it('has one class record of the subject for learners too, before a substitute or the teacher has looked', async () => {
  for (const hour of hoursOf()) await plan(hour, { ...week, teacher_id: substitute });
  // Names the teacher on each record of this subject in this class. A second record beside the
  // substitute's would make the list longer and fail the comparison.
  const records = async (user: string) => {
    const { data } = (await (await school.signIn(user))('GET', '/tavrel/loads?requested_period=2')).data;
    const own = data.filter(
      ({ section, subject }: { section: { name: string }; subject: { name: string } }) =>
        section.name === 'Sampaguita' && subject.name === 'Science 7',
    );
    return own.map(({ teacher }: { teacher: string }) => teacher);
  };
  school.server.clock.set('2026-10-12T07:00:00+08:00');
  const { metrics } = (await (await school.signIn('substitute'))('GET', '/tavrel/dashboard')).data;
  // One load in all, and as many grades waiting as there are learners: the several hours of the
  // subject don't multiply either number.
  expect(metrics).toMatchObject({ teaching_loads: 1, pending_grades: metrics.learners });
  school.server.clock.set('2026-10-13T07:00:00+08:00');
  // On this day neither the substitute nor the teacher has asked for the loads yet, so the record
  // can't depend on their visit.
  expect([await records('learner'), await records('principal')]).toEqual([['Liza Abueva'], ['Liza Abueva']]);
  school.server.clock.set('2026-10-19T07:00:00+08:00');
  // The Monday after the week: again one record, now under its regular teacher.
  expect(await records('adviser')).toEqual(['Jose Rafael I. Santiago']);
});

it('tells a substitute and the teacher what is still planned, however often that has changed', async () => {
  /** What unread notices say of the class, without its subject and term. */
  const news = async (user: string) => {
    // A message may list several hours, parted by "; Term 2, ". From each part only the text from
    // "Tuesday" on is kept, with the title up to " in " before it, so "Changed in your program"
    // becomes "Changed: Tuesday …". Parts about other days give nothing.
    const { items } = (await (await school.signIn(user))('GET', '/notifications?status=unread')).data;
    return items.flatMap(({ title, message }: { title: string; message: string }) =>
      message
        .split('; Term 2, ')
        .flatMap((one) => /Tuesday.*/.exec(one)?.map((text) => `${title.split(' in ')[0]}: ${text}`) ?? []),
    );
  };
  // Looked up afresh at each use, because a change may leave the substitute's Tuesday under
  // another id. Rows come in the order of their ids, so the last match is the newest.
  const card = () =>
    hoursOf().findLast(({ day, teacher_id }) => day === 'Tuesday' && teacher_id === substitute);
  const tuesday = hoursOf()[1];
  await plan(tuesday, { ...week, teacher_id: substitute });
  // This changes the teacher's own hour without naming any days, and yet the substitute's Tuesday
  // moves to the afternoon with it.
  await plan(tuesday, { time_start: '16:00', time_end: '16:45' });
  // The days that this takes from the substitute have no Tuesday.
  await plan(card(), { ...week, effective_end: '2026-10-14' });
  const changed = 'Changed: Tuesday 4:00 PM–4:45 PM,';
  // Three changes leave one unread line with the hour as it is now. It still ends on 16 October,
  // since cutting off the 15th and 16th took no Tuesday away.
  expect(await news('substitute')).toEqual([
    `${changed} Science Laboratory, from Oct 12, 2026 to Oct 16, 2026`,
  ]);

  // Earlier releases told the hours so.
  school.server.db.run("UPDATE notifications SET body = replace(body, '4:00 PM–4:45 PM', '16:00–16:45')");
  // This adds a second Tuesday, the 20th, so the substitute's line has to change, also where the
  // unread one is worded in the older way.
  await plan(card(), { ...week, effective_end: '2026-10-23' });
  const location = { schedule_ids: [tuesday?.id], room: 'Garden', apply_to_all: true };
  await office('PATCH', '/tavrel/class-program/schedules/location', location);
  expect(await news('substitute')).toEqual([`${changed} Garden, from Oct 12, 2026 to Oct 23, 2026`]);
  // The teacher's hour as it now stands starts after the substitute's last day. The first loss
  // names the morning, because the hour was handed over before it moved. The second starts on 15
  // October: shortening the plan to the 14th had given the teacher the days from the 15th back,
  // and extending it to the 23rd took them again.
  expect(await news('teacher')).toEqual([
    `${changed} Garden, from Oct 24, 2026`,
    'No longer: Tuesday 7:30 AM–8:15 AM, Science Laboratory, from Oct 12, 2026 to Oct 16, 2026',
    'No longer: Tuesday 4:00 PM–4:45 PM, Science Laboratory, from Oct 15, 2026 to Oct 23, 2026',
  ]);
});

it('tells a substitute of what the teacher changes in the own program, and the teacher once what a colleague applies', async () => {
  const unread = async (user: string) => {
    const { items } = (await (await school.signIn(user))('GET', '/notifications?status=unread')).data;
    return items.map(({ title, message }: { title: string; message: string }) => `${title}: ${message}`);
  };
  // Skips the second row; Monday goes to the substitute, and Wednesday is the hour for which a
  // colleague has to make room.
  const [monday, , wednesday] = hoursOf();
  await plan(monday, { ...week, teacher_id: substitute });
  const review = '/tavrel/class-program/my-review';
  // The body of a wish, with the ids and names that the review route reads; `change` comes last
  // and wins over the hour's own values.
  const wish = (hour: Hour | undefined, change: object) => ({
    ...hour,
    schedule_id: hour?.id,
    semester: 2,
    day_of_week: hour?.day,
    ...change,
  });
  const asTeacher = await school.signIn('teacher');
  const later = { time_start: '15:15', time_end: '16:00' };
  // The teacher changes the regular hour and not the week of the substitute, who must hear of the
  // new time all the same, with the days from 12 to 16 October.
  expect((await asTeacher('POST', review, wish(monday, later))).message).toBe('Schedule saved.');
  expect((await unread('substitute')).join()).toContain(
    'Changed in your program: Science 7, Grade 7 Sampaguita: Term 2, Monday 3:15 PM–4:00 PM, Room 101, from Oct 12, 2026 to Oct 16, 2026',
  );

  // English of the adviser gives way to an hour of Science.
  const english = school.server.db.get<Hour & typeof later>(
    `SELECT e.* FROM schedule_entries e JOIN users u ON u.teacher_id = e.teacher_id AND u.username = 'adviser'
     WHERE e.section_id = ? AND e.term = 2 AND e.day = 'Wednesday'`,
    [wednesday?.section_id ?? 0],
  );
  const { time_start, time_end } = english ?? {};
  // The wished time is one at which the adviser teaches this class, so it becomes a request that
  // the adviser has to decide on.
  await asTeacher('POST', review, wish(wednesday, { time_start, time_end }));
  const asAdviser = await school.signIn('adviser');
  const [request] = (await asAdviser('GET', review)).data.requests;
  await asAdviser('POST', `${review}/${request.id}/decision`, { decision: 'approve' });
  // The agreement alone doesn't free the time. The English hour has to go first, or the request
  // couldn't be applied.
  await office('DELETE', `/tavrel/class-program/schedules/${english?.id}`);
  // Taken after the deletion and just before applying, so that the difference below holds only
  // what applying has told the teacher.
  const before = await unread('teacher');
  expect((await asAdviser('POST', `${review}/${request.id}/apply`)).status).toBe(200);
  const news = (await unread('teacher')).filter((one: string) => !before.includes(one));
  // The array has one expected entry, so a second notice about the same change would fail here.
  expect(news).toEqual([expect.stringMatching(/^Changed in your program: Science 7, .* Wednesday/)]);
});

it('finds a class whose teacher has left once, also behind the days of a substitute, and gives it the next one', async () => {
  const hours = hoursOf();
  await plan(hours[0], { ...week, teacher_id: substitute });
  // The teacher is found through the second hour, which the plan above hasn't touched.
  school.server.db.run(
    "UPDATE teachers SET employment_status = 'resigned' WHERE id = (SELECT teacher_id FROM schedule_entries WHERE id = ?)",
    [hours[1]?.id ?? 0],
  );
  // The issue is known by section, subject and term, so all hours of the class belong to one
  // issue, whoever teaches them on some days.
  const id = `load-${hours[0]?.section_id}-${hours[0]?.subject_id}-2`;
  const found = async () =>
    (await office('GET', '/tavrel/data-quality')).data.issues.find((one: { id: string }) => one.id === id);
  // The count is that of the hours before planning: the substitute's row for Monday adds no
  // record.
  expect(await found()).toMatchObject({ records: hours.length });
  school.server.clock.set('2026-10-12T07:00:00+08:00');
  office = await school.signIn('principal');
  // In the substitute's week the Monday hour is with somebody who hasn't left, but the class is
  // still found with all its hours.
  expect(await found()).toMatchObject({ records: hours.length });

  const path = `/tavrel/data-quality/issues/${id}/correction`;
  const { record } = (await office('GET', path)).data;
  const next = school.server.db.run(
    "INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, 'Ramon', 'Ilagan')",
  ).id;
  // The record is sent back as it was read, with only the teacher exchanged.
  expect((await office('PUT', path, { ...record, teacher_id: next })).status).toBe(200);
  expect(await found()).toBeUndefined();
  const teachers = school.server.db.all<{ teacher_id: number }>(
    "SELECT DISTINCT teacher_id FROM schedule_entries WHERE class_id = ? AND effective_end >= '2026-10-12'",
    [hours[0]?.id ?? 0],
  );
  // Giving the class to the next teacher must not overwrite the substitute's days. Rows whose end
  // is null don't pass the comparison in the query, so only those with a last day on or after 12
  // October are looked at.
  expect(teachers).toEqual([{ teacher_id: substitute }]);
});

it('keeps what a colleague has agreed to open while the office plans something else for the class', async () => {
  const asTeacher = await school.signIn('teacher');
  const asAdviser = await school.signIn('adviser');
  const review = '/tavrel/class-program/my-review';
  // Term 3 is used for both hours, so the wish and the colleague's hour lie in the same term.
  const monday = hoursOf(3)[0];
  const [taken] = school.server.db.all<Hour & { time_start: string; time_end: string }>(
    `SELECT e.* FROM schedule_entries e JOIN users u ON u.teacher_id = e.teacher_id AND u.username = 'adviser'
     WHERE e.section_id = ? AND e.term = 3 AND e.day = 'Tuesday'`,
    [monday?.section_id ?? 0],
  );
  const { day, time_start, time_end } = taken ?? {};
  // Asks to move the Monday hour to the day and time of the adviser's hour in the same class,
  // which needs the adviser's consent.
  const wish = { ...monday, schedule_id: monday?.id, semester: 3, day_of_week: day, time_start, time_end };
  await asTeacher('POST', review, wish);
  // The office changes another field of the same hour while the request is open. The request must
  // stay pending and usable, though the hour is no longer quite as it was when the teacher asked.
  await plan(monday, { room: 'Library' });
  const [request] = (await asAdviser('GET', review)).data.requests;
  expect(request).toMatchObject({ status: 'pending' });
  await asAdviser('POST', `${review}/${request.id}/decision`, { decision: 'approve' });
  // The hour is still the colleague's.
  expect((await asTeacher('POST', `${review}/${request.id}/apply`)).errors).toHaveProperty('time_start');
  await office('DELETE', `/tavrel/class-program/schedules/${taken?.id}`);
  // The same request goes through once the time is free: the failed attempt hasn't used it up.
  expect((await asTeacher('POST', `${review}/${request.id}/apply`)).status).toBe(200);
});

it('shows each class once in the day that a suggestion would change', async () => {
  const [monday] = hoursOf();
  // Monday now has an hour of the teacher and one of the substitute for the same class, which a
  // preview could mistake for two.
  await plan(monday, { ...week, teacher_id: substitute });
  const english = school.server.db.get<Hour>(
    `SELECT e.* FROM schedule_entries e JOIN subjects b ON b.id = e.subject_id
     WHERE e.section_id = ? AND b.name = 'English 7' AND e.term = 2 AND e.day = 'Monday'`,
    [monday?.section_id ?? 0],
  );
  const asked = `semester=2&section_id=${english?.section_id}&subject_id=${english?.subject_id}&day_of_week=Monday`;
  // Asks for other times for the English hour and excludes that hour itself, so that it doesn't
  // stand in its own way.
  const path = `/tavrel/class-program/suggestions?${asked}&duration_minutes=45&exclude_schedule_id=${english?.id}`;
  // Takes the first suggestion; with an empty list this line would throw.
  const [{ preview }] = (await office('GET', path)).data;
  for (const day of [preview.class_before, preview.class_after]) {
    expect(day.filter(({ subject }: { subject: string }) => subject === 'Science 7')).toHaveLength(1);
  }
});

it('lists two classes that are in each other’s way once, and remembers what was decided about them', async () => {
  const hours = hoursOf(3);
  const { db } = school.server;
  // Writes a second hour for the same class at the same time directly into the table, without
  // asking the route that plans hours.
  const double = db.run(
    `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end)
     SELECT section_id, subject_id, ?, term, day, time_start, time_end FROM schedule_entries WHERE id = ?`,
    [substitute, hours[0]?.id ?? 0],
  ).id;
  const conflicts = async () => {
    const { data } = await office('GET', '/tavrel/class-program/conflicts?semester=3');
    // Counts the conflicts that have the new hour on either side, as the order of the pair isn't
    // fixed here.
    return data.filter(({ a, b }: { a: Hour; b: Hour }) => a.id === double || b.id === double).length;
  };
  const cases = async () => {
    const found = (await office('GET', '/tavrel/reconciliation')).data.cases;
    return found.filter(({ title }: { title: string }) => title.startsWith('Sampaguita'));
  };
  expect([await conflicts(), (await cases()).length]).toEqual([1, 1]);
  // The decision is stored for the case as it stands now, with two records.
  await office('POST', `/tavrel/reconciliation/${(await cases())[0].id}`, {
    action: 'select_authoritative',
    authoritative_record_id: hours[0]?.id,
    reason: 'Both teach this hour together.',
  });
  // Splits off one week of the hour, which gives the table one more row at the same time of day.
  // The two classes must still make one conflict, and the case must keep its decision and its two
  // records.
  await plan(hours[0], { effective_start: '2027-01-18', effective_end: '2027-01-22', room: 'Library' });
  expect(await conflicts()).toBe(1);
  expect(await cases()).toMatchObject([{ status: 'resolved', records: 2 }]);
});
