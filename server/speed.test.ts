/*
 * Holds the seeding of a school and two large requests to limits in milliseconds. Both requests go
 * to one test school that stays open until the end. Their tests check the size of the data before
 * they measure, so that a quick answer with little in it can't pass.
 */
import { afterAll, expect, test } from 'vitest';
import { openDatabase } from './core/database.ts';
import { seedDemoSchool } from './seed/index.ts';
import { openTestSchool } from './testSchool.ts';

/** These run alone: beside other tests they would measure the machine. */

const school = openTestSchool();
afterAll(() => school.server.close());

/** The best of three, in milliseconds. */
async function timeOf(work: () => unknown): Promise<number> {
  // The fastest run counts because other work of the machine can only make a run longer. A slow
  // first run drops out in the same way.
  const times: number[] = [];
  while (times.length < 3) {
    const began = performance.now();
    // The await also takes work that returns no promise, such as the seeding below.
    await work();
    times.push(performance.now() - began);
  }
  return Math.min(...times);
}

test('makes a new school in under 3 seconds', async () => {
  const now = new Date('2026-12-23T08:00:00+08:00');
  const seed = () => {
    const db = openDatabase(':memory:');
    seedDemoSchool(db, { now, password: 'a demo password 1' });
    db.close();
  };
  expect(await timeOf(seed)).toBeLessThan(3_000);
});

test('answers the roster of 60 learners with 8 periods in under 50 ms', async () => {
  const principal = await school.signIn('principal');
  const { sections } = (await principal('GET', '/tavrel/attendance/options')).data;
  const largest = sections.find(({ name }: { name: string }) => name === 'Mabini').id;
  const path = `/tavrel/attendance/daily?section_id=${largest}&date=2026-10-05`;
  const { students, schedules } = (await principal('GET', path)).data;
  expect([students.length, schedules.length]).toEqual([60, 8]);
  expect(await timeOf(() => principal('GET', path))).toBeLessThan(50);
});

test('answers the class record of 60 learners with 30 assessments in under 100 ms', async () => {
  const teacher = await school.signIn('teacher');
  const loads: { id: number; section: { name: string } }[] = (await teacher('GET', '/tavrel/loads')).data
    .data;
  const path = `/tavrel/class-records/${loads.find(({ section }) => section.name === 'Mabini')?.id}`;
  const quiz = { period: 2, component: 'written_work', title: 'Quiz', highest_possible_score: 20 };
  const read = async () => (await teacher('GET', `${path}?period=2`)).data;
  // Tops up whatever the period already holds, one quiz at a time. It has to end at exactly 30
  // items, since 60 learners with 30 scores each make the 1,800 expected below.
  while ((await read()).items.length < 30) await teacher('POST', `${path}/items`, quiz);
  const { items, students }: Record<string, { id: number }[]> = await read();
  const scores = (students ?? []).flatMap((learner) =>
    (items ?? []).map((item) => ({ student_id: learner.id, grade_item_id: item.id, score: 10 })),
  );
  expect(scores).toHaveLength(1_800);
  expect((await teacher('PUT', `${path}/scores`, { period: 2, scores })).status).toBe(200);
  expect(await timeOf(read)).toBeLessThan(100);
});
