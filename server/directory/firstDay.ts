import { monthDayLabel } from '../../src/app/dates/calendarDates.ts';
import { manilaDate } from '../core/clock.ts';
import { addDays, earliest, latest } from '../core/dates.ts';
import { invalid, RequestError } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { always } from '../scheduling/classPlan.ts';
import { schoolDays } from '../scheduling/schoolDays.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import type { Stay } from './stays.ts';

/** Since which day a learner is in a class when nobody has typed one. */

export const leftSchool = ['transferred_out', 'dropped_out'];

/** Whether the learner left the school at the end of that stay, and didn't only change the class. */
export const leftSchoolAfter = (stay?: Pick<Stay, 'end' | 'exit_type'>): boolean =>
  Boolean(stay?.end) && !['moved_section', 'removed'].includes(stay?.exit_type ?? '');

/** In SQL: whether the class has such marks `m` of the learner from a stay `e`. */
const hasMarks = (marks: string) => `EXISTS (SELECT 1 FROM attendance_marks m
    WHERE m.learner_id = e.learner_id AND m.section_id = e.section_id AND ${marks}
      AND m.date BETWEEN e.enrolled_on AND COALESCE(e.exit_date, m.date))`;
const wasSeen = hasMarks("m.status IN ('present', 'late')");

/** In SQL: whether the class has scores of the learner from a stay `e`. */
export const hasScores = `EXISTS (SELECT 1 FROM class_records r CROSS JOIN grade_items i ON i.load_id = r.id
    CROSS JOIN grade_scores g ON g.item_id = i.id AND g.learner_id = e.learner_id AND g.score IS NOT NULL
    WHERE r.section_id = e.section_id AND COALESCE(i.date_given, e.enrolled_on) BETWEEN e.enrolled_on AND COALESCE(e.exit_date, i.date_given)
      -- Where several sections share an assessment, the score is that of the class in which it was entered.
      AND (i.item_scope <> 'shared'
        OR date(g.recorded_at, '+8 hours') BETWEEN e.enrolled_on AND COALESCE(e.exit_date, '${always}')))`;
export const hasRecords = `(${hasMarks('m.status IS NOT NULL')} OR ${hasScores})`;

/** In SQL: a stay `e` began or was entered a few days ago. Lists come in late, with a first day that is long over. */
export const isRecent = `(max(e.enrolled_on, COALESCE(e.entered_on, '')) >= :lately)`;

/** In SQL: nobody has seen the learner in the class of a recent stay `e`. Whoever is on its list is marked absent there. */
export const isMistake = `(${isRecent} AND COALESCE(e.exit_type, '') NOT IN ('${leftSchool.join("', '")}')
  AND NOT ${wasSeen} AND NOT ${hasScores})`;
const daysToNotice = 7;
export const latelyFrom = (today: string) => addDays(today, -daysToNotice);

type Former = Stay & { is_recent: number; is_backdated: number; is_mistake: number };

/** The stays of the learner's year so far, the last one first. */
const formerStays = ({ db, viewer, now }: Call, learner: number): Former[] =>
  db.all<Former>(
    `SELECT e.id, e.learner_id, e.section_id, s.section_name, e.enrolled_on AS start, e.exit_date AS end, e.exit_type,
       ${isRecent} AS is_recent, e.entered_on > e.enrolled_on AS is_backdated, ${isMistake} AS is_mistake
     FROM enrollments e JOIN sections s ON s.id = e.section_id
     WHERE e.learner_id = :learner AND e.school_year_id = :year AND e.enrolled_on <= :today
     ORDER BY e.enrolled_on DESC`,
    {
      learner,
      year: viewer.school_year_id,
      today: manilaDate(now),
      lately: latelyFrom(manilaDate(now)),
    },
  );

type Next = { section_id: number; enrollment_status: string };

/**
 * A learner who was only misplaced so far keeps the first day of that. One who has no class yet, and isn't from another
 * school, was there from the first day of the year if the class list itself is late. Everyone else comes today.
 */
export function usualFirstDay(call: Call, learner: number, next: Next, year: Span): string {
  const today = manilaDate(call.now);
  const stays = formerStays(call, learner);
  const isMissing = !stays.length && next.enrollment_status !== 'transferred_in';
  if (isMissing && isListLate(call, next.section_id, year)) return year.start;
  return misplacedSince(stays, next.section_id, today) ?? latest(year.start, earliest(today, year.end));
}

/**
 * The day since which a learner who goes to this section has only been misplaced: in classes that never saw them, or on
 * no list. Whoever corrects that a few days later types no day.
 */
function misplacedSince(stays: Former[], section: number, today: string): string | undefined {
  let since: string | undefined;
  for (const { section_id, start, end, exit_type, is_mistake } of stays) {
    if (section_id === section) {
      const isOff = end !== null && end < today && !leftSchool.includes(exit_type ?? '');
      return isOff && addDays(end, 1) >= latelyFrom(today) ? addDays(end, 1) : since;
    }
    if (!is_mistake) return since;
    since = start;
  }
  return since;
}

const isFirstMonth = (today: string, year: Span) => today < addDays(year.start, 30);

/** Class days after which a list that was begun late is thought complete. */
const daysToFinish = 3;

/**
 * In June many a list is made days after the classes have begun, and the roll is on paper until then. Who is added to a
 * list that was there in time has come late.
 */
function isListLate({ db, viewer, now }: Call, section: number, year: Span): boolean {
  const today = manilaDate(now);
  if (!isFirstMonth(today, year)) return false;
  const list = db.get<{ begun: string | null; is_roll_taken: number | null }>(
    `SELECT MIN(COALESCE(entered_on, '')) AS begun, MAX(EXISTS (SELECT 1 FROM attendance_marks m
       WHERE m.learner_id = e.learner_id AND m.section_id = e.section_id AND m.date >= :start AND m.date < :today
         AND m.status IS NOT NULL)) AS is_roll_taken
     FROM enrollments e WHERE section_id = :section`,
    { section, today, start: year.start },
  );
  if (!list?.is_roll_taken) return true;
  const begun = list.begun ?? today;
  const days = schoolDays(db, { ...viewer, id: section }, year.start, today).filter(
    ({ is_class_day }) => is_class_day,
  );
  const sinceBegun = days.filter(({ date }) => date >= begun && date < today);
  return sinceBegun.length <= daysToFinish && begun > (days[0]?.date ?? today);
}

/**
 * Learners on School Form 1 without a remark were there from the first day. Once most of the class has had attendance for a
 * while, those who are new on the form have just come: the reports of the months before stay as they were. `listed` is how
 * many learners the form has.
 */
export function firstDayOnForm({ db, now }: Call, section: number, year: Span, listed: number): string {
  const today = manilaDate(now);
  if (isFirstMonth(today, year) || today > year.end) return year.start;
  const marked = db.get<{ n: number }>(
    `SELECT COUNT(DISTINCT e.learner_id) AS n FROM enrollments e
     JOIN attendance_marks m ON m.learner_id = e.learner_id AND m.section_id = e.section_id
     WHERE e.section_id = ? AND m.date < ? AND m.status IS NOT NULL`,
    [section, latelyFrom(today)],
  );
  return (marked?.n ?? 0) > listed / 2 ? today : year.start;
}

/**
 * One press marks a whole class present, also who is on its list by mistake. Only the school knows whether a learner who
 * leaves the class again so soon was there.
 */
export function requireNotMarkedByMistake(call: Call, learner: number, section: number, field: string): void {
  const today = manilaDate(call.now);
  const [last, ...earlier] = formerStays(call, learner).filter(
    ({ section_id, is_mistake }) => !is_mistake || section_id === section,
  );
  if (!last || last.section_id === section || !last.is_recent || last.start === today) return;
  if (leftSchool.includes(last.exit_type ?? '')) return;
  const days = daysSeen(call, last);
  const goesBack = earlier[0]?.section_id === section;
  // A learner who was in no class before, and whose first day there wasn't backdated, has just begun in it.
  const isDoubtful = goesBack || (days.length === 1 && (earlier.length > 0 || last.is_backdated));
  if (days.length === 0 || !isDoubtful) return;
  throw invalid({ [field]: [`${markedPresent(last, days)} Otherwise give the day of the change.`] });
}

const daysSeen = ({ db }: Call, { learner_id, section_id, start, end }: Stay): string[] =>
  db
    .all<{ date: string }>(
      `SELECT DISTINCT date FROM attendance_marks WHERE learner_id = :learner_id AND section_id = :section_id
         AND status IN ('present', 'late') AND date BETWEEN :start AND COALESCE(:end, date) ORDER BY date`,
      { learner_id, section_id, start, end },
    )
    .map(({ date }) => date);

const markedPresent = ({ section_name }: Stay, days: string[]) =>
  `${section_name} has marked the learner present on ${days.map(monthDayLabel).join(', ')}. If they were never there, correct its attendance first; then no trace remains.`;

/** A learner who had left and has just come back would be on no list at all once taken off those of these sections. */
export function requireNotJustBack(call: Call, learner: number, sections: number[]): void {
  const [last, before] = formerStays(call, learner);
  if (!last?.is_recent || last.end || !sections.includes(last.section_id) || !leftSchoolAfter(before)) return;
  const days = daysSeen(call, last);
  if (days.length === 0) return;
  const remedy =
    'Otherwise record the last day with “Attendance / dropout”, or choose another section in the learner’s record.';
  throw new RequestError(422, `${markedPresent(last, days)} ${remedy}`);
}
