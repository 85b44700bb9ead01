import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import { idList, type SectionRow, sectionRows } from '../directory/reach.ts';
import { schoolDays } from '../scheduling/schoolDays.ts';
import { entriesOfHour } from '../scheduling/standing.ts';
import { type GradeItem, itemsOf } from './items.ts';
import type { OpenLoad } from './reach.ts';

type Section = Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;
type Coverage = { schedule_id: number; start: string; end: string };

/**
 * How often the period has met up to the moment, on which days, and the last day that this covers. Only marks of these
 * days count as scores: later meetings, or a morning before classes were suspended, would make up for an absence.
 */
export function meetingsHeld(db: Database, section: Section, coverage: Coverage, moment: Date) {
  const today = manilaDate(moment);
  const time = manilaTime(moment);
  const hasBegun = (date: string, start: string) => date < today || (date === today && start <= time);
  const { ofHour, marked } = markedDays(db, coverage);
  const days = schoolDays(db, section, coverage.start, coverage.end)
    .filter(({ date, periods }) =>
      periods.some(
        ({ id, closed, time_start, is_due }) =>
          ofHour.has(id) && !closed && hasBegun(date, time_start) && (is_due || marked.has(date)),
      ),
    )
    .map(({ date }) => date);
  return { held: days.length, counted_to: days.at(-1) ?? addDays(coverage.start, -1), days };
}

/**
 * The entries of the period's weekly hour, and the days with a mark in one of them. Before a class was entered into the
 * program, it has met on these.
 */
function markedDays(db: Database, { schedule_id, start, end }: Coverage) {
  const entries = db.all<{ id: number }>(entriesOfHour, { schedule: schedule_id }).map(({ id }) => id);
  const rows = db.all<{ date: string }>(
    `SELECT DISTINCT date FROM attendance_marks
     WHERE schedule_id IN (SELECT value FROM json_each(?)) AND status IS NOT NULL AND date BETWEEN ? AND ?`,
    [idList(entries), start, end],
  );
  return { ofHour: new Set(entries), marked: new Set(rows.map(({ date }) => date)) };
}

/**
 * The meetings of an attendance item in which less than half of the class has a mark: they count as held, and cost everyone
 * else a point.
 */
export function unmarkedDays(db: Database, load: Pick<OpenLoad, 'id'>, itemId: number): string[] {
  const item = itemsOf(db, load).find(({ id }) => id === itemId);
  const days: string[] = JSON.parse(item?.attendance_days ?? '[]');
  if (!item?.attendance_schedule_id) return [];
  return db
    .all<{ day: string }>(
      `SELECT d.value AS day FROM json_each(:days) d CROSS JOIN schedule_entries p ON p.id = :schedule
       CROSS JOIN enrollments e ON e.section_id = p.section_id AND d.value BETWEEN e.enrolled_on AND COALESCE(e.exit_date, d.value)
       LEFT JOIN attendance_marks m ON m.learner_id = e.learner_id AND m.date = d.value AND m.status IS NOT NULL
         AND m.schedule_id IN (${entriesOfHour})
       GROUP BY d.value HAVING COUNT(DISTINCT m.learner_id) * 2 < COUNT(DISTINCT e.learner_id) ORDER BY d.value`,
      { days: JSON.stringify(days), schedule: item.attendance_schedule_id },
    )
    .map(({ day }) => day);
}

/**
 * A point for every meeting that the learner attended while enrolled; no entry for a learner without marks. The joins
 * keep their order, from the class to its learners: the marks of the whole school are many.
 */
export function attendanceScores(db: Database, item: GradeItem): Record<string, number> {
  const rows = db.all<{ learner_id: number; attended: number }>(
    `SELECT m.learner_id, SUM(m.status IN ('present', 'late')) AS attended
     FROM schedule_entries p
     CROSS JOIN enrollments e ON e.section_id = p.section_id
     CROSS JOIN attendance_marks m ON m.learner_id = e.learner_id AND m.section_id = e.section_id
       AND m.date >= e.enrolled_on AND m.date <= COALESCE(e.exit_date, m.date)
     WHERE p.id = :schedule AND m.status IS NOT NULL AND m.schedule_id IN (${entriesOfHour}) AND m.date BETWEEN :start AND :end
       AND (:days IS NULL OR m.date IN (SELECT value FROM json_each(:days)))
     GROUP BY m.learner_id`,
    {
      schedule: item.attendance_schedule_id,
      start: item.date_given,
      end: item.attendance_counted_to,
      days: item.attendance_days,
    },
  );
  return Object.fromEntries(
    rows.map(({ learner_id, attended }) => [learner_id, Math.min(attended, item.highest_possible_score)]),
  );
}

/**
 * What those could reach whose time in the class began or ended within the item's: nobody is measured by meetings of
 * days on which they were elsewhere.
 */
export function highestScores(
  db: Database,
  item: GradeItem,
  scores: Record<string, number>,
): Record<string, number> {
  const { attendance_schedule_id, attendance_days, date_given: start, attendance_counted_to: end } = item;
  if (!attendance_schedule_id || !start || !end) return {};
  const stays = db.all<{ learner_id: number; section_id: number; first: string; last: string }>(
    `SELECT e.learner_id, e.section_id, e.enrolled_on AS first, COALESCE(e.exit_date, :end) AS last
     FROM schedule_entries p CROSS JOIN enrollments e ON e.section_id = p.section_id
     WHERE p.id = :schedule AND e.enrolled_on <= :end AND COALESCE(e.exit_date, :end) >= :start
       AND (e.enrolled_on > :start OR e.exit_date < :end)`,
    { schedule: attendance_schedule_id, start, end },
  );
  const [section] = stays[0] ? sectionRows(db, [stays[0].section_id]) : [];
  if (!section) return {};
  const coverage = { schedule_id: attendance_schedule_id, start, end };
  const meetings: string[] = attendance_days
    ? JSON.parse(attendance_days)
    : meetingsHeld(db, section, coverage, new Date(`${end}T23:59:59+08:00`)).days;
  return Object.fromEntries(
    [...groupedBy(stays, ({ learner_id }) => learner_id)].flatMap(([learner, own]) => {
      const score = scores[learner];
      if (score === undefined) return [];
      const held = meetings.filter((day) =>
        own.some(({ first, last }) => first <= day && day <= last),
      ).length;
      return [[learner, Math.min(item.highest_possible_score, Math.max(held, score))]];
    }),
  );
}

type Attendance = { scores: Record<string, number>; highest: Record<string, number> };

/** What the item counts today. Of a shared one, whoever has changed classes has attended meetings of each. */
export function countedAttendance(db: Database, item: GradeItem): Attendance {
  const own = attendanceScores(db, item);
  const counted = { scores: own, highest: highestScores(db, item, own) };
  const others =
    item.item_scope === 'shared'
      ? db.all<GradeItem>(
          'SELECT i.* FROM grade_items i JOIN class_records r ON r.id = i.load_id WHERE i.id = ? AND i.load_id <> ?',
          [item.id, item.load_id],
        )
      : [];
  for (const other of others) {
    const scores = attendanceScores(db, other);
    const highest = highestScores(db, other, scores);
    for (const [learner, score] of Object.entries(scores)) {
      const before = counted.scores[learner];
      const most = highest[learner] ?? other.highest_possible_score;
      const mostBefore = before === undefined ? 0 : (counted.highest[learner] ?? item.highest_possible_score);
      counted.scores[learner] = (before ?? 0) + score;
      counted.highest[learner] = mostBefore + most;
    }
  }
  return counted;
}
