import { type News, notifyEach } from '../app/notify.ts';
import { manilaDate } from '../core/clock.ts';
import { addDays, datesBetween, latest } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { hasLeft } from '../directory/employment.ts';
import { idList, type SectionRow, sectionsOfSchool } from '../directory/reach.ts';
import { isPresentYear, linkInYear } from '../directory/schoolYear.ts';
import { isHere } from '../directory/staysViews.ts';
import { type CalendarEvent, type ClassSession, covers } from './calendar.ts';
import { type ClassDay, textOfClassDays } from './classDayTexts.ts';
import { schoolDaysBySection } from './daysBySection.ts';
import type { SchoolDay } from './schoolDays.ts';
import { type Span, yearSpan } from './yearLimits.ts';

/** What is called off later can still be read in the calendar. */
const daysAhead = 7;

/**
 * Makes a change of these events, and tells those whose classes it calls off in the next days, or no longer does. Answers
 * how many accounts these are.
 */
export function tellingOfClassDays(
  call: Call,
  events: Pick<CalendarEvent, 'event_type' | 'event_date' | 'end_date'>[],
  change: () => void,
): number {
  const { db, viewer, now } = call;
  const start = manilaDate(now);
  // Whoever reads that a break begins also reads when it ends, and later that it ends on another day.
  const end = events.map(({ event_date, end_date }) => end_date ?? event_date).reduce(latest);
  const soon = addDays(start, daysAhead);
  const isNear = events.some(
    ({ event_type, event_date }) => event_date <= soon || event_type === 'class_start',
  );
  if (end < start || !isNear) {
    change();
    return 0;
  }
  const sections = sectionsOfSchool(db, viewer);
  const before = schoolDaysBySection(db, sections, { start, end });
  change();
  const after = schoolDaysBySection(db, sections, { start, end: yearSpan(db, viewer.school_year_id).end });
  const dates = datesBetween(start, end);
  const changed = new Map(
    sections.map(({ id }) => {
      const others = dates.filter((date) => hasOtherHours(before(id, date).day, after(id, date).day));
      // A holiday within a break isn't new, but would read like a class day if it were left out.
      const isOff = (date: string) => {
        const { is_planned, class_session } = after(id, date).day;
        return is_planned && class_session === 'none' && events.some((event) => covers(event, date));
      };
      return [id, others.length > 0 ? dates.filter((date) => others.includes(date) || isOff(date)) : []];
    }),
  );
  const touched = sections.filter(({ id }) => changed.get(id)?.length);
  if (touched.length === 0) return 0;

  const unread = unreadNotices(call);
  const newsOf = newsOfDays(call, sections, after);
  const outdated: number[] = [];
  const news: (News & { user: number })[] = [];
  for (const [user, places] of groupedBy(placesOf(call, touched, { start, end }), ({ user }) => user)) {
    const own = places.flatMap(({ section, since, until }) =>
      (changed.get(section) ?? [])
        .filter((date) => (since ?? date) <= date && date <= (until ?? date))
        .map((date) => `${date}.${section}`),
    );
    if (own.length === 0) continue;
    const replaced = (unread.get(user) ?? []).filter(({ days }) => days.some((day) => own.includes(day)));
    outdated.push(...replaced.map(({ id }) => id));
    news.push({ user, ...newsOf([...own, ...replaced.flatMap(({ days }) => days)]) });
  }
  db.run('DELETE FROM notifications WHERE id IN (SELECT value FROM json_each(?))', [idList(outdated)]);
  notifyEach(call, news);
  return news.length;
}

/** A weekend that gets or loses a make-up class is no day off. */
const hasOtherHours = (was: SchoolDay, is: SchoolDay) =>
  was.is_planned && is.is_planned && hoursOf(was) !== hoursOf(is);

/** Whoever has classes in the morning only has all of them when the school closes at noon. */
function hoursOf({ class_session, periods }: SchoolDay): ClassSession {
  const due = periods.filter(({ is_due }) => is_due);
  return due.length > 0 && !due.some(({ closed }) => closed) ? 'full_day' : class_session;
}

type Place = { user: number; section: number; since: string | null; until: string | null };

/** The accounts of those who learn or teach in the classes in these days, and of the learners' families. */
function placesOf({ db, viewer }: Call, sections: SectionRow[], { start, end }: Span): Place[] {
  return manyRows<Place>(
    db,
    ['user', 'section', 'since', 'until'],
    `WITH asked AS (SELECT value AS id FROM json_each(:sections)),
       learning AS (
         SELECT e.learner_id, e.section_id, e.enrolled_on, e.exit_date FROM asked a
         JOIN enrollments e ON e.section_id = a.id AND e.enrolled_on <= :end AND ${isHere('e', ':start')}),
       teaching AS (
         SELECT adviser_id AS teacher_id, id AS section_id FROM sections WHERE id IN (SELECT id FROM asked)
         UNION SELECT e.teacher_id, e.section_id FROM schedule_entries e
         JOIN terms t ON t.school_year_id = :year AND t.term = e.term AND t.start_date <= :end AND t.end_date >= :start
         WHERE e.section_id IN (SELECT id FROM asked)
           AND COALESCE(e.effective_start <= :end, 1) AND COALESCE(e.effective_end >= :start, 1)),
       places AS (
         SELECT u.id AS user, l.section_id AS section, l.enrolled_on AS since, l.exit_date AS until
         FROM learning l JOIN users u ON u.student_id = l.learner_id
         UNION SELECT u.id, l.section_id, l.enrolled_on, l.exit_date
         FROM learning l JOIN family_links f ON f.learner_id = l.learner_id JOIN users u ON u.parent_id = f.parent_id
         UNION SELECT u.id, c.section_id, NULL, NULL
         FROM teaching c JOIN users u ON u.teacher_id = c.teacher_id WHERE NOT ${hasLeft()})
     SELECT p.* FROM places p JOIN users u ON u.id = p.user
     WHERE u.is_active = 1 AND u.access_state = 'active' AND u.id <> :me`,
    {
      sections: idList(sections.map(({ id }) => id)),
      year: viewer.school_year_id,
      start,
      end,
      me: viewer.account.id,
    },
  );
}

/**
 * The link of a notice lists of which days of which classes it tells, such as `2026-10-07.12`, so that later news of one of
 * them can take its place. The last day stands first: notices of days to come are found by it.
 */
const classDaysPath = (school: number) => `/attendance/calendar?of_school=${school}&days=`;

/** By account. */
function unreadNotices({ db, viewer, now }: Call) {
  const notices = manyRows<{ id: number; user_id: number; path: string }>(
    db,
    ['id', 'user_id', 'path'],
    "SELECT * FROM notifications WHERE read_at IS NULL AND path BETWEEN :path || :today AND :path || '~'",
    { path: classDaysPath(viewer.school_id), today: manilaDate(now) },
  ).map(({ path, ...notice }) => ({ ...notice, days: path.match(/\d{4}-\d\d-\d\d\.\d+/g) ?? [] }));
  return groupedBy(notices, ({ user_id }) => user_id);
}

/** Most accounts of a class read the same. */
function newsOfDays(
  { db, viewer, now }: Call,
  sections: SectionRow[],
  dayOf: ReturnType<typeof schoolDaysBySection>,
): (days: string[]) => News {
  const year = viewer.school_year_id;
  const isPresent = isPresentYear(db, year);
  const today = manilaDate(now);
  const names = new Map(
    sections.map(({ id, grade_name, section_name }) => [id, `${grade_name} ${section_name}`]),
  );
  const known = new Map<string, News>();

  function classDay(day: string): ClassDay {
    const [date = '', section] = day.split('.');
    const found = dayOf(Number(section), date).day;
    return {
      name: names.get(Number(section)) ?? '',
      date,
      session: hoursOf(found),
      reason: found.event_title,
    };
  }

  return (days) => {
    const listed = [...new Set(days)].filter((day) => day >= today).sort();
    const path = classDaysPath(viewer.school_id) + listed.toReversed();
    const news = known.get(path) ?? {
      ...textOfClassDays(listed.map(classDay)),
      path: isPresent ? path : linkInYear(path, year),
    };
    known.set(path, news);
    return news;
  };
}
