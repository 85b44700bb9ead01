/*
 * Gathers the learners with their attendance, and the school days, that a School Form 2 needs for
 * a span, either for a whole class or for single learners across their sections. Both ways read
 * attendance from the first day the remarks need, which may lie before the span, and then cut only
 * the list of days back to the span.
 */
import { momentOf } from '../attendance/recorders.ts';
import { sectionAttendance } from '../attendance/sectionAttendance.ts';
import { classesInReach, classOn, type LearnerYear, yearOfLearner } from '../attendance/yearOfLearner.ts';
import type { Database } from '../core/database.ts';
import { earliest } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import type { SectionRow } from '../directory/reach.ts';
import type { RosterLearner } from '../directory/roster.ts';
import { type SchoolDay, schoolDays } from '../scheduling/schoolDays.ts';

export type Sf2Span = { month: string; start: string; end: string; yearStart: string; cumulative: boolean };

type Sf2Days = { section: SectionRow; read: LearnerYear[]; days: SchoolDay[] };

/**
 * Two ranges overlap if each starts no later than the other ends. An open attendance counts as
 * lasting to the span's end, and leaving on its first day still belongs.
 */
export const belongsTo =
  ({ start, end }: Pick<Sf2Span, 'start' | 'end'>) =>
  ({ enrollment_date, attendance_end_date }: RosterLearner) =>
    enrollment_date <= end && (attendance_end_date ?? end) >= start;

// The cumulative remarks reach back to the first day of classes.
const firstDayOf = ({ start, yearStart, cumulative }: Sf2Span) =>
  cumulative ? earliest(yearStart, start) : start;

/** Those who belonged to the class in the span. */
export function readClass(
  db: Database,
  section: SectionRow,
  roster: RosterLearner[],
  span: Sf2Span,
): Sf2Days {
  const listed = roster.filter(belongsTo(span));
  const attendance = sectionAttendance(db, section, firstDayOf(span), span.end, listed);
  return {
    section,
    read: listed.map((learner) => ({ learner, ...attendance })),
    days: attendance.days.filter(({ date }) => date >= span.start),
  };
}

/** Single learners wherever they were in the span; one alone is shown under the section of its last day. */
export function readLearners(
  call: Call,
  section: SectionRow,
  roster: RosterLearner[],
  span: Sf2Span,
): Sf2Days {
  const { db } = call;
  const classes = roster.map(({ id }) => classesInReach(call, id));
  const read = classes.map((own) => yearOfLearner(db, own, firstDayOf(span), span.end));
  const [only, ...others] = classes;
  // Capped at today, so that in a running month the section is the one of today, not of a day
  // still to come.
  const lastDay = earliest(span.end, momentOf(call.now).date);
  // An empty roster leaves `only` undefined, so the given section stays and its own school days
  // are used.
  return {
    section: only && others.length === 0 ? classOn(only, lastDay).section : section,
    read: read.filter(({ learner }) => belongsTo(span)(learner)),
    days: (read[0]?.days ?? schoolDays(db, section, span.start, span.end)).filter(
      ({ date }) => date >= span.start,
    ),
  };
}
