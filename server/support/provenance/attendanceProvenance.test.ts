/*
 * Follows the attendance rate from the school down to grade, section, learner and single mark, and
 * checks that the levels agree. The tests mostly take the figures first, change one thing through
 * a route or in the database, and compare the figures afterwards. Each test gets a fresh school
 * and a principal who is signed in, so the marks and enrolments that one test changes don't reach
 * the next.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;
beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
});
afterEach(() => school.server.close());

/**
 * The default sender is looked up at each call, so it is the principal of the current test, though
 * the variable is still unset when this function is made.
 */
const trace = async (query = '', send = asPrincipal) =>
  (await send('GET', `/tavrel/attendance-provenance${query}`)).data;

it('leads from the rate of the school to a mark, and a corrected mark changes every rate above it', async () => {
  const all = await trace();
  const [grade] = all.items;
  const [section] = grade.sections;
  // Each step down must repeat the figures that the level above showed for the same grade or
  // section.
  const inGrade = await trace(`?grade_id=${grade.id}`);
  expect(inGrade.summary).toMatchObject({ rate: grade.rate, records: grade.records });
  const inSection = await trace(`?grade_id=${grade.id}&section_id=${section.id}`);
  expect(inSection.summary.rate).toBe(section.rate);
  const [learner] = inSection.items;
  const ofLearner = await trace(`?section_id=${section.id}&student_id=${learner.id}`);
  expect(ofLearner).toMatchObject({
    level: 'learner',
    selection: { studentId: learner.id, sectionId: section.id },
  });
  // A day marked present is needed, because the summary is expected to lose one present mark as
  // well as one record.
  const present = ofLearner.items.find(
    ({ calendar_status }: { calendar_status: string }) => calendar_status === 'present',
  );
  const ofDay = await trace(`?student_id=${learner.id}&date=${present.attendance_date}`);
  expect(ofDay.items[0]).toMatchObject({ status: 'present' });

  await asPrincipal('DELETE', `/tavrel/attendance/records/${ofDay.items[0].id}`);
  const after = await trace();
  // Taking back one present mark lowers both counts by one at the level of the school, far above
  // the mark.
  expect(after.summary).toMatchObject({ records: all.summary.records - 1, present: all.summary.present - 1 });
});

it('counts rightly when a mark is taken back while it goes from month to month', async () => {
  // An early date puts the mark in one of the first months, which may have been counted already
  // when the deletion comes in.
  const mark = school.server.db.get<{ id: number; section_id: number }>(
    `SELECT id, section_id FROM attendance_marks WHERE status = 'present' AND date < '2026-07-01'
     AND section_id IN (SELECT id FROM sections WHERE school_id = 1 AND school_year_id = 2)`,
  );
  // Both requests are started before either is awaited, so the deletion can fall in the middle of
  // the count.
  const [during, removed] = await Promise.all([
    trace(),
    asPrincipal('DELETE', `/tavrel/attendance/records/${mark?.id}`),
  ]);
  expect(removed.status).toBe(200);
  const after = await trace();
  // The answer must not mix months from before and after the deletion; here it has to equal one
  // asked for later.
  expect(during).toEqual(after);
  const grades = await Promise.all(after.items.map(({ id }: { id: number }) => trace(`?grade_id=${id}`)));
  // The list of the grade and the page of the section must also give the same number of records
  // for the class that lost the mark.
  const section = grades.flatMap(({ items }) => items).find(({ id }) => id === mark?.section_id);
  expect(section.records).toBe((await trace(`?section_id=${mark?.section_id}`)).summary.records);
});

it('counts the marks of a day no longer once its classes were suspended', async () => {
  const before = await trace();
  const [{ id, sections }] = before.items;
  const [learner] = (await trace(`?section_id=${sections[0].id}`)).items;
  const day = '2026-09-30';
  const event = { event_type: 'suspension', title: 'Typhoon', event_date: day, section_ids: [] };
  // Left without an end, so that a condition on the learner can be added to the same count below.
  const mark = `SELECT COUNT(*) AS marks FROM attendance_marks WHERE status IS NOT NULL AND date = ?
    AND section_id IN (SELECT id FROM sections WHERE school_id = 1)`;
  const marks = school.server.db.get<{ marks: number }>(mark, [day])?.marks ?? 0;
  const own =
    school.server.db.get<{ marks: number }>(`${mark} AND learner_id = ?`, [day, learner.id])?.marks ?? 0;
  // Without marks on that day the comparisons below would hold even if nothing had been left out.
  expect(own).toBeGreaterThan(0);
  expect((await asPrincipal('POST', '/tavrel/calendar', event)).status).toBe(200);
  // The marks are still stored; a suspended day merely stops counting, so the difference is
  // exactly the marks of that day.
  expect((await trace()).summary.records).toBe(before.summary.records - marks);
  const inSection = await trace(`?grade_id=${id}&section_id=${sections[0].id}`);
  const after = inSection.items.find((one: { id: number }) => one.id === learner.id);
  expect(after.records).toBe(learner.records - own);
  const ofLearner = await trace(`?student_id=${learner.id}`);
  expect(ofLearner.summary).toMatchObject({ records: after.records, rate: after.rate });
  // With no records there is nothing to divide by, so the rate is null and not 0.
  expect((await trace(`?student_id=${learner.id}&date=${day}`)).summary).toMatchObject({
    records: 0,
    rate: null,
  });
});

it('counts the marks of a learner up to the last day in the class', async () => {
  const before = await trace();
  const [{ sections }] = before.items;
  const ofSection = () => trace(`?section_id=${sections[0].id}`);
  const inSection = await ofSection();
  const [learner] = inSection.items;
  const { db } = school.server;
  // Strictly later than the exit date: a mark on 18 September itself still counts.
  const later = db.get<{ marks: number }>(
    "SELECT COUNT(*) AS marks FROM attendance_marks WHERE learner_id = ? AND status IS NOT NULL AND date > '2026-09-18'",
    [learner.id],
  );
  // Written straight to the database, so that the marks after the exit date stay and only the
  // counting can leave them out.
  db.run(
    `UPDATE enrollments SET exit_date = '2026-09-18', exit_type = 'dropped_out'
     WHERE learner_id = ? AND school_year_id = 2`,
    [learner.id],
  );
  const left = later?.marks ?? 0;
  expect(left).toBeGreaterThan(0);
  // Section, school and learner must each lose the same number, or a rate would no longer match
  // the names below it.
  expect((await ofSection()).summary.records).toBe(inSection.summary.records - left);
  expect((await trace()).summary.records).toBe(before.summary.records - left);
  expect((await trace(`?student_id=${learner.id}`)).summary.records).toBe(learner.records - left);
});

// Either way the learner is no longer on the list of the class, but the marks made there still
// belong to its rate.
it.each(['moved to another class', 'taken off the list'])(
  'names in the class everyone whose marks its rate counts: a learner who is %s',
  async (how) => {
    const [{ sections }] = (await trace()).items;
    const [section, other] = sections;
    const ofSection = () => trace(`?section_id=${section.id}`);
    const before = await ofSection();
    const [learner] = before.items;
    const asRegistrar = await school.signIn('registrar');
    const { status } = how.startsWith('moved')
      ? await asRegistrar('PUT', `/tavrel/students/${learner.id}`, { section_id: other.id })
      : await asRegistrar('DELETE', `/tavrel/sections/${section.id}/learners/${learner.id}`);
    expect(status).toBe(200);
    const after = await ofSection();
    // The whole summary has to stay the same, as the marks were made while the learner was in this
    // class.
    expect(after.summary).toEqual(before.summary);
    const again = (await trace()).items[0].sections.find(({ id }: { id: number }) => id === section.id);
    expect(again.rate).toBe(after.summary.rate);
    // The learner's own page keeps all the records too, whichever class the learner is in now.
    expect((await trace(`?student_id=${learner.id}`)).summary.records).toBe(learner.records);
  },
);

it('tells a learner’s own check-in from a mark that the teacher has made since', async () => {
  const asLearner = await school.signIn('learner');
  const { date, period } = (await asLearner('GET', '/tavrel/attendance/self/current')).data;
  const { class_schedule_id } = period;
  // A position that the school accepts, so that the check-in is stored as a mark.
  const location = { latitude: 14.2718, longitude: 121.4153, accuracy_meters: 10 };
  await asLearner('POST', '/tavrel/attendance/self/requests', { class_schedule_id, location });
  const id = school.server.db.get<{ id: number }>(
    "SELECT student_id AS id FROM users WHERE username = 'learner'",
  )?.id;
  // The section is taken from the answer as well, because the request that saves the teacher's
  // mark needs it.
  const sourceNow = async () => {
    const { items, selection } = await trace(`?student_id=${id}&date=${date}`);
    return { source: items[0].source, section_id: selection.sectionId };
  };
  const { source, section_id } = await sourceNow();
  expect(source).toBe('learner’s own check-in');
  const records = [{ student_id: id, status: 'late' }];
  await asPrincipal('PUT', '/tavrel/attendance/daily', { section_id, date, class_schedule_id, records });
  // Saving over the check-in makes it a mark like any other, for which no source is named.
  expect((await sourceNow()).source).toBeNull();
});

it('shows teachers their own classes only, and learners nothing', async () => {
  const { items, scope_label } = await trace('', await school.signIn('adviser'));
  expect(scope_label).not.toBe((await trace()).scope_label);
  // The principal sees more grades than the adviser, whose list has only those with own classes.
  expect(items.length).toBeLessThan((await trace()).items.length);
  const asLearner = await school.signIn('learner');
  expect((await asLearner('GET', '/tavrel/attendance-provenance')).status).toBe(403);
  // The principal finds a class outside the adviser's reach; asking for it by its id gives 404,
  // whereas a learner is refused the page as such with 403.
  const [other] = (await trace('?grade_id=12')).items;
  const asAdviser = await school.signIn('adviser');
  expect((await asAdviser('GET', `/tavrel/attendance-provenance?section_id=${other.id}`)).status).toBe(404);
});
