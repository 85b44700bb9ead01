import { setImmediate as nextTurn } from 'node:timers/promises';
import { type News, notifyEach } from '../app/notify.ts';
import { manilaDate } from '../core/clock.ts';
import { addDays, datesBetween } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { hasLeft } from '../directory/employment.ts';
import { idList, type SectionRow, sectionsOfSchool } from '../directory/reach.ts';
import { isPresentYear, linkInYear } from '../directory/schoolYear.ts';
import type { ClassSession } from './calendar.ts';
import { textOfClassDays } from './classDayTexts.ts';
import { schoolDaysBySection } from './daysBySection.ts';
import type { SchoolDay } from './schoolDays.ts';
import type { Span } from './yearLimits.ts';

/** What is called off later can still be read in the calendar. */
const daysAhead = 7;
const atOnce = 250;

/**
 * Makes a change of the calendar, and tells those whose classes it calls off in the next days, or no longer does. Answers
 * how many accounts these are.
 */
export function tellingOfClassDays(call: Call, change: () => void): number {
  const { db, viewer, now } = call;
  const today = manilaDate(now);
  const span = { start: today, end: addDays(today, daysAhead) };
  const dates = datesBetween(span.start, span.end);
  const sections = sectionsOfSchool(db, viewer);
  const before = schoolDaysBySection(db, sections, span);
  change();
  const after = schoolDaysBySection(db, sections, span);
  const changed = new Map(
    sections.map(({ id }) => [
      id,
      dates.filter((date) => hasOtherHours(before(id, date).day, after(id, date).day)),
    ]),
  );
  if (![...changed.values()].some((days) => days.length > 0)) return 0;

  const users = groupedBy(placesOf(call, sections, span), ({ user }) => user);
  const concerned = [...users.values()].filter((places) =>
    places.some(({ section }) => changed.get(section)?.length),
  );
  const named = new Map(
    sections.map(({ id, grade_name, section_name }) => [id, `${grade_name} ${section_name}`]),
  );
  const pathOf = linksTo(call);
  const newsOf = (places: Place[], unread: string[]): News => {
    const days = places.flatMap(({ section }) =>
      dates
        .filter((date) => unread.includes(date) || changed.get(section)?.includes(date))
        .map((date) => {
          const { day } = after(section, date);
          return { name: named.get(section) ?? '', date, session: hoursOf(day), reason: day.event_title };
        }),
    );
    return { ...textOfClassDays(days), path: pathOf(days.map(({ date }) => date)) };
  };
  call.afterwards(() => {
    telling = telling.then(() => tell(call, concerned, newsOf)).catch(console.error);
  });
  return concerned.length;
}

/** What is corrected at once replaces what was told just before. */
let telling = Promise.resolve();

/** Most accounts of a large school have to do with some class. Others are answered between some of them and the next. */
async function tell(call: Call, accounts: OwnPlaces[], newsOf: (places: Place[], unread: string[]) => News) {
  for (let from = 0; from < accounts.length; from += atOnce) {
    await nextTurn();
    if (!call.db.isOpen()) return;
    const some = accounts.slice(from, from + atOnce);
    call.db.transaction(() => {
      const unread = takeUnread(call, some);
      notifyEach(
        call,
        some.map((places) => {
          const [{ user }] = places;
          return { user, ...newsOf(places, unread.get(user) ?? []) };
        }),
      );
    });
  }
}

/** A weekend that gets or loses a make-up class is no day off. */
const hasOtherHours = (was: SchoolDay, is: SchoolDay) =>
  was.is_planned && is.is_planned && hoursOf(was) !== hoursOf(is);

/** Whoever has classes in the morning only has all of them when the school closes at noon. */
function hoursOf({ class_session, periods }: SchoolDay): ClassSession {
  const due = periods.filter(({ is_due }) => is_due);
  return due.length > 0 && !due.some(({ closed }) => closed) ? 'full_day' : class_session;
}

type Place = { user: number; section: number };
type OwnPlaces = [Place, ...Place[]];

/** The accounts of those who learn or teach in the classes in these days, and of the learners' families. */
function placesOf({ db, viewer }: Call, sections: SectionRow[], { start, end }: Span): Place[] {
  return db.all<Place>(
    `WITH asked AS (SELECT value AS id FROM json_each(:sections)),
       learners_here AS (SELECT learner_id, section_id FROM stays_now WHERE section_id IN (SELECT id FROM asked)),
       teaching AS (
         SELECT adviser_id AS teacher_id, id AS section_id FROM sections WHERE id IN (SELECT id FROM asked)
         UNION SELECT e.teacher_id, e.section_id FROM schedule_entries e
         JOIN terms t ON t.school_year_id = :year AND t.term = e.term AND t.start_date <= :end AND t.end_date >= :start
         WHERE e.section_id IN (SELECT id FROM asked)
           AND COALESCE(e.effective_start <= :end, 1) AND COALESCE(e.effective_end >= :start, 1)),
       places AS (
         SELECT u.id AS user, h.section_id AS section FROM learners_here h JOIN users u ON u.student_id = h.learner_id
         UNION SELECT u.id, h.section_id FROM learners_here h JOIN family_links f ON f.learner_id = h.learner_id
         JOIN users u ON u.parent_id = f.parent_id
         UNION SELECT u.id, c.section_id FROM teaching c JOIN users u ON u.teacher_id = c.teacher_id WHERE NOT ${hasLeft()})
     SELECT p.user, p.section FROM places p JOIN users u ON u.id = p.user
     WHERE u.is_active = 1 AND u.access_state = 'active' AND u.id <> :me ORDER BY p.user, p.section`,
    {
      sections: idList(sections.map(({ id }) => id)),
      year: viewer.school_year_id,
      start,
      end,
      me: viewer.account.id,
    },
  );
}

export const classDaysPath = (school: number) => `/attendance/calendar?of_school=${school}&days=`;

/** The days stand in the link, so that later news of them can take the place of what wasn't read. */
function linksTo({ db, viewer }: Call): (days: string[]) => string {
  const year = viewer.school_year_id;
  const isPresent = isPresentYear(db, year);
  return (days) => {
    const path = classDaysPath(viewer.school_id) + [...new Set(days)].sort();
    return isPresent ? path : linkInYear(path, year);
  };
}

/** Removes what these accounts haven't read of the days to come, and answers which days that told each of them. */
function takeUnread({ db, viewer, now }: Call, accounts: OwnPlaces[]): Map<number, string[]> {
  const today = manilaDate(now);
  const unread = db
    .all<{ id: number; user: number; path: string }>(
      `SELECT id, user_id AS user, path FROM notifications
       WHERE user_id IN (SELECT value FROM json_each(:users)) AND read_at IS NULL AND path LIKE :path || '%'`,
      { path: classDaysPath(viewer.school_id), users: idList(accounts.map(([{ user }]) => user)) },
    )
    .map(({ path, ...notice }) => ({ ...notice, days: path.match(/\d{4}-\d\d-\d\d/g) ?? [] }))
    .filter(({ days }) => days.some((day) => day >= today));
  db.run('DELETE FROM notifications WHERE id IN (SELECT value FROM json_each(?))', [
    idList(unread.map(({ id }) => id)),
  ]);
  const ofUsers = groupedBy(unread, ({ user }) => user);
  return new Map([...ofUsers].map(([user, notices]) => [user, notices.flatMap(({ days }) => days)]));
}
