import { findScheduleOverlaps, type ScheduleOverlap } from '../../src/scheduling/scheduleOverlaps.ts';
import type { Database } from '../core/database.ts';
import { manyRows } from '../core/manyRows.ts';
import { isServing } from '../directory/employment.ts';
import { isStanding } from './standing.ts';

/** A weekly class of the school, as the planning sees it. */
export type PlannedClass = {
  id: number;
  /** The same for all the stretches of days of a class. */
  class_id: number;
  section_id: number;
  section_name: string;
  grade_level: number;
  subject_id: number;
  subject_name: string;
  /** None also from the day on which the teacher leaves the school. */
  teacher_id: number | null;
  teacher_name: string | null;
  term: number;
  day: string;
  time_start: string;
  time_end: string;
  room: string | null;
  effective_start: string | null;
  effective_end: string | null;
  staffing_marked: boolean;
  updated_at: string | null;
};

// biome-ignore format: a list of names
const columns: (keyof PlannedClass)[] = [
  'id', 'class_id', 'section_id', 'section_name', 'grade_level', 'subject_id', 'subject_name', 'teacher_id', 'teacher_name',
  'term', 'day', 'time_start', 'time_end', 'room', 'effective_start', 'effective_end', 'staffing_marked', 'updated_at',
];

/** Where and when a class meets, and with whom. */
export type Place = Pick<
  PlannedClass,
  | 'section_id'
  | 'subject_id'
  | 'term'
  | 'day'
  | 'time_start'
  | 'time_end'
  | 'room'
  | 'effective_start'
  | 'effective_end'
> & { teacher_id: number };

type School = { school_id: number; school_year_id: number };

/** What is planned for a term, in all sections, or for one day of it: each stretch of days that is still to come. */
export function timetableOf(
  db: Database,
  { school_id, school_year_id }: School,
  term: number,
  day: string | null = null,
): PlannedClass[] {
  const rows = manyRows<PlannedClass>(
    db,
    columns,
    `SELECT e.*, s.section_name, g.level AS grade_level, b.name AS subject_name, t.id AS teacher_id,
       t.spoken_name AS teacher_name
     FROM (SELECT id, class_id, section_id, subject_id, teacher_id AS planned_id, term, day, time_start, time_end, room,
         effective_start, effective_end, staffing_marked, updated_at
       FROM schedule_entries WHERE ${isStanding} AND is_async = 0 AND term = :term AND day = COALESCE(:day, day)) e
     JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     JOIN subjects b ON b.id = e.subject_id
     LEFT JOIN teachers t ON t.id = e.planned_id AND ${isServing}
     WHERE s.is_active = 1 AND s.school_id = :school_id AND s.school_year_id = :school_year_id
     ORDER BY e.time_start, e.id`,
    { term, day, school_id, school_year_id },
  );
  return rows.map((row) => ({ ...row, staffing_marked: Boolean(row.staffing_marked) }));
}

/** What one class would get in the way of. */
export function overlapsOf(
  planned: PlannedClass,
  timetable: readonly PlannedClass[],
): ScheduleOverlap<PlannedClass>[] {
  const { day, teacher_id, section_id, room } = planned;
  return timetable
    .filter(
      (other) =>
        other.day === day &&
        (other.teacher_id === teacher_id || other.section_id === section_id || other.room === room),
    )
    .flatMap((other) => findScheduleOverlaps([planned, other]));
}

type NewPlace = Omit<Place, 'teacher_id'> & { teacher_id: number | null };

/** A class that isn't stored yet. */
export function newClass(db: Database, place: NewPlace): PlannedClass {
  const section = db.get<{ section_name: string; grade_level: number }>(
    `SELECT s.section_name, g.level AS grade_level FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.id = ?`,
    [place.section_id],
  );
  return {
    id: 0,
    class_id: 0,
    section_name: '',
    grade_level: 0,
    subject_name: '',
    teacher_name: null,
    staffing_marked: false,
    updated_at: null,
    ...section,
    ...place,
  };
}
