/*
 * Answers a request for one learner's attendance over a school year, across all classes that the
 * caller may see. The classes are found first, then the days and their records are loaded once;
 * the month's list, the sums per month and the detail of one day are all drawn from these. Days on
 * which the learner didn't attend and periods that don't count stay out of the sums. Whether a
 * record can be edited is worked out for the class that the learner was in on its day.
 */
import type { AttendanceHistory, HistoryRecord } from '../../src/attendance/api.ts';
import { palcMarks } from '../../src/attendance/marks.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { earliest } from '../core/dates.ts';
import { notFound } from '../core/errors.ts';
import { date, flag, id, optional, readFields } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import type { SectionRow } from '../directory/reach.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import { month, requireInYear, requireMonthInYear, yearSpan } from '../scheduling/yearLimits.ts';
import { countedRecords, markCounts, percentage } from './dayResult.ts';
import type { Moment } from './periodClock.ts';
import { reasonsFor, wroteReason } from './reasons.ts';
import { momentOf, recorderNames, recorderOf, verifiedPeriods } from './recorders.ts';
import { refusal } from './recording.ts';
import { attendsOn, type PeriodRecord } from './sectionAttendance.ts';
import { isLocked } from './storedMarks.ts';
import { classesInReach, classOn, type LearnerClass, presentOf, yearOfLearner } from './yearOfLearner.ts';

export const historyRoutes: Routes = { 'GET /tavrel/attendance/students/:id/history': everyone(history) };

/**
 * Keeps the day with each record, since the lists are flattened across days but are still sorted
 * by month and checked against the day's rules.
 */
type DayRecord = PeriodRecord & { onDay: SchoolDay };

/** One learner's school year: the records of a month, the sums of all months and, when asked, one whole day. */
function history(call: Call): AttendanceHistory {
  const { db, query } = call;
  const asked = readFields(query, {
    section_id: optional(id),
    date: optional(date),
    month: optional(month),
    detail_only: optional(flag, false),
  });
  const now = momentOf(call.now);
  // Without a month, that of the date is shown, else the current one: 2026-10-06 gives 2026-10.
  const shownMonth = asked.month ?? (asked.date ?? now.date).slice(0, 7);
  const classes = findClasses(call, pathId(call), asked.section_id);
  const year = yearSpan(db, call.viewer.school_year_id);
  requireMonthInYear(year, shownMonth, now.date);
  if (asked.date) requireInYear(year, 'date', { start: asked.date, end: asked.date }, now.date);
  // Normally the days run up to today. A later date extends them so that its periods can be shown,
  // and with detail_only that date is both the first and the last day, which limits the sums to it
  // as well.
  const lastDay = asked.date && (asked.detail_only || asked.date > now.date) ? asked.date : now.date;
  const firstDay = (asked.detail_only && asked.date) || year.start;
  const { learner, days, recordsOf } = yearOfLearner(db, classes, firstDay, earliest(lastDay, year.end));
  const on = (day: SchoolDay) =>
    recordsOf(learner, day).map((record): DayRecord => ({ ...record, onDay: day }));
  const marked = days
    .filter(({ date }) => attendsOn(learner, date))
    .flatMap((day) => countedRecords(on(day)).filter(({ mark }) => mark));
  const isIn = (prefix: string) => (record: DayRecord) => record.onDay.date.startsWith(prefix);
  const inMonth = marked.filter(isIn(shownMonth));

  const { section } = asked.date ? classOn(classes, asked.date) : presentOf(classes);
  // Worked out once for each class, as every record asks for them. The keys are the entries
  // themselves, so they are looked up by identity.
  const rights = new Map(classes.map((entry) => [entry, rightsIn(call, entry.section, now)]));
  const nameOf = recorderNames(
    db,
    section,
    marked.flatMap(({ mark }) => [mark?.recorded_by ?? null, mark?.approved_by ?? null]),
  );

  function isEditable({ onDay, period, mark, stale }: DayRecord): boolean {
    const onDate = classOn(classes, onDay.date);
    const { recorder = null, verified } = rights.get(onDate) ?? {};
    // Compares by identity: a period that isn't among those of the day, such as one of a former
    // program, yields null.
    const scheduled = onDay.periods.find((entry) => entry === period) ?? null;
    // A mark for the whole day, with period id 0, is judged as such even if the day has periods by
    // now.
    const takes_whole_day = onDay.takes_whole_day || (period.id === 0 && mark !== null);
    const isOpen =
      Boolean(onDate.section.is_active) &&
      attendsOn(learner, onDay.date) &&
      refusal(recorder, { ...onDay, takes_whole_day }, scheduled, now) === null;
    // Only a beadle has a set of verified periods; for others it is null and sets no limit.
    if (!isOpen || stale || !(verified?.has(period.id) ?? true)) return false;
    return !isLocked(recorder, call.viewer, {
      student_id: learner.id,
      status: mark?.status ?? null,
      recorded_by: nameOf(mark?.recorded_by, learner.id),
      approved_by: nameOf(mark?.approved_by, learner.id),
    });
  }

  // The id 0 of a whole day goes out as null, because it names no schedule.
  const show = (record: DayRecord): HistoryRecord => {
    const { onDay, period, mark, stale } = record;
    return {
      id: mark?.id ?? null,
      date: onDay.date,
      section_id: classOn(classes, onDay.date).section.id,
      schedule_id: period.id || null,
      attendance_schedule_id: period.id || null,
      subject_name: period.subject_name,
      time_start: period.time_start,
      time_end: period.time_end,
      term: period.term,
      status: mark?.status ?? null,
      time_in: mark?.time_in ?? null,
      remarks: mark?.remarks ?? null,
      can_edit: isEditable(record),
      calendar_closed: period.closed,
      stale_schedule: stale,
    };
  };

  const { periods, rate, ...counts } = sums(inMonth);
  return {
    student: learner,
    section,
    can_see_reasons: reasonsFor(call, section)(learner.id),
    sf2_scope: {
      mode: recorderOf(db, call.viewer, section)?.as === 'teacher' ? 'subject_teacher' : 'official',
    },
    summary: { attendance_rate: rate, periods, ...counts },
    chart: palcMarks.map(([mark, , label]) => ({ label, total: counts[mark] })),
    records: inMonth.map(show),
    monthly_summary: [...new Set(marked.map(({ onDay }) => onDay.date.slice(0, 7)))].map((name) => {
      // Three marked periods on one date make one day but three periods. Months without a mark
      // don't appear.
      const records = marked.filter(isIn(name));
      return { month: name, days: new Set(records.map(({ onDay }) => onDay.date)).size, ...sums(records) };
    }),
    selected_date_periods: days.filter(({ date }) => date === asked.date).flatMap((day) => on(day).map(show)),
  };
}

/** Present and late periods count as attended. */
function sums(records: PeriodRecord[]) {
  // With 6 present, 1 late and 1 absent, 7 of 8 periods give a rate of 87.5. Without records it is
  // 0.
  const counts = markCounts(records);
  const attended = counts.present + counts.late;
  return { ...counts, periods: records.length, rate: percentage(attended, records.length) };
}

function rightsIn(call: Call, section: SectionRow, now: Moment) {
  const recorder = recorderOf(call.db, call.viewer, section);
  return { recorder, verified: recorder?.as === 'beadle' ? verifiedPeriods(call, now.date) : null };
}

/** The learner's classes of the year, the one asked for last. */
function findClasses(call: Call, learnerId: number, sectionId: number | null): LearnerClass[] {
  // Where reasons are hidden, those that the caller wrote stay visible to them.
  const classes = classesInReach(call, learnerId).map(
    (entry): LearnerClass =>
      entry.hidesReason ? { ...entry, hidesReason: (mark) => !wroteReason(call.viewer, mark) } : entry,
  );
  const present = sectionId ? classes.find(({ section }) => section.id === sectionId) : classes.at(-1);
  // The client asks again without the section when it reads this text.
  if (!present) throw notFound('Learner not found in this section.');
  // Asking for the first of three classes turns the order 1, 2, 3 into 2, 3, 1.
  return [...classes.filter((entry) => entry !== present), present];
}
