/*
 * Answers with the attendance of a section over a span of dates: the marked days and a sum for
 * each learner, and the sums of each date. Rows come in one of two ways: viewers who see the whole
 * class share one reading of the section, while for a family each learner is read separately,
 * through the classes within reach. One pass over the rows then builds the records and fills
 * `countsOn` as it goes, so the reply can be put together only after it.
 */
import type { AttendanceRange, PeriodCounts } from '../../src/attendance/api.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { daysBetween, weekday } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import { date, id, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { requireSection } from '../directory/reach.ts';
import { requireInYear, yearSpan } from '../scheduling/yearLimits.ts';
import { countedRecords, markCounts, resultOf, sumOfCounts, unmarkedCount } from './dayResult.ts';
import { momentOf, recorderNames, seesWholeClass, visibleRoster } from './recorders.ts';
import { attendsOn, type MarkStatus, type PeriodRecord, sectionAttendance } from './sectionAttendance.ts';
import { classesInReach, type LearnerYear, yearOfLearner } from './yearOfLearner.ts';

export const rangeRoutes: Routes = { 'GET /tavrel/attendance/range': everyone(range) };

/** A week or a month of a section, or of the learners of a family. */
function range(call: Call): AttendanceRange {
  const { db, viewer, query } = call;
  const { section_id, start, end } = readFields(query, { section_id: id, start: date, end: date });
  // Refused before any marks are read, which also bounds how much one request can load.
  if (end < start || daysBetween(start, end) > 61) throw invalid({ end: ['Choose at most two months.'] });
  const section = requireSection(db, viewer, section_id);
  const now = momentOf(call.now);
  requireInYear(yearSpan(db, section.school_year_id), 'start', { start, end }, now.date);
  const roster = visibleRoster(call, section, { start, end });
  // A function, so that a family's request reads the whole section only if the roster turns out
  // empty.
  const ofClass = () => sectionAttendance(db, section, start, end, roster);
  const whole = seesWholeClass(call, section) ? ofClass() : null;
  // In a whole class the learners share the same `days` and `recordsOf`; in a family each has
  // their own.
  const read: LearnerYear[] = whole
    ? roster.map((learner) => ({ learner, ...whole }))
    : roster.map(({ id }) => yearOfLearner(db, classesInReach(call, id), start, end));
  // The first row gives the dates of the reply. With an empty roster there is no row, and the
  // section itself gives them.
  const { days } = read[0] ?? whole ?? ofClass();

  const countsOn = new Map<string, PeriodCounts[]>(days.map(({ date }) => [date, []]));
  const students = read.map(({ learner, days: ownDays, recordsOf }) => {
    const counts: PeriodCounts[] = [];
    const records = ownDays.flatMap((day) => {
      const ofDay = recordsOf(learner, day);
      // Days on which the learner doesn't attend the class stay out of both sums, but marks found
      // on them still make a record below.
      if (attendsOn(learner, day.date)) {
        const found = { ...markCounts(countedRecords(ofDay)), unmarked: unmarkedCount(ofDay, day.date, now) };
        counts.push(found);
        // The same counts go to the learner's sum and to the date's. A date outside `days` has no
        // list and is passed over.
        countsOn.get(day.date)?.push(found);
      }
      const periods = countedRecords(ofDay).filter(({ mark }) => mark);
      // A day without any mark gives no record. `dayMark` still gets all records of the day, not
      // just the marked periods.
      return periods.length > 0 ? [{ date: day.date, status: dayMark(ofDay), periods }] : [];
    });
    return { learner, records, summary: sumOfCounts(counts) };
  });
  // Only a family's view shows who recorded a mark; for a whole class it would double the reply.
  const nameOf =
    viewer.viewerMode === 'staff'
      ? () => undefined
      : recorderNames(
          db,
          section,
          students.flatMap(({ records }) =>
            records.flatMap(({ periods }) => periods.map(({ mark }) => mark?.recorded_by ?? null)),
          ),
        );

  // `dates` leaves out a Saturday or Sunday without classes, while `date_scope` keeps every day of
  // `days`.
  return {
    start,
    end,
    dates: days.filter((day) => weekday(day.date) <= 5 || day.is_class_day).map((day) => day.date),
    date_scope: Object.fromEntries(
      days.map(({ date: on, is_class_day, event_title }) => [
        on,
        { is_class_day, event_title, marks: sumOfCounts(countsOn.get(on) ?? []) },
      ]),
    ),
    section,
    students: students.map(({ learner, records, summary }) => ({
      id: learner.id,
      name: learner.name,
      firstname: learner.firstname,
      middlename: learner.middlename,
      lastname: learner.lastname,
      suffix: learner.suffix,
      lrn: learner.lrn,
      sex: learner.sex,
      profile_photo_ready: learner.profile_photo_ready,
      summary,
      excluded_dates: days.filter((day) => !attendsOn(learner, day.date)).map((day) => day.date),
      records: records.map((record) => ({
        ...record,
        periods: record.periods.map(({ mark, period }) => ({
          id: mark?.id ?? 0,
          status: mark?.status ?? null,
          subject_name: period.subject_name,
          time_start: period.time_start,
          time_end: period.time_end,
          recorded_by: nameOf(mark?.recorded_by, learner.id),
        })),
      })),
    })),
  };
}

/** A day in one of the four marks; half a day of absence shows as Absent, and so do absences alone. */
function dayMark(records: PeriodRecord[]): MarkStatus {
  // Unmarked periods don't stand in the way: one absence and three periods without a mark make the
  // day Absent. An empty list would pass too, but the caller asks only for days with a mark.
  if (countedRecords(records).every(({ mark }) => !mark || mark.status === 'absent')) return 'absent';
  const result = resultOf(records) ?? 'present';
  // A morning marked absent before an afternoon at school, if found to be
  // `half_day_absent_morning`, becomes `absent`; other results pass unchanged.
  return result === 'half_day_absent_morning' || result === 'half_day_absent_afternoon' ? 'absent' : result;
}
