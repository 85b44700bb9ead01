/*
 * Works out a status per day for each learner of many classes from the attendance marks. The span
 * is split at today: the earlier part goes through the database's remembered values, today is read
 * anew, and the returned function merges both for one section and learner. Each part fetches class
 * days and marks in bulk, then matches them by date.
 */
import { type DayStatus, resultOf } from '../attendance/dayResult.ts';
import { attendsOn, type MarkStatus, periodRecords } from '../attendance/sectionAttendance.ts';
import type { Database } from '../core/database.ts';
import { addDays, earliest, latest } from '../core/dates.ts';
import { manyRows } from '../core/manyRows.ts';
import { digest } from '../core/request.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import type { RosterLearner } from '../directory/roster.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import { classDaysOf } from './classDays.ts';

export type SchoolClass = {
  section: Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;
  learners: RosterLearner[];
};
type Results = Record<string, DayStatus>;

/**
 * What the days of a span came to for the learners of many classes, by section and learner, as School Form 2 has them.
 * The days before today stay remembered while marks of today come in.
 */
export function schoolDayResults(
  db: Database,
  classes: SchoolClass[],
  { start, end }: Span,
  today: string,
): (section: number, learner: number) => Results {
  // These dates and stays decide which days count for a learner, so they are part of the key: a
  // changed enrollment must not find the old results.
  const attended = classes.map(({ section, learners }) => [
    section.id,
    learners.map(({ id, enrollment_date, attendance_end_date, stays }) => [
      id,
      enrollment_date,
      attendance_end_date,
      stays,
    ]),
  ]);
  const key = digest(JSON.stringify(['day results', start, end, today, attended]));
  // For a span of June 1 to 30 and today June 12, past is June 1 to 11 and present June 12 alone.
  // Later days are in neither. A part that doesn't exist gets a start after its end, and
  // readResults returns an empty map for it.
  const past = { start, end: earliest(end, addDays(today, -1)) };
  const present = { start: latest(start, today), end: earliest(end, today) };
  const before = db.remembered(key, () => readResults(db, classes, past), past.end);
  const now = readResults(db, classes, present);
  return (section, learner) => {
    const place = `${section} ${learner}`;
    return { ...before.get(place), ...now.get(place) };
  };
}

function readResults(db: Database, classes: SchoolClass[], span: Span): Map<string, Results> {
  const results = new Map<string, Results>();
  if (span.start > span.end) return results;
  const days = classDaysOf(
    db,
    classes.map(({ section }) => section),
    span,
  );
  const marks = marksOf(db, classes, span);
  // Most classmates have the same marks on a day.
  const known = new Map<string, DayStatus | null>();
  for (const { section, learners } of classes) {
    for (const learner of learners) {
      const own: Results = {};
      for (const { date, marked } of marks.get(learner.id) ?? []) {
        const day = days.get(section.id)?.get(date);
        // Marks are fetched by learner, not by class, so days outside this section's class days or
        // the learner's attendance are skipped here.
        if (!day || !attendsOn(learner, date)) continue;
        // The section belongs in the key because the same marks can give another result in another
        // class.
        const key = `${section.id} ${date} ${marked}`;
        const result = known.get(key) ?? resultOfDay(section.id, day, marked);
        known.set(key, result);
        if (result) own[date] = result;
      }
      results.set(`${section.id} ${learner.id}`, own);
    }
  }
  return results;
}

/** `marked` lists periods, their marks and the class in which they were made, such as "17 present 4,18 late 4". */
function resultOfDay(section: number, day: SchoolDay, marked: string): DayStatus | null {
  // For section 4, "17 present 4,21 late 5" keeps only period 17, since the other mark was made in
  // class 5.
  const marks = marked.split(',').flatMap((mark) => {
    const [period, status, madeIn] = mark.split(' ');
    return Number(madeIn) === section ? { schedule_id: Number(period), status: status as MarkStatus } : [];
  });
  return resultOf(periodRecords(day, [], marks));
}

function marksOf(db: Database, classes: SchoolClass[], { start, end }: Span) {
  // Ids must be unique: a learner listed in two classes would be joined twice, and group_concat
  // would repeat each mark.
  const learners = idList([...new Set(classes.flatMap((each) => each.learners.map(({ id }) => id)))]);
  const rows = manyRows<{ learner_id: number; date: string; marked: string }>(
    db,
    ['learner_id', 'date', 'marked'],
    `SELECT m.learner_id, m.date, group_concat(m.schedule_id || ' ' || m.status || ' ' || m.section_id) AS marked
     FROM json_each(:learners) l CROSS JOIN attendance_marks m ON m.learner_id = l.value
     WHERE m.date BETWEEN :start AND :end AND m.status IS NOT NULL
     GROUP BY m.learner_id, m.date`,
    { learners, start, end },
  );
  const marks = new Map<number, { date: string; marked: string }[]>();
  for (const row of rows) {
    const own = marks.get(row.learner_id);
    if (own) own.push(row);
    else marks.set(row.learner_id, [row]);
  }
  return marks;
}
