import { afterEach, beforeEach, expect, it } from 'vitest';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';
import type { ClassSession } from './calendar.ts';
import { classDaysPath } from './classDayNews.ts';
import { textOfClassDays } from './classDayTexts.ts';

const day = (name: string, date: string, session: ClassSession) => ({
  name,
  date,
  session,
  reason: 'Typhoon',
});

it.each<[string, ReturnType<typeof day>[], { title: string; body: string }]>([
  [
    'a whole day for two classes',
    [day('Grade 7 Rosal', '2026-10-07', 'none'), day('Grade 8 Narra', '2026-10-07', 'none')],
    { title: 'Wednesday, October 7: no classes all day', body: 'Grade 7 Rosal, Grade 8 Narra · Typhoon' },
  ],
  [
    'half days in a row',
    [day('Grade 7 Rosal', '2026-10-07', 'morning'), day('Grade 7 Rosal', '2026-10-08', 'morning')],
    {
      title: 'Wednesday, October 7, to Thursday, October 8: classes in the morning only',
      body: 'Grade 7 Rosal · Typhoon',
    },
  ],
  [
    'days around a weekend',
    [day('Grade 7 Rosal', '2026-10-09', 'none'), day('Grade 7 Rosal', '2026-10-12', 'none')],
    {
      title: 'Friday, October 9 and Monday, October 12: no classes all day',
      body: 'Grade 7 Rosal · Typhoon',
    },
  ],
  [
    'a day that has classes after all',
    [day('Grade 7 Rosal', '2026-10-07', 'full_day')],
    { title: 'Wednesday, October 7: classes as usual', body: 'Grade 7 Rosal' },
  ],
  [
    'classes with different days',
    [
      day('Grade 7 Rosal', '2026-10-07', 'none'),
      day('Grade 7 Rosal', '2026-10-08', 'full_day'),
      day('Grade 8 Narra', '2026-10-07', 'afternoon'),
    ],
    {
      title: 'Class days have changed',
      body: 'Grade 7 Rosal – Wednesday, October 7: no classes all day; Thursday, October 8: classes as usual. Grade 8 Narra – Wednesday, October 7: classes in the afternoon only.',
    },
  ],
])('tells of %s', (_what, days, text) => {
  expect(textOfClassDays(days)).toEqual(text);
});

let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;

beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
  school.server.db.run('DELETE FROM notifications');
});
afterEach(() => school.server.close());

const typhoon = {
  title: 'Class suspension: typhoon',
  event_type: 'no_class',
  class_session: 'none',
  event_date: '2026-10-07',
  section_ids: [] as number[],
};

/** What these find under the bell of the days without classes, once all are told. */
async function toldTo(username: string, told: number) {
  const { db } = school.server;
  const all = () =>
    db.get<{ n: number }>('SELECT COUNT(*) AS n FROM notifications WHERE path LIKE ?', [
      `${classDaysPath(1)}%`,
    ])?.n;
  await expect.poll(all).toBe(told);
  return db
    .all<{ title: string }>(
      'SELECT n.title FROM notifications n JOIN users u ON u.id = n.user_id WHERE u.username = ? ORDER BY n.id',
      [username],
    )
    .map(({ title }) => title);
}

it('tells those of a class of a day without classes, of each change of its hours, and nobody else', async () => {
  const { db } = school.server;
  const own = db.get<{ id: number }>(
    "SELECT e.section_id AS id FROM stays_now e JOIN users u ON u.student_id = e.learner_id WHERE username = 'learner'",
  );
  const event = { ...typhoon, section_ids: [own?.id ?? 0] };
  const { id, told } = await dataOf(asPrincipal('POST', '/tavrel/calendar', event));
  const closed = 'Wednesday, October 7: no classes all day';
  for (const who of ['learner', 'parent', 'adviser', 'teacher'])
    expect(await toldTo(who, told)).toEqual([closed]);
  for (const who of ['nurse', 'librarian', 'principal']) expect(await toldTo(who, told)).toEqual([]);

  const path = `/tavrel/calendar/${id}`;
  const renamed = await dataOf(asPrincipal('PUT', path, { ...event, title: 'Typhoon' }));
  expect(renamed.told).toBe(0);
  // The learner has read it, and the parent hasn't.
  db.run(
    "UPDATE notifications SET read_at = '' WHERE user_id = (SELECT id FROM users WHERE username = 'learner')",
  );
  await asPrincipal('DELETE', path);
  const open = 'Wednesday, October 7: classes as usual';
  expect(await toldTo('learner', told + 1)).toEqual([closed, open]);
  expect(await toldTo('parent', told + 1)).toEqual([open]);
});

it('replaces what was told just before, and says of a moved day what holds on both', async () => {
  const { id, told } = await dataOf(asPrincipal('POST', '/tavrel/calendar', typhoon));
  await asPrincipal('PUT', `/tavrel/calendar/${id}`, { ...typhoon, event_date: '2026-10-09' });
  await expect.poll(() => toldTo('learner', told)).toEqual(['Class days have changed']);
  const { body } =
    school.server.db.get<{ body: string }>('SELECT MAX(body) AS body FROM notifications') ?? {};
  expect(body).toMatch(/Wednesday, October 7: classes as usual; Friday, October 9: no classes all day\.$/);
});

it.each([
  ['a day in some weeks', { event_date: '2026-10-14' }],
  ['a weekend', { event_date: '2026-10-10', end_date: '2026-10-11' }],
  ['a make-up class', { event_date: '2026-10-10', event_type: 'school_day', class_session: 'morning' }],
  ['an event with classes', { event_type: 'activity', class_session: 'full_day' }],
])('tells nobody of %s', async (_what, event) => {
  expect(await dataOf(asPrincipal('POST', '/tavrel/calendar', { ...typhoon, ...event }))).toMatchObject({
    told: 0,
  });
});
