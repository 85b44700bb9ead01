import { absenceOf, type MarkedRecord, resultOf } from '../attendance/dayResult.ts';
import type { MarkStatus } from '../attendance/sectionAttendance.ts';
import type { Database } from '../core/database.ts';
import { latest } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import { digest } from '../core/request.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import { classDaysOf } from './classDays.ts';
import { attendedBefore, daysSince, splitByProgram } from './daysBeforeProgram.ts';

export type Attendee = { id: number; section_id: number; enrollment_date: string };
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
  const concerned = learners.map(({ id, section_id, enrollment_date }) => [id, section_id, enrollment_date]);
  const key = digest(JSON.stringify(['perfect attendance', span, sections.map(({ id }) => id), concerned]));
  return db.remembered(key, () => findPerfect(db, sections, learners, span), span.end);
}

function findPerfect(db: Database, sections: Section[], learners: Attendee[], span: Span): Set<number> {
  const { usual, earlier } = splitByProgram(db, classDaysOf(db, sections, span), span);
  const exceptions = exceptionsOf(db, sections, span);
  const candidates = learners.filter((learner) => {
    const days = usual.get(learner.section_id);
    return !(exceptions.get(learner.id) ?? []).some(({ date, marks }) => {
      const day = date >= learner.enrollment_date && days?.get(date);
      return day && !isAttended(day, marks);
    });
  });
  return completelyMarked(db, attendedBefore(db, candidates, earlier), { usual, earlier }, span);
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

/**
 * Who has every mark that is due. Classmates have the same ones due, and most have just these or too few, such as when
 * a teacher forgot a period: the database tells. Only the marks of the others are read, which can stem from a changed
 * program or calendar.
 */
function completelyMarked(
  db: Database,
  learners: Attendee[],
  { usual, earlier }: ReturnType<typeof splitByProgram>,
  { start, end }: Span,
): Set<number> {
  const dueIn = new Map([...usual].map(([section, days]) => [section, duePeriods([...days.values()])]));
  const alike = groupedBy(
    learners,
    // Whoever came before the span has all of it due.
    ({ section_id, enrollment_date }) => `${section_id} ${latest(enrollment_date, start)}`,
  );
  const groups = [...alike.values()].flatMap((group) => {
    const [{ section_id, enrollment_date } = { section_id: 0, enrollment_date: '' }] = group;
    const due = (dueIn.get(section_id) ?? []).filter((period) => period >= enrollment_date);
    const hadClasses = due.length > 0 || daysSince(earlier, section_id, enrollment_date).length > 0;
    return hadClasses ? [{ due, learners: group.map(({ id }) => id) }] : [];
  });
  const asked = groups.map((group) => ({
    learners: group.learners,
    count: group.due.length,
    marks: group.due.join(),
  }));
  const marksOfLearner = 'FROM attendance_marks WHERE learner_id = l.value AND date BETWEEN :start AND :end';
  const rows = db.all<{ id: number; place: number; others: string | null }>(
    `SELECT l.value AS id, g.key AS place,
       NULLIF((SELECT group_concat(date || schedule_id) ${marksOfLearner}), g.value ->> 'marks') AS others
     FROM json_each(:groups) g CROSS JOIN json_each(g.value, '$.learners') l
     WHERE (SELECT COUNT(*) ${marksOfLearner}) >= g.value ->> 'count'`,
    { start, end, groups: JSON.stringify(asked) },
  );
  const complete = rows.filter(({ place, others }) => {
    if (others === null) return true;
    const found = new Set(others.split(','));
    return groups[place]?.due.every((period) => found.has(period));
  });
  return new Set(complete.map(({ id }) => id));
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
  const periods =
    day.periods.length > 0 ? day.periods : [{ id: 0, time_start: '', closed: false, is_due: true }];
  const records = periods.map((period): MarkedRecord => {
    const status = marks.has(period.id) ? marks.get(period.id) : 'present';
    return { period, stale: false, mark: status ? { status } : null };
  });
  // A mark that was taken back is a missing one.
  if (records.some(({ period, mark }) => !mark && !period.closed)) return false;
  const result = resultOf(records);
  return result === null || absenceOf(result) === 0;
}
