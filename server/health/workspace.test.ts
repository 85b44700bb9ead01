/*
 * Checks the health workspace through its HTTP routes: that its figures agree with its list, whom
 * each role sees, and how a month passes from due to pending. The tests share one school and its
 * database and run in the order written, so what one changes stays for those after it. The last
 * two give the adviser and the nurse a parent role, so a test that needs them as they were belongs
 * above. `get` signs in anew at each call and returns the data alone, without the status.
 */
import { afterAll, expect, test } from 'vitest';
import type { HealthLearner, HealthMonthSlot, HealthWorkspaceData } from '../../src/health/records.ts';
import { inMode, openTestSchool } from '../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

const get = async (user: string, query = ''): Promise<HealthWorkspaceData> =>
  (await (await school.signIn(user))('GET', `/health/workspace?${query}`)).data;

test('figures, list and report agree, and every category has learners', async () => {
  // An export is not cut into pages, so `students` holds everybody found and can be counted
  // against the summary.
  const all = await get('nurse', 'export=1');
  const { summary, charts, students, pagination } = all;
  expect(all.prepared_by).toMatchObject({ firstname: 'Cherry', lastname: 'Gatchalian' });
  const of = (label: string) => students.filter(({ health }) => health?.bmi_category === label).length;
  expect(summary).toMatchObject({
    learners: students.length,
    measured: summary.learners - summary.unmeasured,
  });
  // A category passes if it has learners and its bar equals the count in the list. Comparing with
  // five times `true` also fixes the number of categories at five.
  expect(charts.bmi_distribution.map(({ label, value }) => value > 0 && value === of(label))).toEqual(
    Array(5).fill(true),
  );
  // The evidence is counted from the whole scope and the summary from the filtered learners. They
  // agree here because no filter is asked.
  expect(all.evidence?.scope).toMatchObject({
    learners: summary.learners,
    approved_measurements: summary.measured,
    screening_review: summary.at_risk,
  });
  expect(pagination).toMatchObject({ page: 1, total: students.length });
  // Coverage runs from the start of the term to its end or today, whichever is earlier, which
  // gives these two months.
  const term = await get('nurse', 'term=2');
  expect(term.charts.coverage.map(({ label }) => label)).toEqual(['September 2026', 'October 2026']);
  expect(all.school?.principal_name).toMatchObject({ lastname: 'Villanueva' });
  // Searching the text of the whole list finds the key at whatever depth it might appear.
  expect(JSON.stringify(students)).not.toContain('birthdate');
  expect([all.is_whole_school, (await get('adviser', 'export=1')).is_whole_school]).toEqual([true, false]);
});

// biome-ignore format: a table
test.each<[string, (learner: HealthLearner) => unknown]>([
  ['bmi_status=review',                       ({ health }) => health?.bmi_category !== 'Normal'],
  ['bmi_status=unmeasured&term=1',            ({ health }) => health === null],
  ['bmi_status=pending',                      ({ awaits_review }) => awaits_review],
  ['bmi_category=Obese&sex=F',                ({ health, sex }) => health?.bmi_category === 'Obese' && sex === 'Female'],
  ['remark_status=with_remarks&grade=7',      ({ health, grade_level }) => health?.remarks && grade_level === 7],
  ['q=dela%20cruz',                           ({ name }) => name.startsWith('Dela Cruz')],
])('the filter %s', async (query, holds) => {
  // The list must fit on one page of 100, because its length is compared with the summary, which
  // counts learners on further pages too.
  const { students, summary } = await get('nurse', `${query}&per_page=100`);
  // A filter that finds nobody would pass the next check without proving anything.
  expect(students.length).toBeGreaterThan(0);
  expect(students.filter((learner) => !holds(learner))).toEqual([]);
  expect(summary.learners).toBe(students.length);
});

test('each sees the learners they answer for, and what they may do', async () => {
  const namesOf = async (user: string) => {
    const { sections, student_options, permissions } = await get(user);
    // Permissions that are false drop out here. The names stay in the order in which the server
    // sends them, and the expected lists below rely on it.
    const may = Object.entries(permissions).filter(([, value]) => value);
    return [sections.map(({ name }) => name), student_options?.length, may.map(([name]) => name)];
  };
  expect(await namesOf('learner')).toEqual([['Sampaguita'], 1, ['personal_view', 'can_self_measure']]);
  // The parent's section names are cut off, which leaves the number of children and the
  // permissions.
  expect((await namesOf('parent')).slice(1)).toEqual([3, ['family_view']]);
  expect(await namesOf('adviser')).toEqual([
    ['Sampaguita'],
    expect.any(Number),
    ['teacher_view', 'can_edit_scoped', 'can_override_height', 'can_view_statistics'],
  ]);
  for (const user of ['teacher', 'guidance']) {
    expect((await (await school.signIn(user))('GET', '/health/workspace')).status).toBe(403);
  }
});

test('a finished year keeps the learners of a section that is closed after it', async () => {
  // Both are read before the section is closed, as the measure for what the finished year must
  // still show.
  const { summary, sections } = await get('nurse', 'school_year_id=1');
  const [closed] = sections;
  const office = await school.signIn('principal');
  await office('DELETE', `/tavrel/sections/${closed?.id}?school_year_id=1`);
  const after = await get('nurse', 'school_year_id=1');
  expect(after.summary).toEqual(summary);
  // The closed section moves to the end of the list and is marked in its name. Its other values
  // stay the same.
  expect(after.sections.at(-1)).toEqual({ ...closed, name: `${closed?.name} (closed)` });
  const services = await (await school.signIn('nurse'))('GET', '/health/services?school_year_id=1');
  expect(services.data.sections).toEqual(after.sections);
});

test('a month is due until the learner has sent something; only what is approved is their result', async () => {
  const learner = db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id;
  // Without earlier measurements the months start empty, so the states below come from the
  // calendar and from the one record sent here.
  db.run('DELETE FROM health_measurements WHERE learner_id = ?', [learner ?? 0]);
  const send = await school.signIn('learner');
  const read = async () => (await send('GET', '/health/workspace')).data.personal;
  // The review status of a record goes before `is_due`: a month with a pending record reads
  // "pending", whether or not it is due.
  const stateOf = ({ month, record, is_due }: HealthMonthSlot) =>
    `${month} ${record?.review_status ?? (is_due ? 'due' : 'upcoming')}`;
  const before = await read();
  expect(before.monthly_prompt).toMatchObject({
    required: true,
    month: '2026-10',
    month_label: 'October 2026',
  });
  // Positions 2 to 5 are August to November, so the slice shows the turn from due to upcoming
  // after October.
  expect(before.monthly_calendar.map(stateOf).slice(2, 6)).toEqual([
    '2026-08 due',
    '2026-09 due',
    '2026-10 due',
    '2026-11 upcoming',
  ]);
  await send('POST', '/health/records', {
    student_id: learner,
    measurement_date: '2026-10-06',
    height_cm: 150,
    weight_kg: 42,
  });
  const after = await read();
  expect(after.monthly_calendar.map(stateOf)).toContain('2026-10 pending');
  // What was sent ends the prompt for the month although it still waits for review, while `latest`
  // stays empty until something is approved.
  expect(after).toMatchObject({
    latest: null,
    monthly_prompt: { required: false },
    evidence: { latest: null },
  });
});

test('another office or an own child elsewhere opens no more of the health records', async () => {
  const account = db.get<{ parent_id: number }>("SELECT parent_id FROM users WHERE username = 'parent'");
  const section = db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Rosal' AND school_id = 1",
  );
  const inSection = db.all<{ id: number }>(
    'SELECT learner_id AS id FROM class_lists WHERE section_id = ? ORDER BY learner_id LIMIT 2',
    [section?.id ?? 0],
  );
  // Two learners of Rosal, which is not the adviser's section: one becomes the adviser's own
  // child, the other stays unrelated.
  const [child = 0, stranger = 0] = inSection.map(({ id }) => id);
  db.run('INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (?, ?, ?)', [
    account?.parent_id ?? 0,
    child,
    'Mother',
  ]);
  db.run(
    `UPDATE users SET roles = '["adviser","librarian","parent"]', work_modes = '[]', active_work_mode = NULL, parent_id = ?
     WHERE username = 'adviser'`,
    [account?.parent_id ?? 0],
  );
  // The sign-in comes after the change of roles, so that the session starts with them.
  const send = await school.signIn('adviser');
  const { sections, student_options } = (await send('GET', '/health/workspace')).data;
  // The child's section Rosal must not appear among the classes the adviser answers for as staff.
  expect(sections.map(({ name }: { name: string }) => name)).toEqual(['Sampaguita']);
  expect(student_options.map(({ id }: { id: number }) => id)).not.toContain(stranger);
  expect((await inMode(send, 'librarian')('GET', `/health/students/${stranger}`)).status).toBe(403);

  const asParent = inMode(send, 'parent');
  expect((await asParent('GET', `/health/students/${child}`)).data.permissions.can_edit_scoped).toBe(false);
  const measured = { student_id: child, measurement_date: '2026-10-05', height_cm: 190, weight_kg: 42 };
  expect((await asParent('POST', '/health/records', measured)).status).toBe(403);
  // The nurse records the measurement that the parent was refused, which gives the next two
  // requests a real record to fail on.
  const { id } = (await (await school.signIn('nurse'))('POST', '/health/records', measured)).data;
  expect((await asParent('PUT', `/health/records/${id}`, measured)).status).toBe(403);
  expect((await asParent('DELETE', `/health/records/${id}`)).status).toBe(403);
});

test('a nurse reviews nothing of an own child at another school', async () => {
  // The child must be listed at another school in year 2, so that the nurse knows it as a parent
  // and not through the office.
  const child = db.get<{ id: number }>(
    `SELECT e.learner_id AS id FROM class_places e JOIN sections s ON s.id = e.section_id
     WHERE s.school_id <> 1 AND e.school_year_id = 2 AND e.is_listed LIMIT 1`,
  )?.id;
  const parent = db.get<{ id: number }>("SELECT parent_id AS id FROM users WHERE username = 'parent'")?.id;
  db.run('INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (?, ?, ?)', [
    parent ?? 0,
    child ?? 0,
    'Mother',
  ]);
  db.run(
    `UPDATE users SET roles = '["nurse","parent"]', work_modes = '[]', active_work_mode = NULL, parent_id = ?
     WHERE username = 'nurse'`,
    [parent ?? 0],
  );
  // With the old rows gone, the one inserted below under a fixed id is the whole history, and the
  // length of 1 can be expected.
  db.run('DELETE FROM health_measurements WHERE learner_id = ?', [child ?? 0]);
  db.run(
    `INSERT INTO health_measurements (id, learner_id, school_year_id, term, measurement_date, height_cm, weight_kg)
     VALUES (90001, ?, 2, 1, '2026-08-03', 150, 42)`,
    [child ?? 0],
  );
  const send = await school.signIn('nurse');
  const [asParent, asNurse] = [inMode(send, 'parent'), inMode(send, 'nurse')];
  const bundle = (await asParent('GET', `/health/students/${child}`)).data;
  expect(bundle.history).toHaveLength(1);
  // `can_view_statistics` is left out of the comparison. Of the other permissions, the family view
  // must be the sole one granted.
  expect(
    Object.entries(bundle.permissions).filter(([name, may]) => may && name !== 'can_view_statistics'),
  ).toEqual([['family_view', true]]);
  expect((await asNurse('GET', `/health/students/${child}`)).status).toBe(404);
  const approve = { decision: 'approve', review_notes: '' };
  // A parent may know of the record but not decide on it, hence 403. To the nurse's office the
  // learner of another school does not exist, hence 404.
  for (const [as, refusal] of [
    [asParent, 403],
    [asNurse, 404],
  ] as const) {
    expect((await as('POST', '/health/records/90001/review', approve)).status).toBe(refusal);
    expect((await as('POST', '/health/records/90001/reset-edits', {})).status).toBe(refusal);
  }
});
