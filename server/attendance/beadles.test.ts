/*
 * Drives the beadle routes, the attendance pages and the school boundary as signed-in users, each
 * test on a school of its own whose server is closed afterwards. The adviser's session and the
 * first section they advise are shared by the helpers that read the list and name a beadle. Most
 * steps go through requests; the database is written directly where a test needs a learner to
 * leave, to move or to hold an assignment already. Steps within a test build on each other, so
 * their order matters.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

const path = '/tavrel/attendance/beadles';

let school: ReturnType<typeof openTestSchool>;
let asAdviser: Send;
let section: number;
beforeEach(async () => {
  school = openTestSchool();
  asAdviser = await school.signIn('adviser');
  section = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
});
afterEach(() => school.server.close());

const roster = async () => (await asAdviser('GET', `${path}?section_id=${section}`)).data;
const nominate = (student_id: number, scope_type = 'subsection', section_id = section) =>
  asAdviser('POST', path, { section_id, student_id, scope_type });

it('has two beadles at most, whom their adviser names and removes', async () => {
  const { active, students } = await roster();
  // The school starts with one beadle in this section. Leaving that learner out gives two
  // candidates who are certain to be new.
  const [first, second] = students.filter(({ id }: { id: number }) => id !== active[0].student_id);
  // The first nomination makes two beadles. Naming the same learner again replaces that
  // assignment, so the count stays at two and the answer is 200. A third learner goes over the
  // limit and gets 422.
  expect((await nominate(first.id)).status).toBe(200);
  expect((await nominate(first.id)).status).toBe(200);
  expect((await nominate(second.id)).status).toBe(422);
  const now = await roster();
  expect(now.active).toHaveLength(2);
  // One name is enough, since a beadle may have no recorded nominator; the one named above carries
  // the adviser's.
  expect(now.active.some((beadle: { nominated_by: string }) => beadle.nominated_by)).toBe(true);
  await asAdviser('DELETE', `${path}/${now.active[0].id}`);
  expect((await roster()).active).toHaveLength(1);

  // Another section of the same school year, which the adviser doesn't answer for. If none were
  // found, the undefined id would make nominate fall back to the adviser's own section, and the
  // 404 below would not come.
  const other = school.server.db.get<{ id: number }>(
    'SELECT id FROM sections WHERE school_year_id = 2 AND id <> ?',
    [section],
  );
  expect((await nominate(first.id, 'section', other?.id)).status).toBe(404);
  // A teacher gets 403 rather than the 404 of a section out of reach: the role is refused, not the
  // section.
  expect((await (await school.signIn('teacher'))('GET', `${path}?section_id=${section}`)).status).toBe(403);
});

it('has a successor in place of a beadle who has left, also when that one comes back', async () => {
  const { active, students } = await roster();
  const others = students.filter(({ id }: { id: number }) => id !== active[0].student_id);
  const [first, second] = others;
  await nominate(first.id);
  const { db } = school.server;
  // A day makes the learner leave, null brings them back: the three columns change together, with
  // is_active at 0 for a date and 1 for null.
  const leave = (day: string | null) =>
    db.run(
      `UPDATE enrollments SET exit_date = :day, exit_type = iif(:day IS NULL, NULL, 'transferred_out'), is_active = :day IS NULL
       WHERE learner_id = :learner AND section_id = :section`,
      { day, learner: first.id, section },
    );
  // Without a comparator, sort orders numbers as text. That does no harm as long as the expected
  // list is sorted the same way.
  const beadles = async () =>
    (await roster()).active.map(({ student_id }: { student_id: number }) => student_id).sort();
  // With the first learner gone, one active beadle counts and the second fits in. Naming the
  // second also ends the assignment of the first, so the return doesn't make three.
  leave('2026-10-05');
  expect((await nominate(second.id)).status).toBe(200);
  leave(null);
  expect(await beadles()).toEqual([active[0].student_id, second.id].sort());
});

it('lets a beadle of the whole section take attendance in all its subsections', async () => {
  const { db } = school.server;
  // Takes one base name that several sections of the year share; its sections are the subsections
  // that a 'section' scope has to cover.
  const subsections = db.all<{ id: number }>(
    `SELECT s.id FROM sections s WHERE s.base_name = (
       SELECT base_name FROM sections WHERE school_year_id = 2 GROUP BY base_name HAVING COUNT(*) > 1 LIMIT 1
     ) AND s.school_year_id = 2`,
  );
  const learner = db.get<{ username: string; student_id: number }>(
    "SELECT username, student_id FROM users WHERE username = 'learner'",
  );
  const [own] = subsections;
  // Moves the learner out of the adviser's section into the first subsection, so that the second
  // one is reached through the beadle's scope and not through enrollment.
  db.run(
    'UPDATE enrollments SET section_id = ? WHERE learner_id = ? AND exit_date IS NULL AND section_id = ?',
    [own?.id ?? 0, learner?.student_id ?? 0, section],
  );
  db.run('INSERT INTO beadles (section_id, learner_id, scope_type) VALUES (?, ?, ?)', [
    own?.id ?? 0,
    learner?.student_id ?? 0,
    'section',
  ]);
  const asBeadle = await school.signIn('learner');
  const { data } = await asBeadle('GET', '/context');
  // The order of the ids counts as well, since toEqual compares arrays position by position.
  expect(data.tavrel.beadle_section_ids).toEqual(subsections.map(({ id }) => id));

  // The check-in in the own subsection counts for the other, which meets at the same time.
  school.server.clock.set('2026-10-06T10:05:00+08:00');
  const daily = '/tavrel/attendance/daily';
  // The subsection in which the beadle is not enrolled.
  const section_id = subsections[1]?.id;
  const roster = async () => (await asBeadle('GET', `${daily}?section_id=${section_id}`)).data;
  // Before any check-in the roster is readable but closed to writing, as a beadle must first be
  // verified for the period.
  const { selected_schedule, students, can_edit } = await roster();
  expect(can_edit).toBe(false);
  const chosen = `class_schedule_id=${selected_schedule.class_schedule_id}`;
  // Asks for the beadle's own check-in by the other subsection's entry. The period that comes back
  // supplies the id for the request, which need not be the id asked with.
  const { period, eligible } = (await asBeadle('GET', `/tavrel/attendance/self/current?${chosen}`)).data;
  expect(eligible).toBe(true);
  const location = { latitude: 14.2718, longitude: 121.4153, accuracy_meters: 12 };
  const { class_schedule_id } = period;
  await asBeadle('POST', '/tavrel/attendance/self/requests', { class_schedule_id, location });
  expect((await roster()).can_edit).toBe(true);
  const marked = await asBeadle('PUT', daily, {
    section_id,
    date: '2026-10-06',
    class_schedule_id: selected_schedule.class_schedule_id,
    location,
    records: [{ student_id: students[0].id, status: 'absent' }],
  });
  expect(marked.data).toMatchObject({ stored: 1 });
});

it('tells who changes the school boundary that a colleague was faster', async () => {
  const asPrincipal = await school.signIn('principal');
  const boundary = '/tavrel/attendance/geofence';
  const { data: shown } = await asPrincipal('GET', boundary);
  // Sends the whole form as it was first shown, with one change, and the values it was based on.
  // As shown is never read again, later saves start from outdated values.
  const save = (change: object) => asPrincipal('PUT', boundary, { ...shown, ...change }, formerValues(shown));
  expect((await save({ radius_meters: 500 })).status).toBe(200);
  // The radius is 500 by now while this save still builds on the former one, hence 409. The next
  // save leaves the radius as shown and changes the accuracy only, so it passes and the
  // colleague's 500 stays.
  expect((await save({ radius_meters: 400 })).status).toBe(409);
  expect((await save({ max_accuracy_meters: 50 })).data).toMatchObject({
    radius_meters: 500,
    max_accuracy_meters: 50,
  });
});
