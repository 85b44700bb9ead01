import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

it('shows parents how their own children read, and nobody else', async () => {
  const asParent = await school.signIn('parent');
  const { children, summary } = (await asParent('GET', '/family/children')).data;
  expect(summary.children_count).toBe(3);
  expect(children.every(({ latest }: { latest: { tambel: unknown } }) => latest.tambel)).toBe(true);
  const path = (id: number) => `/family/children/${id}/reading-progress`;
  expect((await asParent('GET', path(children[0].id))).data.tambel_results.length).toBeGreaterThan(0);

  const others = await (await school.signIn('treasurer'))('GET', path(children[0].id));
  expect(others.status).toBe(404);
  expect((await (await school.signIn('teacher'))('GET', '/family/children')).status).toBe(403);
  expect((await (await school.signIn('learner'))('GET', '/family/children')).status).toBe(403);
});
