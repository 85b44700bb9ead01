import { afterAll, expect, test } from 'vitest';
import type { HealthLearner, HealthMonthSlot, HealthWorkspaceData } from '../../src/health/records.ts';
import { openTestSchool } from '../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

const get = async (user: string, query = ''): Promise<HealthWorkspaceData> =>
  (await (await school.signIn(user))('GET', `/health/workspace?${query}`)).data;

test('figures, list and report agree, and every category has learners', async () => {
  const all = await get('nurse', 'export=1');
  const { summary, charts, students, pagination } = all;
  const of = (label: string) => students.filter(({ health }) => health?.bmi_category === label).length;
  expect(summary).toMatchObject({
    learners: students.length,
    measured: summary.learners - summary.unmeasured,
  });
  expect(charts.bmi_distribution.map(({ label, value }) => value > 0 && value === of(label))).toEqual(
    Array(5).fill(true),
  );
  expect(all.evidence?.scope).toMatchObject({
    learners: summary.learners,
    approved_measurements: summary.measured,
    screening_review: summary.at_risk,
  });
  expect(pagination).toMatchObject({ page: 1, total: students.length });
  expect(all.school?.principal_name).toMatchObject({ lastname: 'Villanueva' });
  expect(JSON.stringify(students)).not.toContain('birthdate');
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
  const { students, summary } = await get('nurse', `${query}&per_page=100`);
  expect(students.length).toBeGreaterThan(0);
  expect(students.filter((learner) => !holds(learner))).toEqual([]);
  expect(summary.learners).toBe(students.length);
});

test('each sees the learners they answer for, and what they may do', async () => {
  const namesOf = async (user: string) => {
    const { sections, student_options, permissions } = await get(user);
    const may = Object.entries(permissions).filter(([, value]) => value);
    return [sections.map(({ name }) => name), student_options?.length, may.map(([name]) => name)];
  };
  expect(await namesOf('learner')).toEqual([['Sampaguita'], 1, ['personal_view', 'can_self_measure']]);
  expect((await namesOf('parent')).slice(1)).toEqual([3, ['family_view']]);
  expect(await namesOf('adviser')).toEqual([
    ['Sampaguita'],
    expect.any(Number),
    ['teacher_view', 'can_edit_scoped', 'can_view_statistics'],
  ]);
  expect(await namesOf('teacher')).toEqual([[], 0, ['teacher_view']]);
  expect((await get('guidance')).evidence).toBeNull();
});

test('a month is due until the learner has sent something; only what is approved is their result', async () => {
  const learner = db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id;
  db.run('DELETE FROM health_measurements WHERE learner_id = ?', [learner ?? 0]);
  const send = await school.signIn('learner');
  const read = async () => (await send('GET', '/health/workspace')).data.personal;
  const stateOf = ({ month, record, is_due }: HealthMonthSlot) =>
    `${month} ${record?.review_status ?? (is_due ? 'due' : 'upcoming')}`;
  const before = await read();
  expect(before.monthly_prompt).toMatchObject({
    required: true,
    month: '2026-10',
    month_label: 'October 2026',
  });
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
  expect(after).toMatchObject({
    latest: null,
    monthly_prompt: { required: false },
    evidence: { latest: null },
  });
});
