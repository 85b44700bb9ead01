/*
 * Exercises class programs, teaching loads and the school calendar through the requests of
 * signed-in people, and the reading of coordinator designations through a direct call. Before each
 * test a school is opened, a principal and an adviser sign in, and the first advisory section of
 * that adviser becomes the section which the tests plan, close and mark. Most checks write through
 * one route and read the effect through another, such as a calendar event that shows in daily
 * attendance. Where no request is used to make a state, the tests write to the database or set the
 * server's clock, so those steps must come before the reads that depend on them.
 */
import { afterEach, beforeEach, describe, expect, it, test } from 'vitest';
import { coordinatedGrades } from '../../src/directory/appointments.ts';
import { openTestSchool, type Send } from '../testSchool.ts';
import { teachingLoads } from './loads.ts';

let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;
let asAdviser: Send;
let section: number;

beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
  asAdviser = await school.signIn('adviser');
  section = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
});
afterEach(() => school.server.close());

type Entry = { id: number; day: string; subject: { id: number }; teacher_id: number; room: string };

describe('a class program', () => {
  // The default sender is looked up at each call. It has no value yet while the tests are being
  // collected, because only the hook before each test signs the principal in.
  const program = async (send = asPrincipal) =>
    (await send('GET', `/tavrel/class-program/sections/${section}?period=2`)).data;

  it('has the whole week of the term, and is also that of its teachers', async () => {
    const { entries, days, references, can_manage } = await program();
    expect(entries).toHaveLength(40);
    expect(days).toHaveLength(5);
    expect(can_manage).toBe(true);
    // The teacher may also have classes in other sections, so the teacher's program has to contain
    // these entries but need not equal them.
    const own = entries.filter(({ teacher_id }: Entry) => teacher_id === entries[0].teacher_id);
    const teacher = (
      await asPrincipal('GET', `/tavrel/class-program/teachers/${entries[0].teacher_id}?period=2`)
    ).data;
    expect(teacher.entries).toEqual(expect.arrayContaining(own));
    expect(teacher.stats).toMatchObject({ schedule_entries: teacher.entries.length });
    expect(references.teachers[0]).toHaveProperty('employee_id');
    // The same program is open to a parent, but its list of teachers must then come without
    // employee numbers.
    const asParent = await school.signIn('parent');
    expect((await program(asParent)).references.teachers[0]).not.toHaveProperty('employee_id');
  });

  it('is without its teacher from the day on which the teacher leaves, but not in the terms before', async () => {
    const asTeacher = await school.signIn('teacher');
    const teacher = (await asTeacher('GET', '/context')).data.teacher.id;
    // Gives three facts for a term: how many entries the section has, whether any of them names
    // the teacher, and whether the teacher's own program has any.
    const classes = async (term: number) => {
      const { entries } = (
        await asPrincipal('GET', `/tavrel/class-program/sections/${section}?period=${term}`)
      ).data;
      const own = await asPrincipal('GET', `/tavrel/class-program/teachers/${teacher}?period=${term}`);
      const isOwn = ({ teacher_id }: Entry) => teacher_id === teacher;
      return [entries.length, entries.filter(isOwn).length > 0, own.data.entries.length > 0];
    };
    // The status is written with its date straight to the database. Until that day comes the
    // teacher must still be shown, which the first check after this relies on.
    school.server.db.run(
      "UPDATE teachers SET employment_status = 'retired', employment_status_date = '2026-10-07' WHERE id = ?",
      [teacher],
    );
    expect(await classes(2)).toEqual([40, true, true]);
    // Seven in the morning in Manila is still 23:00 of 6 October in UTC, so a server that took the
    // UTC date would show the teacher for too long.
    school.server.clock.set('2026-10-07T07:00:00+08:00');
    expect(await classes(1)).toEqual([40, true, true]);
    // All 40 classes stay in the program of term 2; they only lose their teacher. Term 1 keeps the
    // name.
    expect(await classes(2)).toEqual([40, false, false]);
  });

  it('moves one class or all that match it, for those who plan or teach them', async () => {
    const { entries } = await program();
    // Reads the program anew at each call, so it tells what was stored and not what the move
    // replied.
    const rooms = async (subject: number) =>
      (await program()).entries
        .filter((entry: Entry) => entry.subject.id === subject)
        .map(({ room }: Entry) => room);
    const asTeacher = await school.signIn('teacher');
    const teacher = (await asTeacher('GET', '/context')).data.teacher.id;
    const own = entries.find(({ teacher_id }: Entry) => teacher_id === teacher);
    const other = entries.find(({ teacher_id }: Entry) => teacher_id !== teacher);
    const move = (schedule_ids: number[], apply_to_all: boolean) =>
      asTeacher('PATCH', '/tavrel/class-program/schedules/location', {
        schedule_ids,
        room: 'Garden',
        apply_to_all,
      });

    await move([own.id], false);
    expect((await rooms(own.subject.id)).filter((room: string) => room === 'Garden')).toHaveLength(1);
    // The same single id is sent again; only the flag spreads the room to all five weekly classes
    // of the subject.
    await move([own.id], true);
    expect(await rooms(own.subject.id)).toEqual(Array(5).fill('Garden'));
    // The flag gives no further rights: a class of another teacher is refused.
    expect((await move([other.id], true)).status).toBe(403);
  });

  it('keeps the attendance of a class that is archived', async () => {
    const { db } = school.server;
    const path = `/tavrel/attendance/daily?section_id=${section}&date=2026-10-05`;
    const { selected_schedule } = (await asAdviser('GET', path)).data;
    const archived = `/tavrel/class-program/schedules/${selected_schedule.class_schedule_id}`;
    // The refusal has to come first, while the class still stands; advising the section is not
    // enough to end its classes.
    expect((await asAdviser('DELETE', archived)).status).toBe(403);
    expect((await asPrincipal('DELETE', archived)).status).toBe(200);
    // Asks for the same day as before the archiving: the marks must still be found, though the
    // class has left the weekly program, which goes from 40 entries to 39.
    const marked = (await asAdviser('GET', path)).data.students.filter(
      ({ status }: { status: string }) => status,
    );
    expect(marked.length).toBeGreaterThan(30);
    expect((await program()).entries).toHaveLength(39);

    // The other days of the subject still make a load. Without them only a term that has assessments keeps it.
    const loadsIn = (term: number) =>
      teachingLoads(db, { school_id: 1, school_year_id: 2 }).filter(({ section_id, period }) => {
        return section_id === section && period === term;
      });
    expect([loadsIn(2).length, loadsIn(3).length]).toEqual([8, 8]);
    // No term is named, so the teacher's classes in term 3 end as well, before that term begins.
    // Term 3 thus falls from 8 loads to 7, while term 2 keeps all 8.
    db.run(
      "UPDATE schedule_entries SET effective_end = '2026-10-05' WHERE section_id = ? AND teacher_id = ?",
      [section, selected_schedule.teacher_id],
    );
    expect([loadsIn(2).length, loadsIn(3).length]).toEqual([8, 7]);
  });
});

describe('the school calendar', () => {
  // The tests spread this and override single fields. The empty list of sections means the whole
  // school.
  const event = {
    event_date: '2026-10-07',
    title: 'Water interruption',
    event_type: 'activity',
    class_session: 'morning',
    section_ids: [] as number[],
  };
  type Event = { id: number; title: string; read_only: boolean };
  const calendar = async (send = asPrincipal) => (await send('GET', '/tavrel/calendar')).data;
  const named = (found: { events: Event[] }, title: string) =>
    found.events.find((entry) => entry.title === title);

  it('keeps an event with its sections, which then govern their attendance', async () => {
    await asPrincipal('POST', '/tavrel/calendar', { ...event, section_ids: [section] });
    const stored = named(await calendar(), event.title);
    expect(stored).toMatchObject({
      is_class_day: true,
      end_date: null,
      sections: [{ id: section, grade_level: 7, name: 'Sampaguita' }],
    });
    expect(named((await calendar()).terms[1], event.title)).toEqual(stored);
    const path = `/tavrel/attendance/daily?section_id=${section}&date=2026-10-07`;
    expect((await asAdviser('GET', path)).data.school_day).toEqual({
      event_title: event.title,
      class_session: 'morning',
    });
    // The whole stored event is sent back as a form would do. A day without classes must win over
    // the full session that is named with it.
    const changed = { ...stored, event_type: 'no_class', class_session: 'full_day' };
    await asPrincipal('PUT', `/tavrel/calendar/${stored?.id}`, changed);
    expect((await asAdviser('GET', path)).data.is_class_day).toBe(false);
    await asPrincipal('DELETE', `/tavrel/calendar/${stored?.id}`);
    // Once the event is deleted, the day is an ordinary full one again.
    expect((await asAdviser('GET', path)).data.school_day.class_session).toBe('full_day');
  });

  it('closes the days of a break also when it reaches into the next term', async () => {
    const dates = { event_date: '2026-12-21', end_date: '2027-01-03' };
    // The form files the break under term 2, yet it must be listed in both terms that its dates
    // touch.
    const added = { ...event, ...dates, title: 'Christmas break', class_session: 'none', term: 2 };
    await asPrincipal('POST', '/tavrel/calendar', added);
    const { terms } = await calendar();
    const filed = terms.map((term: { events: Event[] }) => Boolean(named(term, added.title)));
    expect(filed).toEqual([false, true, true]);
    for (const date of ['2026-12-22', '2026-12-29']) {
      const path = `/tavrel/attendance/daily?section_id=${section}&date=${date}`;
      expect((await asAdviser('GET', path)).data.is_class_day).toBe(false);
    }
  });

  // Without a session the type decides. A suspension can't keep a full day, so that becomes none,
  // but a morning is kept.
  it.each([
    ['holiday', undefined, 'none'],
    ['holiday', 'morning', 'morning'],
    ['activity', undefined, 'full_day'],
    ['suspension', undefined, 'none'],
    ['suspension', 'full_day', 'none'],
    ['suspension', 'morning', 'morning'],
  ])('a %s that names the session %s has the session %s', async (event_type, class_session, stored) => {
    // An undefined session still replaces the morning of the shared event. The flag for a class
    // day is sent each time and must not change the outcome.
    await asPrincipal('POST', '/tavrel/calendar', {
      ...event,
      event_type,
      class_session,
      is_class_day: true,
    });
    expect(named(await calendar(), event.title)).toMatchObject({ class_session: stored });
  });

  it('tells who closes hours in which attendance was taken on how many days', async () => {
    // Counts dates and not marks, so a day with several classes counts once. The condition narrows
    // it to certain hours.
    const daysOf = (condition: string) =>
      school.server.db.get<{ days: number }>(
        `SELECT COUNT(DISTINCT m.date) AS days FROM attendance_marks m JOIN schedule_entries e ON e.id = m.schedule_id
         WHERE m.date BETWEEN '2026-09-14' AND '2026-09-25' AND m.section_id = ${section} AND ${condition}`,
      )?.days;
    const mistaken = { ...event, event_date: '2026-09-14', end_date: '2026-09-25', event_type: 'suspension' };
    const remark = async (changes: object) =>
      (await asPrincipal('POST', '/tavrel/calendar', { ...mistaken, section_ids: [section], ...changes }))
        .data.remark;
    // Takes the afternoon marks from the first three days. Otherwise both counts could be equal,
    // and the remark could not show that a morning session counts only the afternoons it closes.
    school.server.db.run(
      `DELETE FROM attendance_marks WHERE section_id = ? AND date BETWEEN '2026-09-14' AND '2026-09-16'
         AND schedule_id IN (SELECT id FROM schedule_entries WHERE time_start >= '12:00')`,
      [section],
    );
    const afternoons = daysOf("e.time_start >= '12:00'");
    expect(afternoons).toBeLessThan(daysOf('TRUE') ?? 0);
    expect(await remark({ class_session: 'morning' })).toBe(
      `Attendance was taken on ${afternoons} of these days, in hours that have no classes now. School Form 2 leaves it out. If the date or the class schedule is wrong, correct the event.`,
    );
    expect(await remark({ class_session: 'full_day', event_type: 'activity' })).toBeNull();
    expect(
      await remark({ event_date: '2026-10-12', end_date: '2026-10-16', class_session: 'none' }),
    ).toBeNull();

    // Three events have this title by now. The count expected below needs the first one found to
    // be the suspension in September.
    const stored = (await calendar()).events.find(({ title }: Event) => title === event.title);
    const whole = { ...stored, class_session: 'none' };
    // The second, identical request changes nothing, but must repeat the remark for somebody who
    // never got the first answer. A mere change of title, further down, brings none.
    for (const _again of ['pressed', 'after a lost reply']) {
      const changed = await asPrincipal('PUT', `/tavrel/calendar/${stored.id}`, whole);
      expect(changed.data.remark).toContain(`on ${daysOf('TRUE')} of these days`);
    }
    const renamed = { ...whole, title: 'Typhoon' };
    expect((await asPrincipal('PUT', `/tavrel/calendar/${stored.id}`, renamed)).data.remark).toBeNull();
    const start = { event_type: 'class_start', class_session: 'full_day', end_date: null };
    const post = { ...mistaken, ...start, event_date: '2026-10-05', section_ids: [] };
    const refused = await asPrincipal('POST', '/tavrel/calendar', post);
    expect(refused.errors?.event_type).toEqual([expect.stringContaining('choose “school day”')]);
    school.server.db.run("DELETE FROM attendance_marks WHERE section_id = ? AND date < '2026-09-28'", [
      section,
    ]);
    // With the marks before 28 September gone, at most seven dates remain before 5 October, so a
    // single digit is enough for the pattern.
    expect(await remark({ ...start, event_date: '2026-10-05' })).toMatch(/on \d earlier days, /);
  });

  it('lets an event that names a class closed since be changed, and no new one name it', async () => {
    const named = { ...event, section_ids: [section] };
    await asPrincipal('POST', '/tavrel/calendar', named);
    await asPrincipal('DELETE', `/tavrel/sections/${section}`);
    const stored = (await calendar()).events.find(({ title }: Event) => title === event.title);
    expect(stored.sections).toEqual([{ id: section, grade_level: 7, name: 'Sampaguita (closed)' }]);
    // Only the last day changes; the closed section goes back as it was stored and must not block
    // the save.
    const longer = { ...stored, end_date: '2026-10-08' };
    expect((await asPrincipal('PUT', `/tavrel/calendar/${stored.id}`, longer)).status).toBe(200);
    expect((await asPrincipal('POST', '/tavrel/calendar', { ...named, title: 'Another' })).status).toBe(422);
  });

  it('refuses what can not be, what is not theirs, and whom it is not for', async () => {
    const post = (given: object) => asPrincipal('POST', '/tavrel/calendar', { ...event, ...given });
    expect(await post({ end_date: '2026-10-06' })).toMatchObject({
      status: 422,
      errors: { end_date: [expect.any(String)] },
    });
    // The event is on 7 October, which lies in term 2, so naming term 1 contradicts its date.
    expect((await post({ term: 1 })).status).toBe(422);
    expect((await post({ section_ids: [1] })).status).toBe(422);
    expect((await post({ end_date: '9999-12-31' })).status).toBe(422);
    expect((await asAdviser('POST', '/tavrel/calendar', event)).status).toBe(403);
    // A read-only event is already in the calendar, and not even the principal may delete it.
    const boundary = (await calendar()).events.find(({ read_only }: Event) => read_only);
    expect((await asPrincipal('DELETE', `/tavrel/calendar/${boundary.id}`)).status).toBe(403);
  });
});

// Designations come as one text with bars between them. Only coordinators yield grades: senior
// high school gives 11 and 12, while a department head or no designation gives an empty list.
test.each([
  ['Class Adviser | Grade 7 Coordinator', [7]],
  ['Class Adviser | Senior High School Coordinator', [11, 12]],
  ['Department Head', []],
  [null, []],
])('%s coordinates %j', (designations, grades) => {
  expect(coordinatedGrades(designations)).toEqual(grades);
});
