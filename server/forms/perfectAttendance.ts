import { absenceOf, type MarkedRecord, resultOf } from '../attendance/dayResult.ts';
import type { MarkStatus } from '../attendance/sectionAttendance.ts';
import type { Database } from '../core/database.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import { classDaysOf } from './classDays.ts';

type Attendee = { id: number; section_id: number; enrollment_date: string };
type Section = Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;

/**
 * Who has every period of a span marked and, by the rules of School Form 2, no absence. Most learners of a school drop
 * out by what few marks there are beside "present"; only the records of the others are gone through.
 */
export function perfectAttendance(
  db: Database,
  sections: Section[],
  learners: Attendee[],
  span: Span,
): Set<number> {
  const classDays = classDaysOf(db, sections, span);
  const exceptions = exceptionsOf(db, sections, span);
  const candidates = learners.filter((learner) => {
    const days = classDays.get(learner.section_id);
    return !(exceptions.get(learner.id) ?? []).some(({ date, marks }) => {
      const day = date >= learner.enrollment_date && days?.get(date);
      return day && !isAttended(day, marks);
    });
  });
  const marked = markedPeriods(db, candidates, span);
  const due = new Map([...classDays].map(([section, days]) => [section, duePeriods([...days.values()])]));
  return new Set(
    candidates
      .filter(({ id, section_id, enrollment_date }) =>
        isComplete(marked.get(id) ?? '', due.get(section_id) ?? [], enrollment_date),
      )
      .map(({ id }) => id),
  );
}

/** Date and period of every mark that there should be, in their order. */
function duePeriods(days: SchoolDay[]): string[] {
  return days.flatMap(({ date, periods }) => {
    const open = periods.filter(({ closed }) => !closed).map(({ id }) => id);
    // On a day without a class program one mark, under 0, stands for the whole day.
    const due = periods.length > 0 ? open.sort((one, other) => one - other) : [0];
    return due.map((id) => date + id);
  });
}

function isComplete(marked: string, due: string[], enrolledOn: string): boolean {
  const own = due.filter((period) => period >= enrolledOn);
  if (own.length === 0) return false;
  // Nearly always the marks are just those that are due; others can stem from a changed program or calendar.
  if (marked === own.join()) return true;
  const found = new Set(marked.split(','));
  return own.every((period) => found.has(period));
}

type ExceptionalDay = { date: string; marks: Map<number, MarkStatus | null> };

/** By learner, the days on which some mark is other than "present" or was taken back. */
function exceptionsOf(db: Database, sections: Section[], { start, end }: Span) {
  const found = db.get<{ marks: string }>(
    `SELECT json_group_array(json_array(learner_id, date, schedule_id, status)) AS marks FROM attendance_marks
     WHERE status IS NOT 'present' AND date BETWEEN ? AND ? AND section_id IN (SELECT value FROM json_each(?))`,
    [start, end, idList(sections.map(({ id }) => id))],
  );
  const days = new Map<number, ExceptionalDay[]>();
  type Values = [learner: number, date: string, period: number, status: MarkStatus | null];
  for (const [learner, date, period, status] of JSON.parse(found?.marks ?? '[]') as Values[]) {
    const own = days.get(learner) ?? [];
    days.set(learner, own);
    const day = own.find((other) => other.date === date);
    if (day) day.marks.set(period, status);
    else own.push({ date, marks: new Map([[period, status]]) });
  }
  return days;
}

function isAttended(day: SchoolDay, marks: ExceptionalDay['marks']): boolean {
  const periods = day.periods.length > 0 ? day.periods : [{ id: 0, time_start: '', closed: false }];
  const records = periods.map((period): MarkedRecord => {
    const status = marks.has(period.id) ? marks.get(period.id) : 'present';
    return { period, stale: false, mark: status ? { status } : null };
  });
  // A mark that was taken back is a missing one.
  if (records.some(({ period, mark }) => !mark && !period.closed)) return false;
  const result = resultOf(records);
  return result === null || absenceOf(result) === 0;
}

/** By learner, the date and period of every mark, in their order. */
function markedPeriods(db: Database, learners: Attendee[], { start, end }: Span): Map<number, string | null> {
  const rows = db.all<{ id: number; marked: string | null }>(
    `SELECT l.value AS id, (
       SELECT group_concat(m.date || m.schedule_id) FROM attendance_marks m
       WHERE m.learner_id = l.value AND m.date BETWEEN :start AND :end) AS marked
     FROM json_each(:learners) l`,
    { start, end, learners: idList(learners.map(({ id }) => id)) },
  );
  return new Map(rows.map(({ id, marked }) => [id, marked]));
}
