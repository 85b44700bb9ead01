/*
 * Counts the reads from the database file that the same requests cause in a small and in a large
 * test school, so that work which grows with the school shows up as a failed ratio. Both schools
 * are opened once in `beforeAll` and shared by the tests, so what one test writes, such as a late
 * mark or a finalized term, is still there for the next. `pagesRead` measures one request, and
 * `recordOf` finds the class record on which several of the requests are based. The last test
 * measures nothing: it saves suggested teachers and times in the large school and compares the
 * conflicts before and after.
 */
import fs from 'node:fs';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { isStanding } from './scheduling/standing.ts';
import { openTestSchool, type Send } from './testSchool.ts';

/** The same requests in a school of ten times the size; its demo accounts have the same classes. */

type School = {
  db: ReturnType<typeof openTestSchool>['server']['db'];
  /**
   * Keyed by account name. A name that isn't there gives undefined, so the measured calls fall
   * back to status 0, which `pagesRead` rejects.
   */
  as: Record<string, Send>;
  close(): void;
};
let small: School;
let large: School;

async function open(schoolSize: 'small' | 'large'): Promise<School> {
  const { server, signIn } = openTestSchool({ schoolSize });
  const as = {
    teacher: await signIn('teacher'),
    principal: await signIn('principal'),
    adviser: await signIn('adviser'),
  };
  return { db: server.db, as, close: server.close };
}
beforeAll(async () => {
  small = await open('small');
  large = await open('large');
});
afterAll(() => {
  // If opening a school failed in `beforeAll`, its variable is still unset, and `?.` keeps a
  // second error from appearing here.
  small?.close();
  large?.close();
});

test('has 3,000 learners, 150 teachers and 80 sections, whose records fit together', () => {
  // The text goes into the SQL as it stands, so it can carry joins and conditions along with the
  // table.
  const count = (from: string) => large.db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM ${from}`)?.n;
  // Not limited to one school, as the two counts below are, and a learner with two stays counts
  // twice: hence a lower bound and not an exact number.
  expect(
    count('enrollments e JOIN sections s ON s.id = e.section_id WHERE s.school_year_id = 2'),
  ).toBeGreaterThan(3_000);
  expect(count('teachers WHERE school_id = 1')).toBe(150);
  expect(count('sections WHERE school_id = 1 AND school_year_id = 2')).toBe(80);
  // SQLite answers with one row for each broken reference, so an empty list means that they all
  // resolve.
  expect(large.db.all('PRAGMA foreign_key_check')).toEqual([]);
});

/** How many pages of the database a request reads when none of them is at hand. */
async function pagesRead({ db }: School, request: () => Promise<{ status: number }>): Promise<number> {
  // Without this, pages that an earlier request has read could come from SQLite's memory and
  // wouldn't be counted.
  db.get('PRAGMA cache_size = 0');
  // The spy still passes the calls on. It sees those made through the `fs` object itself, one call
  // being taken for one page.
  const reads = vi.spyOn(fs, 'readSync');
  const { status } = await request();
  // Counted before the spy is restored, as that may empty its list of calls.
  const pages = reads.mock.calls.length;
  reads.mockRestore();
  // A refused request may read next to nothing and would pass for a cheap one.
  expect(status).toBe(200);
  return pages;
}

test.each([
  ['all learners', '/tavrel/students'],
  ['the payments', '/payments'],
  ['the quality of the records', '/tavrel/data-quality'],
  ['the learners who may need support', '/tavrel/learner-support-monitoring'],
  ['the honors register', '/tavrel/certificates/honors?period=1'],
  ['the register of perfect attendance', '/tavrel/certificates/attendance?term=2'],
])('%s: read from the database once, although the marks of today come in meanwhile', async (_, path) => {
  const ask = () => pagesRead(large, async () => (await large.as.principal?.('GET', path)) ?? { status: 0 });
  // This has to be the first time that the path is asked for in the large school. If the answer
  // were known already, `first` would be small and the limit below next to zero.
  const first = await ask();
  const { section } = await recordOf(large);
  const roster = `/tavrel/attendance/daily?section_id=${section}&date=2026-10-06`;
  const { students, selected_schedule } = (await large.as.principal?.('GET', roster))?.data ?? {};
  const marked = await large.as.principal?.('PUT', '/tavrel/attendance/daily', {
    section_id: section,
    date: '2026-10-06',
    class_schedule_id: selected_schedule.class_schedule_id,
    records: [{ student_id: students[0].id, status: 'late' }],
  });
  // Unless a mark was really stored, the second reading would say nothing about changes that come
  // in meanwhile.
  expect(marked).toMatchObject({ status: 200, data: { stored: 1 } });
  // With 5,000 reads at first, the second request may take 99 at most.
  expect(await ask()).toBeLessThan(first / 50);
});

const recordOf = async ({ as }: School) => {
  const { data } = (await as.teacher?.('GET', '/tavrel/loads'))?.data ?? {};
  const load = data.find((one: { section: { name: string } }) => one.section.name === 'Diamante');
  return { path: `/tavrel/class-records/${load.id}`, section: load.section_id as number };
};
/**
 * Prepares a request without sending it. It is given the school because ids can differ between the
 * two.
 */
type Request = (
  school: School,
) => Promise<{ user: string; path: string; method?: string; body?: Record<string, unknown> }>;

test.each<[string, Request]>([
  ['the list of loads', async () => ({ user: 'teacher', path: '/tavrel/loads' })],
  [
    'a class record',
    async (school) => ({ user: 'teacher', path: `${(await recordOf(school)).path}?period=2` }),
  ],
  [
    'a class record, opened by the office',
    async (school) => ({ user: 'principal', path: `${(await recordOf(school)).path}?period=2` }),
  ],
  [
    'a saved score',
    async (school) => {
      const { path } = await recordOf(school);
      const { students, items } = (await school.as.teacher?.('GET', `${path}?period=2`))?.data ?? {};
      const scores = [{ student_id: students[0].id, grade_item_id: items[0].id, score: 3 }];
      return { user: 'teacher', path: `${path}/scores`, method: 'PUT', body: { period: 2, scores } };
    },
  ],
  [
    'finalized grades',
    async (school) => {
      const { path } = await recordOf(school);
      return {
        user: 'teacher',
        path: `${path}/finalization`,
        method: 'PUT',
        body: { period: 1, finalized: true },
      };
    },
  ],
  [
    'one section',
    async (school) => ({ user: 'principal', path: `/tavrel/sections/${(await recordOf(school)).section}` }),
  ],
  [
    'a teacher’s start page',
    async () => ({ user: 'teacher', path: '/tavrel/dashboard?include_active_subjects=1' }),
  ],
  ['one learner', async () => ({ user: 'principal', path: '/tavrel/students/1' })],
  [
    'a roster',
    async (school) => ({
      user: 'principal',
      path: `/tavrel/attendance/daily?section_id=${(await recordOf(school)).section}&date=2026-10-05`,
    }),
  ],
  [
    'attendance certificates of a class',
    async () => ({ user: 'adviser', path: '/tavrel/certificates/attendance?term=2' }),
  ],
  [
    'honors certificates of a class',
    async () => ({ user: 'adviser', path: '/tavrel/certificates/honors?period=1' }),
  ],
])('%s takes about as much reading as in a small school', async (_, request) => {
  const read = async (school: School) => {
    // The lookups for path and body run here, before the counting starts, and so don't add to the
    // figure.
    const { user, path, method = 'GET', body } = await request(school);
    return pagesRead(school, async () => (await school.as[user]?.(method, path, body)) ?? { status: 0 });
  };
  // What lies side by side in a small file is scattered over a large one, so that some more pages are needed. Two that the
  // driver reads once for each file, and not for each request, count here as well.
  const inEachFile = 2;
  // If the small school takes 20 reads, the limit is 2 × 22 = 44, and the large one may take up to
  // 41.
  expect(inEachFile + (await read(large))).toBeLessThan(2 * (inEachFile + (await read(small))));
});

test('for every class there is a teacher and a time, and none that is taken gets in the way of another', async () => {
  const planned = large.db.all<{ id: number; section_id: number; subject_id: number; day: string }>(
    `SELECT e.id, e.section_id, e.subject_id, e.day FROM schedule_entries e JOIN sections s ON s.id = e.section_id
     WHERE s.school_id = 1 AND s.school_year_id = 2 AND e.term = 3 AND ${isStanding} AND e.id % 60 = 0`,
  );
  // The condition on the id picks a fixed sample of the entries. This makes sure that the loop
  // below has something to work on.
  expect(planned.length).toBeGreaterThan(40);
  const ask = async (method: string, path: string, body?: Record<string, unknown>) =>
    (await large.as.principal?.(method, `/tavrel/class-program/${path}`, body)) ?? { status: 0, data: [] };
  const conflicts = async () => (await ask('GET', 'conflicts?semester=3')).data.length;
  const before = await conflicts();
  for (const { id, section_id, subject_id, day } of planned) {
    const open = { semester: '3', section_id, subject_id, day_of_week: day, exclude_schedule_id: id };
    const query = new URLSearchParams({ ...open, duration_minutes: '45' } as unknown as Record<
      string,
      string
    >);
    const [best] = (await ask('GET', `suggestions?${query}`)).data;
    // Checked before `best` is taken apart, so that a failure names the entry.
    expect(best, `a teacher for entry ${id}`).toBeDefined();
    const { teacher_id, time_start, time_end } = best;
    // Saved at once, so that the suggestions for the following entries have to get along with this
    // one. `semester` comes after the spread and replaces the text by a number.
    const saved = await ask('PUT', `schedules/${id}`, {
      ...open,
      semester: 3,
      teacher_id,
      time_start,
      time_end,
    });
    expect(saved.status).toBe(200);
  }
  expect(await conflicts()).toBeLessThanOrEqual(before);
});
