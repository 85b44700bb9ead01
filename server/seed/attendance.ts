/*
 * Fills the attendance of past school days class by class. pastClasses collects the days and
 * learners, buildExceptions draws the absences and late arrivals, and markOthersPresent then fills
 * the gaps with 'present' in the database. That order matters, because the second insert skips
 * each mark that exists. One period in some classes is left open, and buildRequests lets a few
 * learners answer for it. The demo adviser's class is also filled back to the start of the year
 * before letSomeStayAway runs on it.
 */
import { checkInStatus, timeAfter } from '../attendance/periodClock.ts';
import type { MarkStatus } from '../attendance/sectionAttendance.ts';
import type { Database, SqlValue } from '../core/database.ts';
import { addDays, earliest } from '../core/dates.ts';
import { absenceReasons } from '../forms/absenceReasons.ts';
import { sessionAt } from '../scheduling/calendar.ts';
import { type SchoolDay, schoolDays } from '../scheduling/schoolDays.ts';
import { insertRows } from './insertRows.ts';
import { letSomeStayAway } from './oftenAway.ts';
import type { Enrollment } from './people.ts';
import type { Random } from './random.ts';
import type { Section } from './sections.ts';
import type { Term } from './years.ts';

type Row = Record<string, SqlValue>;
type Period = SchoolDay['periods'][number];
type Account = { id: number; username: string; teacher_id: number | null };
/**
 * Sections, enrollments and users are matched by id, so these are the same rows that the database
 * already holds. Dates are ISO text and can be compared as strings.
 */
type Given = {
  sections: Section[];
  enrollments: Enrollment[];
  users: Account[];
  terms: Term[];
  today: string;
};

/** A class and its school days of some time, as far as they are over. */
type PastClass = { section: Section; learners: Enrollment[]; days: SchoolDay[]; isMarked?: boolean };

/** The attendance of this term and of all of last month up to yesterday. */
export function seedAttendance(db: Database, given: Given, random: Random): void {
  // The same list goes to all three builders, so they agree on which period is left open.
  const classes = pastClasses(db, given);
  insertRows(db, 'attendance_marks', buildExceptions(classes, given.users, random));
  markOthersPresent(db, classes);
  insertRows(db, 'attendance_requests', buildRequests(classes));
  const adviser = given.users.find(({ username }) => username === 'adviser');
  const advisory = classes.find(({ section }) => section.adviser_id === adviser?.teacher_id);
  if (!advisory) return;
  seedEarlierMonths(db, given, advisory.section, random);
  letSomeStayAway(db, advisory.section.id);
}

/** The adviser's class also has the months before, so that its past terms are complete. */
function seedEarlierMonths(db: Database, given: Given, section: Section, random: Random): void {
  // The span ends the day before the one already seeded, so no day is handled twice.
  const { term, start } = seededSpan(given);
  // Takes the first term listed for the year, so the terms have to be in order of date.
  const yearStart =
    given.terms.find((one) => one.school_year_id === term.school_year_id)?.start_date ?? start;
  // isMarked keeps the last period of this older span from being left open, as that is meant for
  // the most recent day.
  const past = { ...pastClass(db, given, section, yearStart, addDays(start, -1)), isMarked: true };
  insertRows(db, 'attendance_marks', buildExceptions([past], given.users, random));
  markOthersPresent(db, [past]);
}

/**
 * On 10 September the first of the month less one day is 31 August, so lastMonth is 1 August. A
 * term that began in June gives the June date instead, as the earlier one wins.
 */
function seededSpan({ terms, today }: Given) {
  const term = terms.find(({ start_date, end_date }) => start_date <= today && end_date >= today);
  // Seeding on a day between two terms stops here.
  if (!term) throw new Error(`No term holds ${today}.`);
  const lastMonth = `${addDays(`${today.slice(0, 7)}-01`, -1).slice(0, 7)}-01`;
  return { term, start: earliest(term.start_date, lastMonth) };
}

/**
 * Ends with yesterday, so today's periods stay free for marking.
 */
function pastClasses(db: Database, given: Given): PastClass[] {
  const { term, start } = seededSpan(given);
  return given.sections
    .filter(({ school_year_id }) => school_year_id === term.school_year_id)
    .map((section) => pastClass(db, given, section, start, addDays(given.today, -1)));
}

function pastClass(
  db: Database,
  { enrollments }: Given,
  section: Section,
  start: string,
  end: string,
): PastClass {
  // Closed periods go first, then the days left empty. The last day is therefore one with at least
  // one period, which isUnmarked and buildRequests rely on; isUnmarked compares the day and period
  // objects themselves, so they must not be copied after this.
  return {
    section,
    learners: enrollments.filter(({ section_id }) => section_id === section.id),
    days: schoolDays(db, section, start, end)
      .map((day) => ({ ...day, periods: day.periods.filter(({ closed }) => !closed) }))
      .filter(({ periods }) => periods.length > 0),
  };
}

/** In every third class the last period of the last day still waits to be marked. */
const isUnmarked = ({ section, days, isMarked }: PastClass, day: SchoolDay, period: Period) =>
  !isMarked && section.id % 3 === 0 && day === days.at(-1) && period === day.periods.at(-1);

/**
 * 09:00 UTC is 17:00 at UTC+8, after the school day.
 */
const recordedAt = (date: string) => `${date}T09:00:00.000Z`;

/** The marks of everyone who wasn't simply present: some 6 of 100 days. */
function buildExceptions(classes: PastClass[], users: Account[], random: Random): Row[] {
  const accountOf = (period: Period) =>
    users.find(({ teacher_id }) => teacher_id === period.teacher_id)?.id ?? null;
  return classes.flatMap((past) =>
    past.learners.flatMap((learner) => {
      // Drawn once for each learner, so that absences gather on a few. The average is 0.04 × 0.3 +
      // 0.96 × 0.05 = 0.06, or 6 of 100 days.
      const isOftenAway = random.chance(0.04);
      return past.days.flatMap((day) => {
        // Days outside the learner's stay are dropped before a number is drawn for them.
        if (!attends(learner, day.date) || !random.chance(isOftenAway ? 0.3 : 0.05)) return [];
        return unusualDay(day, random).map(({ period, ...mark }) => ({
          learner_id: learner.learner_id,
          date: day.date,
          schedule_id: period.id,
          section_id: past.section.id,
          ...mark,
          recorded_by: accountOf(period),
          recorded_at: recordedAt(day.date),
        }));
      });
    }),
  );
}

type Exception = { period: Period; status: MarkStatus; time_in: string | null; remarks: string | null };

/**
 * Of ten draws, four are a whole day away with a reason, one is half a day, one skips the last
 * period and four are a late arrival. Periods not returned here are marked present later.
 */
function unusualDay({ periods }: SchoolDay, random: Random): Exception[] {
  const away = (which: Period[], status: MarkStatus = 'absent', remarks: string | null = null) =>
    which.map((period) => ({ period, status, time_in: null, remarks }));
  const kind = random.below(10);
  if (kind < 4) {
    // 'b.1' stands twice, which makes it half of the draws.
    const reason = random.pick(['b.1', 'b.1', 'a.4', 'd.1']);
    return away(periods, 'absent', absenceReasons[reason]);
  }
  if (kind < 5) {
    const session = random.pick(['morning', 'afternoon']);
    // A class without periods in the drawn session gives no marks, so the learner counts as
    // present.
    return away(periods.filter(({ time_start }) => sessionAt(time_start) === session));
  }
  if (kind < 6) return away(periods.slice(-1), 'cutting_class');
  // The delay is 11 to 19 minutes, and checkInStatus decides what that means for the period.
  const time = timeAfter(periods[0]?.time_start ?? '', 11 + random.below(9));
  return periods
    .slice(0, 1)
    .map((period) => ({ period, status: checkInStatus(period, time), time_in: time, remarks: null }));
}

/**
 * Both the first and the last day count as attended; without an exit date the stay is open.
 */
function attends({ enrolled_on, exit_date }: Enrollment, date: string): boolean {
  return enrolled_on <= date && (exit_date ?? date) >= date;
}

/** Marks all the others present, in one statement: there are some hundred thousand of them late in a term. */
function markOthersPresent(db: Database, classes: PastClass[]): void {
  // Each entry holds the date, the schedule id and the time of recording, in the order in which
  // the statement reads them as 0, 1 and 2.
  const periods = classes.flatMap((past) =>
    past.days.flatMap((day) =>
      day.periods
        .filter((period) => !isUnmarked(past, day, period))
        .map((period) => [day.date, period.id, recordedAt(day.date)]),
    ),
  );
  // All periods travel as one JSON parameter. A teacher without an account leaves recorded_by null
  // because of the left join, and SQLite needs the WHERE true to tell ON CONFLICT from a join
  // condition.
  db.run(
    `INSERT INTO attendance_marks
       (learner_id, date, schedule_id, section_id, status, time_in, recorded_by, recorded_at)
     SELECT n.learner_id, p.value ->> 0, e.id, e.section_id, 'present', e.time_start, u.id, p.value ->> 2
     FROM json_each(?) p
     JOIN schedule_entries e ON e.id = p.value ->> 1
     JOIN enrollments n ON n.section_id = e.section_id AND n.enrolled_on <= p.value ->> 0
       AND COALESCE(n.exit_date, p.value ->> 0) >= p.value ->> 0
     LEFT JOIN users u ON u.teacher_id = e.teacher_id
     WHERE true ON CONFLICT DO NOTHING`,
    [JSON.stringify(periods)],
  );
}

/** Learners who have answered for an unmarked period and wait for their teacher, adviser or beadle. */
function buildRequests(classes: PastClass[]): Row[] {
  return classes.flatMap((past) => {
    const day = past.days.at(-1);
    const period = day?.periods.at(-1);
    if (!day || !period || !isUnmarked(past, day, period)) return [];
    // Takes the fifth to seventh learner, or fewer in a small class. They answer 0, 6 and 12
    // minutes after the start, and the second one's request counts as sent offline.
    return past.learners.slice(4, 7).map(({ learner_id }, index) => {
      const time = timeAfter(period.time_start, index * 6);
      return {
        learner_id,
        schedule_id: period.id,
        date: day.date,
        requested_status: checkInStatus(period, time),
        submission_source: index === 1 ? 'offline' : 'direct',
        requested_at: new Date(`${day.date}T${time}:00+08:00`).toISOString(),
      };
    });
  });
}
