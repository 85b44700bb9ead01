/*
 * Finds the busiest class records among the given loads and adds figures of their activity. The
 * work narrows in steps, because counting scores is costly: fullestRecords picks candidates by an
 * estimate, their scores are counted, the ranking by total entries keeps the top ones, and only
 * for these are attendance and last entries looked up. Results are kept through db.remembered
 * under keys that spell out what they depend on.
 */
import type { ActiveSubject, DashboardLoad } from '../../src/home/dashboard/records.ts';
import { percentage } from '../attendance/dayResult.ts';
import type { Database } from '../core/database.ts';
import { addDays, earliest, latest } from '../core/dates.ts';
import { idList, sectionRows } from '../directory/reach.ts';
import { type CountedPeriod, countedPeriods, countsOfSections } from '../scheduling/countedPeriods.ts';
import { type Span, yearSpan } from '../scheduling/yearLimits.ts';

/**
 * Applied after the ranking, while mostCounted limits the candidates before it.
 */
const most = 30;
/** A large school has 300,000 scores by the middle of the year; they are counted in the fullest class records only. */
const mostCounted = 120;

/** The loads with the most entries in their class records this school year, and how their classes attend. */
export function activeSubjects(
  db: Database,
  loads: DashboardLoad[],
  gradesOf: (loadId: number) => number,
  today: string,
): ActiveSubject[] {
  const records = fullestRecords(db, loads);
  // The key names the figure and the ids, as in "scores of 4,9", so another figure or another list
  // of loads gets its own entry.
  const counted = <Answer>(what: string, ids: number[], count: (db: Database, ids: number[]) => Answer) =>
    db.remembered(`${what} of ${ids}`, () => count(db, ids));
  const scoresOf = counted(
    'scores',
    records.map(({ load }) => load.id),
    countScores,
  );
  // 10 assessments, 380 scores and 40 grades make 430 entries. Of equal totals the lower load id
  // comes first, so the same figures give the same order.
  const ranked = records
    .map(({ load, assessments }) => {
      const scores = scoresOf.get(load.id) ?? 0;
      const grades = gradesOf(load.id);
      return { load, assessments, scores, grades, entries: assessments + scores + grades };
    })
    .sort((one, other) => other.entries - one.entries || one.load.id - other.load.id)
    .slice(0, most);
  const ids = ranked.map(({ load }) => load.id);
  // The many marks of the days before are counted once a day.
  const yesterday = addDays(today, -1);
  // Ids and day are both in the key, so a new day or another ranking is counted anew.
  const before = db.remembered(
    `attendance of ${ids} to ${yesterday}`,
    () => attendanceOf(db, ids, { start: '', end: yesterday }),
    yesterday,
  );
  // Today's marks can still change, so their count isn't remembered.
  const since = attendanceOf(db, ids, { start: today, end: today });
  const lastEntries = counted('last entries', ids, lastEntriesOf);
  return ranked.map(({ load, assessments, scores, grades, entries }) => {
    // One span ends yesterday and the other is today alone, so no mark counts twice. A load
    // missing from either has 0 there.
    const sum = (of: 'marks' | 'attended') =>
      (before.get(load.id)?.[of] ?? 0) + (since.get(load.id)?.[of] ?? 0);
    // Without marks the rate is null, as 0 would say that nobody came.
    const marks = sum('marks');
    return {
      ...load,
      activity: {
        class_record_entries: entries,
        assessment_entries: assessments,
        score_entries: scores,
        computed_grade_entries: grades,
        attendance_entries: marks,
        attendance_rate: marks > 0 ? percentage(sum('attended'), marks) : null,
        last_activity_at: lastEntries.get(load.id) ?? null,
      },
    };
  });
}

function fullestRecords(db: Database, loads: DashboardLoad[]) {
  const rows = db.all<{ load_id: number; assessments: number }>(
    `SELECT load_id, COUNT(*) AS assessments FROM grade_items
     WHERE load_id IN (SELECT value FROM json_each(?)) GROUP BY load_id`,
    [idList(loads.map(({ id }) => id))],
  );
  const counts = new Map(rows.map(({ load_id, assessments }) => [load_id, assessments]));
  return loads
    .flatMap((load) => {
      const assessments = counts.get(load.id) ?? 0;
      // Estimates the size of a record without reading scores: 10 assessments with 30 finalized
      // and 5 not final give 350 cells. Without a grade_status that is 0, which sorts last;
      // without assessments the load is dropped.
      const { finalized = 0, not_final = 0 } = load.grade_status ?? {};
      return assessments > 0 ? [{ load, assessments, cells: assessments * (finalized + not_final) }] : [];
    })
    .sort((one, other) => other.cells - one.cells)
    .slice(0, mostCounted);
}

/**
 * In SQL: a figure of the scores `s` of the assessment `i` in the class record `r`. Only where other sections share the
 * assessment does it take time to tell whose they are.
 */
const ofScores = (figure: string) => {
  // Ends in its WHERE clause, so that the condition on the class can follow with AND.
  const found = `SELECT ${figure} FROM grade_scores s WHERE s.item_id = i.id`;
  const inClass = 's.learner_id IN (SELECT learner_id FROM enrollments WHERE section_id = r.section_id)';
  return `iif(i.item_scope = 'shared', (${found} AND ${inClass}), (${found}))`;
};

function countScores(db: Database, loadIds: number[]): Map<number, number> {
  // COUNT(s.score) passes over rows whose score is null.
  const rows = db.all<{ load_id: number; scores: number }>(
    `SELECT i.load_id, SUM(${ofScores('COUNT(s.score)')}) AS scores
     FROM grade_items i JOIN class_records r ON r.id = i.load_id WHERE i.load_id IN (SELECT value FROM json_each(?)) GROUP BY i.load_id`,
    [idList(loadIds)],
  );
  return new Map(rows.map(({ load_id, scores }) => [load_id, scores]));
}

function attendanceOf(db: Database, loadIds: number[], span: Span) {
  // Only the list of periods is remembered here, as the JSON text that the query takes; the marks
  // are read with each call.
  const counted = db.remembered(`periods of loads ${loadIds} ${span.start} ${span.end}`, () =>
    JSON.stringify(periodsOf(db, loadIds, span)),
  );
  // The section_id is a load id here, because periodsOf has put it in that place.
  const rows = db.all<{ id: number; marks: number; attended: number }>(
    `SELECT section_id AS id, marks, attended FROM ${countsOfSections}`,
    { counted },
  );
  return new Map(rows.map((row) => [row.id, row]));
}

/** With the load in place of the section, by which their marks are grouped. */
function periodsOf(db: Database, loadIds: number[], span: Span): CountedPeriod[] {
  const entries = db.all<{ id: number; load: number; section_id: number }>(
    `SELECT e.id, r.id AS load, r.section_id FROM class_records r
     JOIN schedule_entries e ON e.section_id = r.section_id AND e.subject_id = r.subject_id
     WHERE r.id IN (SELECT value FROM json_each(?))`,
    [idList(loadIds)],
  );
  const loadOf = new Map(entries.map(({ id, load }) => [id, load]));
  const sections = sectionRows(db, [...new Set(entries.map(({ section_id }) => section_id))]);
  const [first] = sections;
  // Without schedule entries there is no section to take the year from, and nothing to count.
  if (!first) return [];
  // The first section's year limits the days of all, so the loads have to be of one school year.
  const year = yearSpan(db, first.school_year_id);
  const days = { start: latest(year.start, span.start), end: earliest(year.end, span.end) };
  return countedPeriods(db, sections, days).flatMap(([, period, date]): CountedPeriod[] => {
    // A section also has periods of subjects that weren't asked for. These have no load here and
    // fall out.
    const load = loadOf.get(period);
    return load ? [[load, period, date]] : [];
  });
}

function lastEntriesOf(db: Database, loadIds: number[]) {
  // The inner MAX compares an assessment's own time with that of its latest score, the outer one
  // takes the latest of the load. With two arguments, SQLite's MAX is NULL if either is, so
  // COALESCE keeps assessments without scores.
  const rows = db.all<{ load_id: number; last: string }>(
    `SELECT i.load_id, MAX(MAX(i.recorded_at, COALESCE(${ofScores('MAX(s.recorded_at)')}, ''))) AS last
     FROM grade_items i JOIN class_records r ON r.id = i.load_id WHERE i.load_id IN (SELECT value FROM json_each(?)) GROUP BY i.load_id`,
    [idList(loadIds)],
  );
  return new Map(rows.map(({ load_id, last }) => [load_id, last]));
}
