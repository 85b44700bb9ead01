/*
 * Checks who hears of a changed class day and in what words, first through textOfClassDays alone,
 * then through calendar requests to a test school. There the principal changes an event, the
 * server writes notices, and toldTo reads them back by username. Each request builds on the ones
 * before it in the same test, and whether a notice was read decides if later news replaces it. The
 * dates fit a today of October 6: October 13 is near enough to be told, October 14 isn't.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';
import type { ClassSession } from './calendar.ts';
import { textOfClassDays } from './classDayTexts.ts';

const day = (name: string, date: string, session: ClassSession) => ({
  name,
  date,
  session,
  reason: 'Typhoon',
});

// October 7 and 9 stay apart, while Friday the 9th and Monday the 12th join, since stretchesOf
// goes 3 days on from a Friday to a Monday. A single line without a semicolon becomes the title;
// classes with different days, or one with two kinds of hours, move it all into the body.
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
    'days around a weekend, and one by itself',
    ['2026-10-07', '2026-10-09', '2026-10-12'].map((date) => day('Grade 7 Rosal', date, 'none')),
    {
      title: 'Wednesday, October 7 and Friday, October 9, to Monday, October 12: no classes all day',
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
  // Notices that the school already holds would get into the lists and into the count of all rows.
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

/** What they find under the bell, the oldest first. */
const toldTo = (username: string) =>
  school.server.db.all<{ title: string; body: string }>(
    'SELECT n.title, n.body FROM notifications n JOIN users u ON u.id = n.user_id WHERE u.username = ? ORDER BY n.id',
    [username],
  );
const titlesFor = (username: string) => toldTo(username).map(({ title }) => title);
/**
 * unreadNotices looks for read_at IS NULL, so any other value counts as read, and later news then
 * stands beside the notice instead of replacing it.
 */
const markRead = (username: string) =>
  school.server.db.run(
    "UPDATE notifications SET read_at = '' WHERE user_id = (SELECT id FROM users WHERE username = ?)",
    [username],
  );

const sectionOf = (username: string) =>
  school.server.db.get<{ id: number }>(
    'SELECT e.section_id AS id FROM stays_now e JOIN users u ON u.student_id = e.learner_id WHERE username = ?',
    [username],
  )?.id ?? 0;
const sectionNamed = (name: string) =>
  school.server.db.get<{ id: number }>(
    'SELECT id FROM sections WHERE school_year_id = 2 AND section_name = ?',
    [name],
  )?.id ?? 0;

const closed = 'Wednesday, October 7: no classes all day';
const open = 'Wednesday, October 7: classes as usual';

it('tells those of a class of a day without classes, of each change of its hours, and nobody else', async () => {
  const event = { ...typhoon, section_ids: [sectionOf('learner')] };
  const { id, told } = await dataOf(asPrincipal('POST', '/tavrel/calendar', event));
  for (const who of ['learner', 'parent', 'adviser', 'teacher']) expect(titlesFor(who)).toEqual([closed]);
  for (const who of ['nurse', 'librarian', 'principal']) expect(titlesFor(who)).toEqual([]);
  expect(school.server.db.get('SELECT COUNT(*) AS told FROM notifications')).toEqual({ told });

  const path = `/tavrel/calendar/${id}`;
  // The hours are compared and not the title, so a new name is no news.
  const renamed = await dataOf(asPrincipal('PUT', path, { ...event, title: 'Typhoon' }));
  expect(renamed.told).toBe(0);
  // Only the learner's notice is read now. The deletion therefore adds a second one for the
  // learner, but takes the place of the parent's unread one.
  markRead('learner');
  await asPrincipal('DELETE', path);
  expect(titlesFor('learner')).toEqual([closed, open]);
  expect(titlesFor('parent')).toEqual([open]);
});

it('replaces what was told of the same days, and leaves other news', async () => {
  await asPrincipal('POST', '/tavrel/calendar', { ...typhoon, event_date: '2026-10-13' });
  const { data } = await asPrincipal('POST', '/tavrel/calendar', typhoon);
  // This changes two days, the 7th and the 9th. The notice of the 7th shares a day with them and
  // is replaced; that of the 13th shares none and stays.
  await asPrincipal('PUT', `/tavrel/calendar/${data.id}`, { ...typhoon, event_date: '2026-10-09' });
  expect(toldTo('learner')).toMatchObject([
    { title: 'Tuesday, October 13: no classes all day' },
    {
      body: expect.stringMatching(
        /Wednesday, October 7: classes as usual; Friday, October 9: no classes all day\.$/,
      ),
    },
  ]);
});

it('names a break as one, also around a holiday that was known before', async () => {
  await asPrincipal('POST', '/tavrel/calendar', { ...typhoon, event_date: '2026-10-08' });
  school.server.db.run('DELETE FROM notifications');
  // The hours of the 8th don't change here. It is listed because the new event covers it; else the
  // title would read "October 7 and Friday, October 9".
  await asPrincipal('POST', '/tavrel/calendar', { ...typhoon, end_date: '2026-10-09' });
  expect(titlesFor('learner')).toEqual(['Wednesday, October 7, to Friday, October 9: no classes all day']);
});

it('says until when a break lasts that begins in the next days, also after another change of its first one', async () => {
  const days = { event_date: '2026-10-13', end_date: '2026-10-28' };
  await asPrincipal('POST', '/tavrel/calendar', { ...typhoon, ...days, class_session: 'morning' });
  const halves = 'to Wednesday, October 28: classes in the morning only';
  expect(titlesFor('learner')).toEqual([`Tuesday, October 13, ${halves}`]);
  // This event lasts one day, but the unread notice that it replaces lists days up to the 28th.
  // They come along with their present hours, or the half days from the 14th on would drop out of
  // the news.
  await asPrincipal('POST', '/tavrel/calendar', { ...typhoon, event_date: '2026-10-13' });
  const both = `Tuesday, October 13: no classes all day; Wednesday, October 14, ${halves}.`;
  expect(toldTo('learner')).toMatchObject([{ body: expect.stringContaining(both) }]);
});

it('tells those who know of a break that its end has changed, weeks ahead', async () => {
  const days = { event_date: '2026-10-13', end_date: '2026-10-28' };
  const { data } = await asPrincipal('POST', '/tavrel/calendar', { ...typhoon, ...days });
  markRead('learner');
  // Just the 27th and 28th change, but the event begins on the 13th, within seven days of today,
  // so it is near. The days up to the 26th are listed because the event still covers them.
  await asPrincipal('PUT', `/tavrel/calendar/${data.id}`, { ...typhoon, ...days, end_date: '2026-10-26' });
  const both =
    'Tuesday, October 13, to Monday, October 26: no classes all day; Tuesday, October 27, to Wednesday, October 28: classes as usual.';
  expect(toldTo('learner').at(-1)?.body).toContain(both);
});

it('tells a learner who changes the class of the days that she has in each', async () => {
  const [former, next] = [sectionOf('learner'), sectionNamed('Rosal')];
  const learner = school.server.db.get<{ id: number }>(
    "SELECT student_id AS id FROM users WHERE username = 'learner'",
  );
  const asRegistrar = await school.signIn('registrar');
  const move = { section_id: next, enrollment_date: '2026-10-07', grade_level: null };
  await dataOf(asRegistrar('PUT', `/tavrel/students/${learner?.id}`, move));
  school.server.db.run('DELETE FROM notifications');
  // The move takes effect on the 7th, so this day lies outside her stay in the former class.
  await asPrincipal('POST', '/tavrel/calendar', { ...typhoon, section_ids: [former] });
  expect(toldTo('learner')).toEqual([]);
  await asPrincipal('POST', '/tavrel/calendar', { ...typhoon, section_ids: [next] });
  expect(toldTo('learner')).toEqual([{ title: closed, body: 'Grade 7 Rosal · Class suspension: typhoon' }]);
});

// October 14 is eight days ahead, one more than daysAhead. A weekend has no planned classes to
// lose, and a make-up class falls on a Saturday that wasn't planned before, while hasOtherHours
// wants the day planned both times. The activity leaves the hours as they were.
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
