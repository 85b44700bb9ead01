import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { notify } from '../app/notify.ts';
import { notifyStaff, worksHere } from '../app/staffNotices.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import type { Standing } from '../core/viewer.ts';
import { idList, isWithinScope, type SectionRow, sectionRows } from '../directory/reach.ts';
import { rosterOf } from '../directory/roster.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import { leads } from '../support/anecdotal/access.ts';
import { resultOf } from './dayResult.ts';
import { attendsOn, sectionAttendance } from './sectionAttendance.ts';

/** What a learner's attendance must come to before the school asks about it. */
const mostPeriods = 3;
const daysInARow = 5;
const lookBack = 35;

export type Concern = { kind: 'periods' | 'days'; start_date: string; count: number };

/** Which thresholds these learners have crossed on a day. */
export function concernsOn(db: Database, section: SectionRow, learners: number[], date: string) {
  const roster = rosterOf(db, section.id, { start: date, end: date }).filter(({ id }) =>
    learners.includes(id),
  );
  const { days, recordsOf } = sectionAttendance(db, section, addDays(date, -lookBack), date, roster);
  return roster.map((learner): { learner: number; concerns: Concern[] } => {
    const own = days.filter((day) => day.is_class_day && attendsOn(learner, day.date)).reverse();
    const [today] = own;
    if (today?.date !== date) return { learner: learner.id, concerns: [] };
    const missed = recordsOf(learner, today).filter(
      ({ mark, period, stale }) => mark && mark.status !== 'present' && !period.closed && !stale,
    ).length;
    const present = own.findIndex((day) => resultOf(recordsOf(learner, day)) !== 'absent');
    const absent = present < 0 ? own : own.slice(0, present);
    const concerns: Concern[] = [];
    if (missed > mostPeriods) concerns.push({ kind: 'periods', start_date: date, count: missed });
    if (absent.length >= daysInARow) {
      concerns.push({ kind: 'days', start_date: absent.at(-1)?.date ?? date, count: absent.length });
    }
    return { learner: learner.id, concerns };
  });
}

type Alert = { learner_id: number; kind: Concern['kind']; date: string };

/** Whether an alert is as true as on its day: marks may have been corrected since, and classes called off. */
export function standingConcern(
  db: Database,
  section: SectionRow,
  { learner_id, kind, date }: Alert,
): Concern | undefined {
  const [now] = concernsOn(db, section, [learner_id], date);
  return now?.concerns.find((concern) => concern.kind === kind);
}

/** Ends the alerts about these days that are no longer true. */
function endUntrue(db: Database, learners: number[], { start, end }: Span): void {
  const known = db.all<Alert & { id: number; section_id: number }>(
    `SELECT a.* FROM json_each(:learners) l JOIN attendance_alerts a ON a.learner_id = l.value
     WHERE a.is_over = 0 AND a.start_date <= :end AND a.date >= :start`,
    { learners: idList(learners), start, end },
  );
  for (const alert of known) {
    const [section] = sectionRows(db, [alert.section_id]);
    if (section && standingConcern(db, section, alert)) continue;
    db.run('UPDATE attendance_alerts SET is_over = 1 WHERE id = ?', [alert.id]);
  }
}

/** Tells the adviser, or without one the school's heads, the learner and the family, once for each day or row of days. */
export function raiseAlerts(call: Call, section: SectionRow, date: string, marked: number[]): void {
  const { db, now } = call;
  // What is older was settled in its time.
  if (marked.length === 0 || date < addDays(manilaDate(now), -lookBack)) return;
  endUntrue(db, marked, { start: date, end: date });
  const missed = missedIn(db, marked, date);
  if (missed.length === 0) return;
  const heads = (standing: Standing) => leads(standing) && isWithinScope(db, standing, section.id);
  for (const { learner, concerns } of concernsOn(db, section, missed, date)) {
    for (const { kind, start_date, count } of concerns) {
      endUntrue(db, [learner], { start: start_date, end: date });
      const { id, changes } = db.run(
        `INSERT INTO attendance_alerts (learner_id, section_id, kind, start_date, date, count, created_at)
         SELECT :learner, :section, :kind, :start_date, :date, :count, :now WHERE NOT EXISTS (
           SELECT 1 FROM attendance_alerts
           WHERE learner_id = :learner AND kind = :kind AND is_over = 0 AND date BETWEEN :start_date AND :date)`,
        { learner, section: section.id, kind, start_date, date, count, now: now.toISOString() },
      );
      if (changes === 0) continue;
      const missed =
        kind === 'days'
          ? `${count} school days of absence in a row`
          : `${count} periods missed on ${dateLabel(date)}`;
      const news = {
        title: 'Attendance follow-up',
        body: `${nameOf(db, learner)} · ${missed}`,
        path: `/anecdotal?attendance_alert=${id}`,
      };
      const adviser = db.get<{ id: number }>(
        `SELECT u.id FROM users u WHERE u.teacher_id = ? AND ${worksHere}`,
        [section.adviser_id],
      );
      notify(call, { user: adviser?.id, learner, parentsOf: learner }, news);
      if (!adviser) notifyStaff(call, section.school_id, heads, news);
    }
  }
}

/** A parent may have several children here, an adviser has a whole class. */
const nameOf = (db: Database, learner: number) =>
  db.get<{ name: string }>('SELECT spoken_name AS name FROM learners WHERE id = ?', [learner])?.name;

/** Most marks say "present", and need no second look. */
function missedIn(db: Database, learners: number[], date: string): number[] {
  return db
    .all<{ id: number }>(
      `SELECT DISTINCT m.learner_id AS id FROM json_each(?) l
       JOIN attendance_marks m ON m.learner_id = l.value AND m.date = ? WHERE m.status <> 'present'`,
      [idList(learners), date],
    )
    .map(({ id }) => id);
}
