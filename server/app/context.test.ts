/*
 * Signs in accounts of the test school and checks what GET /context answers: the page flags of
 * each role, the marks of a beadle, the health pages by year, and how far a school and year named
 * in the query are followed. The tests share one school, opened before the first and closed after
 * the last. After signing in they send nothing but GET, so their order doesn't matter.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeAll(() => {
  school = openTestSchool();
});
afterAll(() => school.server.close());

/**
 * The order is that of the digits in each row below, so a flag added or moved here needs the same
 * change in the table.
 */
const columns = ['tavrel_record', 'school_forms', 'sf9', 'enrollment', 'health', 'audit_logs', 'issuances'];

// biome-ignore format: a table
it.each([
  // account        viewer     record forms sf9 enrol health audit issuances
  ['superadmin',   'staff',   [1, 1, 1, 1, 1, 1, 1]],
  ['principal',    'staff',   [1, 1, 1, 1, 1, 1, 1]],
  ['headteacher',  'staff',   [1, 0, 0, 1, 0, 1, 1]],
  ['registrar',    'staff',   [0, 1, 1, 1, 0, 1, 1]],
  ['adviser',      'staff',   [1, 1, 1, 0, 1, 1, 1]],
  ['teacher',      'staff',   [1, 0, 0, 0, 0, 1, 1]],
  ['nurse',        'staff',   [0, 0, 0, 0, 1, 1, 1]],
  ['guidance',     'staff',   [0, 0, 0, 0, 0, 1, 1]],
  ['librarian',    'staff',   [0, 0, 0, 0, 0, 1, 1]],
  ['learner',      'student', [1, 0, 1, 0, 1, 0, 0]],
  ['parent',       'family',  [1, 0, 0, 0, 1, 0, 0]],
])('shows %s, a %s viewer, what the role may see', async (username, viewer, expected) => {
  const { data } = await (await school.signIn(username))('GET', '/context');
  expect(data.tavrel.viewer_mode).toBe(viewer);
  // Number makes 1 of true and 0 of false. A flag missing from the answer gives NaN, which matches
  // neither, so it can't pass for a refusal.
  expect(columns.map((flag) => Number(data.tavrel[`can_view_${flag}`]))).toEqual(expected);
});

it('tells a beadle from other learners', async () => {
  const beadle = (await (await school.signIn('beadle'))('GET', '/context')).data;
  expect(beadle).toMatchObject({ access: { isStudent: true, isBeadle: true }, tavrel: { is_beadle: true } });
  expect(beadle.tavrel.student_badges.beadles).toEqual([expect.objectContaining({ grade_level: 7 })]);
  const learner = (await (await school.signIn('learner'))('GET', '/context')).data;
  expect(learner.tavrel.student_badges).toMatchObject({
    sslg_officers: [],
    class_officers: [{ position: 'president' }],
  });
  expect(learner.access.isBeadle).toBe(false);
});

it('shows health pages to advisers of a class of the chosen year', async () => {
  const send = await school.signIn('adviser');
  const mayOpen = async (path: string) => (await send('GET', path)).data.tavrel.can_view_health;
  expect(await mayOpen('/context')).toBe(true);
  // Only the year differs from the request before, so the flag follows the advisory class of that
  // year and not the role alone.
  expect(await mayOpen('/context?school_year_id=1')).toBe(false);
});

it('follows the chosen school and year only as far as the account reaches', async () => {
  const asSuperadmin = await school.signIn('superadmin');
  const asPrincipal = await school.signIn('principal');
  const path = '/context?school_id=2&school_year_id=1';
  expect((await asSuperadmin('GET', path)).data).toMatchObject({
    school: { id: 2 },
    school_year: { id: 1, is_current: false },
    assigned_school: { id: 1 },
  });
  // A school out of reach is refused outright; the answer doesn't fall back to the principal's own
  // school.
  expect((await asPrincipal('GET', path)).status).toBe(403);
  expect((await asPrincipal('GET', '/context')).data.school_year.is_current).toBe(true);
});
