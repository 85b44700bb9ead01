/*
 * Checks the access rules of the routes in two ways: one test compares a table of routes and their
 * callers with a stored text file, the other signs in as several users and expects a 403 wherever
 * a route's callers leave out their role. Both start from the same flattened list of routes and
 * judge a role by the same `include`. One school serves the whole file and is closed after the
 * last test.
 */
import { afterAll, expect, test } from 'vitest';
import { everyRole } from './app/roles.ts';
import { standingOf } from './app/standing.ts';
import { publicRoutes, routes } from './app.ts';
import { openTestSchool } from './testSchool.ts';

const school = openTestSchool();
// Custody gives a right that comes with no role.
school.server.db.run('DELETE FROM custodian_assignments');
afterAll(() => school.server.close());

const named = routes.flatMap((feature) => Object.entries(feature));

const sorted = (rows: string[][], keyOf: (row: string) => string) =>
  rows.sort(([one = ''], [other = '']) => (keyOf(one) < keyOf(other) ? -1 : 1));
/**
 * Turns `GET /a` into `/a GET`, so that rows sort by path first and the methods of one path stand
 * together.
 */
const pathOf = (route: string) => route.split(' ').reverse().join(' ');
const table = (rows: string[][]) => {
  const width = Math.max(...rows.map(([first = '']) => first.length));
  return rows.map(([first = '', second]) => `${first.padEnd(width)}  ${second}`).join('\n');
};

/** `callers.txt` shows a reviewer who wins or loses a right. Run this test with `-u` to write it anew. */
test('who may call which route stands in the file beside this test', async () => {
  const open = publicRoutes().flatMap((feature) => Object.keys(feature));
  const rows = [
    ...named.map(([route, { callers }]) => [route, callers.label]),
    ...open.map((route) => [route, 'anyone, without signing in']),
  ];
  // Keeps one entry for each label; routes whose callers share a label are listed by the roles of
  // the last one.
  const groups = new Map(named.map(([, { callers }]) => [callers.label, callers]));
  const members = [...groups.values()].map(({ label, include }) => [
    label,
    everyRole.filter((role) => include(standingOf([role]))).join(', '),
  ]);
  const text = `${table(sorted(rows, pathOf))}\n\n${table(sorted(members, String))}\n`;
  await expect(text).toMatchFileSnapshot('./callers.txt');
});

test.each([
  ['learner', 'student'],
  ['parent', 'parent'],
  ['teacher', 'subject_teacher'],
  ['nurse', 'nurse'],
  ['registrar', 'registrar'],
])('the %s is refused wherever the route names others', async (user, role) => {
  const send = await school.signIn(user);
  const closed = named.filter(([, { callers }]) => !callers.include(standingOf([role])));
  // Without this the loop below could run over nothing and the test would still pass.
  expect(closed.length).toBeGreaterThan(20);
  for (const [route] of closed) {
    const [method = '', path = ''] = route.split(' ');
    // Every path parameter becomes 1, so `/a/:id/b` is called as `/a/1/b`; the refusal has to come
    // whether or not such a record exists.
    const reply = await send(method, path.replace(/:\w+/g, '1'), method === 'GET' ? undefined : {});
    expect([route, reply.status]).toEqual([route, 403]);
  }
});
