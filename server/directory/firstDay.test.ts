import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

/** Two classes of which nobody has a list yet. Classes have begun on June 1. */
let school: ReturnType<typeof openTestSchool>;
let asRegistrar: Send;
const [sampaguita, rosal] = [12, 13];
let learners: number[];

beforeEach(async () => {
  school = openTestSchool();
  const { db } = school.server;
  learners = db
    .all<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [sampaguita])
    .map(({ id }) => id);
  db.run('DELETE FROM attendance_marks');
  db.run('DELETE FROM grade_scores');
  db.run('DELETE FROM enrollments WHERE school_year_id = 2');
  await on('2026-06-09');
});
afterEach(() => school.server.close());

async function on(day: string) {
  school.server.clock.set(`${day}T08:00:00+08:00`);
  asRegistrar = await school.signIn('registrar');
}
const add = (student_ids: number[], section = sampaguita) =>
  asRegistrar('POST', `/tavrel/sections/${section}/learners`, { student_ids });
const takeRoll = async (date: string, student_ids: number[], pattern = 'day', section_id = sampaguita) => {
  const asPrincipal = await school.signIn('principal');
  const day = { section_id, date, student_ids, pattern };
  expect(await asPrincipal('PUT', '/tavrel/attendance/day-pattern', day)).toMatchObject({ status: 200 });
};
const staysOf = (learner?: number) =>
  school.server.db.all(
    `SELECT section_id AS section, enrolled_on AS first, exit_type AS exit FROM enrollments
     WHERE learner_id = ? AND school_year_id = 2 ORDER BY enrolled_on`,
    [learner ?? 0],
  );

describe('who is put on a class list in June', () => {
  const inTime = async () => {
    await on('2026-06-01');
    await add(learners.slice(0, 5));
    await takeRoll('2026-06-01', learners.slice(0, 5));
  };
  it.each<[string, () => Promise<unknown>, string]>([
    ['was there since the first day when the list is late', async () => {}, '2026-06-01'],
    [
      'was there when the roll on paper has been entered for half the class',
      async () => {
        await add(learners.slice(0, 5));
        await takeRoll('2026-06-01', learners.slice(0, 5));
        await on('2026-06-10');
      },
      '2026-06-01',
    ],
    [
      'comes late to a list that was there in time',
      () => inTime().then(() => on('2026-06-03')),
      '2026-06-03',
    ],
    [
      'comes late to a list of which nobody knows when it was made',
      async () => {
        await add(learners.slice(0, 5));
        await takeRoll('2026-06-01', learners.slice(0, 5));
        school.server.db.run('UPDATE enrollments SET entered_on = NULL');
      },
      '2026-06-09',
    ],
    ['comes late in July', () => on('2026-07-01'), '2026-07-01'],
  ])('%s', async (_, before, first) => {
    await before();
    expect(await add(learners.slice(-1))).toMatchObject({ status: 200 });
    expect(staysOf(learners.at(-1))).toEqual([{ section: sampaguita, first, exit: null }]);
  });

  it('comes on the day of entry from another school', async () => {
    const person = { lrn: '108240990001', lastname: 'Bago', firstname: 'Ana', sex: 'Female' };
    const body = { ...person, birthdate: '2013-09-01', enrollment_status: 'transferred_in' };
    const { data } = await asRegistrar('POST', `/tavrel/sections/${sampaguita}/learners/manual`, body);
    expect(staysOf(data.id)).toMatchObject([{ first: '2026-06-09' }]);
  });
});

it('leaves no trace of a list of long ago that was entered into the wrong class yesterday', async () => {
  await on('2026-06-15');
  const late = learners.at(-1) ?? 0;
  await add(learners.slice(0, -1));
  await asRegistrar('POST', `/tavrel/sections/${sampaguita}/learners`, {
    student_ids: [late],
    enrollment_date: '2026-06-15',
  });
  await takeRoll('2026-06-15', learners.slice(0, 9), 'absent');
  await on('2026-06-16');
  for (const id of learners.slice(0, 10)) {
    expect(await asRegistrar('PUT', `/tavrel/students/${id}`, { section_id: rosal })).toMatchObject({
      status: 200,
    });
    expect(staysOf(id)).toEqual([{ section: rosal, first: '2026-06-01', exit: null }]);
  }
  await asRegistrar('PUT', `/tavrel/students/${late}`, { section_id: rosal });
  expect(staysOf(late)).toEqual([{ section: rosal, first: '2026-06-15', exit: null }]);
});

it.each([
  ['moved', (id?: number) => asRegistrar('PUT', `/tavrel/students/${id}`, { section_id: rosal })],
  [
    'taken off the list and put on another',
    async (id = 0) => {
      await asRegistrar('DELETE', `/tavrel/sections/${sampaguita}/learners/${id}`);
      return add([id], rosal);
    },
  ],
])(
  'keeps June of who is %s in July, in a class that marks hardly anybody but who is absent',
  async (_, change) => {
    await add(learners);
    await on('2026-07-13');
    await takeRoll('2026-06-18', learners.slice(0, 2), 'absent');
    await takeRoll('2026-06-19', learners.slice(0, 1));
    expect(await change(learners[5])).toMatchObject({ status: 200 });
    expect(staysOf(learners[5])).toMatchObject([
      { section: sampaguita, first: '2026-06-01' },
      { section: rosal, first: '2026-07-13' },
    ]);
  },
);
