import type { AttendanceMark } from '../../src/attendance/marks.ts';
import type { Database } from '../core/database.ts';
import type { SectionRow } from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { type Period, programOf, type SchoolDay, schoolDays } from '../scheduling/schoolDays.ts';

export type MarkStatus = AttendanceMark;

export type Mark = {
  id: number;
  learner_id: number;
  date: string;
  /** The period's entry in the class program; 0 on a day that has none. */
  schedule_id: number;
  status: MarkStatus;
  time_in: string | null;
  remarks: string | null;
  remarks_by: number | null;
  recorded_by: number | null;
  approved_by: number | null;
};

/** A period of a learner's day, marked or not. */
export type PeriodRecord<M = Mark> = {
  period: SchoolDay['periods'][number];
  /** The mark belongs to a period that the class program no longer has on this day, or to the day before it had any. */
  stale: boolean;
  mark: M | null;
};

export type SectionAttendance = {
  days: SchoolDay[];
  learners: RosterLearner[];
  recordsOf(learner: { id: number }, day: SchoolDay): PeriodRecord[];
};

/**
 * A section's class program, calendar and marks from one date to another. Every view of attendance reads them here,
 * so that all agree on which periods there were and which of them count.
 */
export function sectionAttendance(
  db: Database,
  section: Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>,
  start: string,
  end: string,
  learners: RosterLearner[] = rosterOf(db, section.id),
): SectionAttendance {
  const program = programOf(db, section.id);
  const marks = marksBetween(db, section.id, learners, start, end);

  const recordsOf = (learner: { id: number }, day: SchoolDay) =>
    periodRecords(day, program, marks.get(learner.id)?.get(day.date) ?? []);

  return { days: schoolDays(db, section, start, end, program), learners, recordsOf };
}

/** A learner's marks of one day, each with its period of the section's class program. */
export function periodRecords<M extends { schedule_id: number }>(
  day: SchoolDay,
  program: Period[],
  own: M[],
): PeriodRecord<M>[] {
  const records: PeriodRecord<M>[] = day.periods.map((period) => ({
    period,
    stale: false,
    mark: own.find(({ schedule_id }) => schedule_id === period.id) ?? null,
  }));
  const isMarked = records.some(({ period, mark }) => mark && !period.closed);
  for (const mark of own) {
    if (records.some((record) => record.mark === mark)) continue;
    const period = program.find(({ id }) => id === mark.schedule_id) ?? unscheduled(day);
    const closed = !day.is_class_day;
    const stale = mark.schedule_id !== 0 || isMarked;
    records.push({ period: { ...period, closed, is_due: false }, stale, mark });
  }
  return records;
}

/** Whether a date lies between a learner's first and last day in the section. */
export function attendsOn(
  { enrollment_date: start, attendance_end_date: end, stays = [{ start, end }] }: RosterLearner,
  date: string,
): boolean {
  return stays.some((stay) => stay.start <= date && (stay.end ?? date) >= date);
}

type MarkValues = [
  id: number,
  learner_id: number,
  date: string,
  schedule_id: number,
  status: MarkStatus,
  time_in: string | null,
  remarks: string | null,
  remarks_by: number | null,
  recorded_by: number | null,
  approved_by: number | null,
];

/** A class has some ten thousand marks a month. As one JSON text they are read in half the time of as many rows. */
function marksBetween(
  db: Database,
  sectionId: number,
  learners: RosterLearner[],
  start: string,
  end: string,
) {
  const found = db.get<{ marks: string }>(
    `SELECT json_group_array(json_array(m.id, m.learner_id, m.date, m.schedule_id, m.status, m.time_in,
       iif(m.status = 'present', NULL, m.remarks), m.remarks_by, m.recorded_by, m.approved_by)) AS marks
     FROM json_each(?) l JOIN attendance_marks m ON m.learner_id = l.value AND m.date BETWEEN ? AND ?
     WHERE m.section_id = ? AND m.status IS NOT NULL`,
    [JSON.stringify(learners.map(({ id }) => id)), start, end, sectionId],
  );
  const marks = new Map<number, Map<string, Mark[]>>();
  for (const values of JSON.parse(found?.marks ?? '[]') as MarkValues[]) {
    const [
      id,
      learner_id,
      date,
      schedule_id,
      status,
      time_in,
      remarks,
      remarks_by,
      recorded_by,
      approved_by,
    ] = values;
    // With a spread, attendance takes five times as long to read.
    const mark = {
      id,
      learner_id,
      date,
      schedule_id,
      status,
      time_in,
      remarks,
      remarks_by,
      recorded_by,
      approved_by,
    };
    const byDate = marks.get(mark.learner_id) ?? new Map<string, Mark[]>();
    marks.set(mark.learner_id, byDate);
    const onDate = byDate.get(mark.date);
    if (onDate) onDate.push(mark);
    else byDate.set(mark.date, [mark]);
  }
  return marks;
}

/** What is marked on a day without a class program. */
function unscheduled({ term, date }: SchoolDay): Period {
  const nobody = { teacher_id: null, teacher: null, room: null };
  return {
    ...nobody,
    id: 0,
    subject_name: 'Unscheduled attendance',
    term: term ?? 1,
    day: date,
    time_start: '',
    time_end: '',
  };
}
