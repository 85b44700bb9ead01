import { setImmediate as nextTurn } from 'node:timers/promises';
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { notify } from '../app/notify.ts';
import { notifyStaff, settleNotices, worksHere } from '../app/staffNotices.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays, earliest } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import type { Standing } from '../core/viewer.ts';
import { idList, isWithinScope, type SectionRow, sectionRows } from '../directory/reach.ts';
import { rosterOf } from '../directory/roster.ts';
import { type CalendarEvent, changesDays } from '../scheduling/calendar.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import { leads } from '../support/anecdotal/access.ts';
import { type Concern, concernsIn, followUp, type LearnerDay } from './absences.ts';
import { missedAll, resultOf } from './dayResult.ts';
import { attendsOn, sectionAttendance } from './sectionAttendance.ts';

/** Marks of earlier days are history: nobody is told of them any more. */
const lookBack = 35;

export type Alert = Concern & { id: number; learner_id: number; section_id: number };

/** What there is to ask about these learners' days in a section. */
function concernsOf(
  db: Database,
  section: SectionRow,
  learners: number[],
  span: Span,
): Map<number, Concern[]> {
  const classmates = rosterOf(db, section.id, span);
  const asked = classmates.filter(({ id }) => learners.includes(id));
  const { days, recordsOf } = sectionAttendance(db, section, span.start, span.end, asked);
  const marked = markedDates(
    db,
    section,
    classmates.map(({ id }) => id),
    days.map(({ date }) => date),
  );
  return new Map(
    asked.map((learner) => {
      const own = days
        .filter((day) => day.is_class_day && attendsOn(learner, day.date))
        .map((day): LearnerDay => {
          const { date } = day;
          const records = recordsOf(learner, day);
          const missed = records.filter(
            ({ mark, period, stale }) => mark && mark.status !== 'present' && !period.closed && !stale,
          ).length;
          const isAbsent = missed > 0 && missedAll(resultOf(records), day.periods);
          return { date, missed, result: isAbsent ? 'absent' : marked.has(date) ? 'other' : 'unmarked' };
        });
      return [learner.id, concernsIn(own)];
    }),
  );
}

/** On which of the dates anybody of the class has a mark. */
function markedDates(db: Database, section: SectionRow, classmates: number[], dates: string[]): Set<string> {
  const rows = db.all<{ date: string }>(
    `SELECT d.value AS date FROM json_each(:dates) d WHERE EXISTS (
       SELECT 1 FROM json_each(:classmates) l JOIN attendance_marks m ON m.learner_id = l.value AND m.date = d.value
       WHERE m.section_id = :section AND m.status IS NOT NULL)`,
    { dates: JSON.stringify(dates), classmates: idList(classmates), section: section.id },
  );
  return new Set(rows.map(({ date }) => date));
}

/** An alert as the marks and the calendar have it now; nothing if they no longer say it. */
export function standingConcern(db: Database, section: SectionRow, alert: Alert): Concern | undefined {
  const span = { start: alert.start_date, end: addDays(alert.date, lookBack) };
  const concerns = concernsOf(db, section, [alert.learner_id], span).get(alert.learner_id) ?? [];
  return followUp([alert], concerns, alert.date).known[0]?.now;
}

/**
 * Tells the adviser, or without one the school's heads, the learner and the family, once for each day or row of days. As
 * long as they haven't read it, the notice counts on with the marks.
 */
export function raiseAlerts(call: Call, section: SectionRow, date: string, marked: number[]): void {
  const { db, now } = call;
  const today = manilaDate(now);
  const start = addDays(date, -lookBack);
  if (marked.length === 0 || date < addDays(today, -lookBack)) return;
  const missed = missedIn(db, marked, date);
  // Most marks say "present", and change nothing.
  const alerts = db.all<Alert>(
    `SELECT a.* FROM json_each(:marked) l JOIN attendance_alerts a ON a.learner_id = l.value
     WHERE a.is_over = 0 AND a.date >= :start AND ((a.start_date <= :date AND a.date >= :date)
       OR (a.kind = 'days' AND a.learner_id IN (SELECT value FROM json_each(:missed))))
     ORDER BY a.id DESC`,
    { marked: idList(marked), missed: idList(missed), start, date },
  );
  const since = alerts.reduce((first, { start_date }) => earliest(first, start_date), start);
  const bySection = groupedBy(alerts, ({ section_id }) => section_id);
  // Whoever has changed classes may have an alert in the former one.
  for (const one of sectionRows(db, [...new Set([section.id, ...bySection.keys()])])) {
    const known = groupedBy(bySection.get(one.id) ?? [], ({ learner_id }) => learner_id);
    const learners = [...new Set([...(one.id === section.id ? missed : []), ...known.keys()])];
    if (learners.length === 0) continue;
    const concerns = concernsOf(db, one, learners, { start: since, end: today });
    for (const learner of learners) {
      const next = followUp(known.get(learner) ?? [], concerns.get(learner) ?? [], date);
      for (const { alert, now } of next.known) goOn(call, alert, now);
      for (const concern of next.news) tell(call, one, learner, concern);
    }
  }
}

type EventDays = Pick<CalendarEvent, 'event_date' | 'end_date' | 'event_type' | 'class_session'>;

/**
 * The calendar may call days off, or not after all, whose absences were told already. A large school has thousands of
 * these: they are looked at after the answer, and others are answered in between.
 */
export function reviewAlerts(call: Call, events: EventDays[]): void {
  call.afterwards(async () => {
    for (const event of events.filter(changesDays)) await lookAgain(call, toldDuring(call, event));
  });
}

/** One learner after the other: a whole class at once would leave no moment for other requests. */
let reviews = Promise.resolve();

/** Some days of the learner may belong to another class now, or to none. */
export function reviewAlertsOf(call: Call, learner: number): void {
  call.afterwards(() => {
    const told = toldOf(call, learner);
    reviews = reviews.then(() => lookAgain(call, told));
  });
}

type Told = { learner_id: number; section_id: number; date: string };

async function lookAgain(call: Call, told: Told[]): Promise<void> {
  const { db } = call;
  for (const alerts of groupedBy(told, ({ section_id, date }) => `${section_id} ${date}`).values()) {
    await nextTurn();
    if (!db.isOpen()) return;
    const [{ section_id, date }] = alerts;
    const learners = alerts.map(({ learner_id }) => learner_id);
    try {
      db.transaction(() => {
        for (const section of sectionRows(db, [section_id])) raiseAlerts(call, section, date, learners);
      });
    } catch (error) {
      console.error(`Attendance alerts of section ${section_id} on ${date}`, error);
    }
  }
}

const toldOf = ({ db, now }: Call, learner: number): Told[] =>
  db.all(
    'SELECT DISTINCT learner_id, section_id, date FROM attendance_alerts WHERE learner_id = ? AND date >= ?',
    [learner, addDays(manilaDate(now), -lookBack)],
  );

/** The learners with alerts during the event, by class and day. */
function toldDuring({ db, viewer }: Call, { event_date: start, end_date }: EventDays): Told[] {
  return db.all(
    `SELECT DISTINCT a.learner_id, a.section_id, max(a.start_date, :start) AS date
     FROM attendance_alerts a JOIN sections s ON s.id = a.section_id
     WHERE s.school_id = :school AND s.school_year_id = :year AND a.start_date <= :end AND a.date >= :start`,
    { start, end: end_date ?? start, school: viewer.school_id, year: viewer.school_year_id },
  );
}

function goOn(call: Call, alert: Alert, now: Concern | undefined): void {
  const { db } = call;
  const { id, learner_id } = alert;
  if (!now) {
    db.run('UPDATE attendance_alerts SET is_over = 1 WHERE id = ?', [id]);
    settleNotices(call, pathOf(id));
  } else if (now.count !== alert.count || now.date !== alert.date || now.start_date !== alert.start_date) {
    const { start_date, date, count } = now;
    db.run('UPDATE attendance_alerts SET start_date = ?, date = ?, count = ? WHERE id = ?', [
      ...[start_date, date, count],
      id,
    ]);
    db.run('UPDATE notifications SET body = ? WHERE path = ? AND read_at IS NULL', [
      bodyOf(db, learner_id, now),
      pathOf(id),
    ]);
  }
}

function tell(call: Call, section: SectionRow, learner: number, concern: Concern): void {
  const { db, now } = call;
  const { id } = db.run(
    `INSERT INTO attendance_alerts (learner_id, section_id, kind, start_date, date, count, created_at)
     VALUES (:learner, :section, :kind, :start_date, :date, :count, :now)`,
    { ...concern, learner, section: section.id, now: now.toISOString() },
  );
  const news = { title: 'Attendance follow-up', body: bodyOf(db, learner, concern), path: pathOf(id) };
  const adviser = db.get<{ id: number }>(`SELECT u.id FROM users u WHERE u.teacher_id = ? AND ${worksHere}`, [
    section.adviser_id,
  ]);
  notify(call, { user: adviser?.id, learner, parentsOf: learner }, news);
  const heads = (standing: Standing) => leads(standing) && isWithinScope(db, standing, section.id);
  if (!adviser) notifyStaff(call, section.school_id, heads, news);
}

const pathOf = (alert: number) => `/anecdotal?attendance_alert=${alert}`;

/** A parent may have several children here, an adviser has a whole class. */
function bodyOf(db: Database, learner: number, { kind, date, count }: Concern): string {
  const name = db.get<{ name: string }>('SELECT spoken_name AS name FROM learners WHERE id = ?', [
    learner,
  ])?.name;
  const missed =
    kind === 'days'
      ? `${count} school days of absence in a row`
      : `${count} periods missed on ${dateLabel(date)}`;
  return `${name} · ${missed}`;
}

function missedIn(db: Database, learners: number[], date: string): number[] {
  return db
    .all<{ id: number }>(
      `SELECT DISTINCT m.learner_id AS id FROM json_each(?) l
       JOIN attendance_marks m ON m.learner_id = l.value AND m.date = ? WHERE m.status <> 'present'`,
      [idList(learners), date],
    )
    .map(({ id }) => id);
}
