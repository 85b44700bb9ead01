/*
 * Checks what parents are shown of their children: who may look, what a year without reading tests
 * looks like, and how a child who left appears. Each test has its own school, whose rows it
 * changes directly to reach states that the sample data lacks. Where the client's reading matters,
 * replies go through its normalizers, so server and client are tested together.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import {
  normalizeChildrenDirectory,
  normalizeReadingProgress,
} from '../../src/family/children/readReplies.ts';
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
  // Holds for all three children, so none of them falls back to null.
  expect(children.every(({ latest }: { latest: { tambel: unknown } }) => latest.tambel)).toBe(true);
  const path = (id: number) => `/family/children/${id}/reading-progress`;
  expect((await asParent('GET', path(children[0].id))).data.tambel_results.length).toBeGreaterThan(0);

  // An account without a link to the child gets 404 from the same path that just worked for the
  // parent.
  const others = await (await school.signIn('treasurer'))('GET', path(children[0].id));
  expect(others.status).toBe(404);
  expect((await (await school.signIn('teacher'))('GET', '/family/children')).status).toBe(403);
  expect((await (await school.signIn('learner'))('GET', '/family/children')).status).toBe(403);
});

it('has no progress for a year in which nobody was tested', async () => {
  // The levels point to the period by its id, so they go before it.
  school.server.db.run('DELETE FROM reading_levels WHERE period_id = 3');
  school.server.db.run('DELETE FROM reading_periods WHERE id = 3');
  const asParent = await school.signIn('parent');
  const { children } = normalizeChildrenDirectory(await asParent('GET', '/family/children?school_year_id=1'));
  // Two children are found in year 1, against three in the current one. They stay listed though
  // there is no reading to follow.
  expect(children.map(({ canRead }) => canRead)).toEqual([false, false]);
  // Puts an intervention on record for that year, so the empty list below is due to the lack of
  // test periods and not to a lack of rows.
  school.server.db.run(
    `INSERT INTO reading_support (learner_id, school_year_id, intervention_date, component)
     VALUES (?, 1, '2025-09-01', 'Phonics')`,
    [Number(children[0]?.id)],
  );
  const path = `/family/children/${children[0]?.id}/reading-progress?school_year_id=1`;
  expect(normalizeReadingProgress(await asParent('GET', path)).interventions).toEqual([]);
});

it('tells how a child has left the school', async () => {
  const asParent = await school.signIn('parent');
  const read = async () => normalizeChildrenDirectory(await asParent('GET', '/family/children')).children;
  const [child] = await read();
  expect(child).toMatchObject({ isActive: true });
  school.server.db.run(
    "UPDATE enrollments SET exit_date = '2026-10-01', exit_type = 'transferred_out' WHERE learner_id = ?",
    [Number(child?.id)],
  );
  // The child keeps its place in the list, now inactive and with the way it left in words.
  expect((await read())[0]).toMatchObject({
    id: child?.id,
    isActive: false,
    enrollmentStatus: 'Transferred out',
  });
});
