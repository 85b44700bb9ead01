/*
 * Answers what a class list shows for one day: the learners the viewer may see, their marks for
 * one period or the whole day, and whether the viewer can record now. The day and the section are
 * settled first, then the viewer's part as recorder, then the period; marks, names and permissions
 * all depend on that choice. A period id of 0 stands for marks of the whole day throughout.
 */
import type { DailyRoster, RosterPeriod } from '../../src/attendance/dailyRoster.ts';
import { periodTimeWindows, recordingOpensAt } from '../../src/attendance/periodTimes.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { notFound } from '../core/errors.ts';
import { date, id, optional, readFields, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { requireSection, type SectionRow } from '../directory/reach.ts';
import { sectionDetails, teacherWhoSigns } from '../directory/sectionDetails.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import { entryOn } from '../scheduling/standing.ts';
import { requireInYear, yearSpan } from '../scheduling/yearLimits.ts';
import { boundaryOf, boundarySummary } from './boundary.ts';
import { countedRecords } from './dayResult.ts';
import { type Moment, periodToShow } from './periodClock.ts';
import { reasonsFor, wroteReason } from './reasons.ts';
import {
  momentOf,
  recorderNames,
  recorderOf,
  seesWholeClass,
  verifiedPeriods,
  visibleRoster,
} from './recorders.ts';
import { closedText, refusal } from './recording.ts';
import { attendsOn, sectionAttendance } from './sectionAttendance.ts';
import { isLocked } from './storedMarks.ts';
import { classesInReach, classOn } from './yearOfLearner.ts';

export const rosterRoutes: Routes = { 'GET /tavrel/attendance/daily': everyone(dailyRoster) };

type ScheduledPeriod = SchoolDay['periods'][number];

/** The names by which clients know an entry of the class program; a request uses one of them or none. */
export const periodNames = ['attendance_schedule_id', 'class_schedule_id', 'jhs_program_row_id'] as const;

/** The id of the class program's entry that a request names; 0 for none. */
export function askedPeriod(fields: Record<string, unknown>): number {
  // Each name is optional, and the first with an id other than 0 counts: { class_schedule_id: '12'
  // } gives 12, a request with none of them gives 0.
  const entryId = optional(wholeNumber());
  const asked = readFields(fields, Object.fromEntries(periodNames.map((name) => [name, entryId])));
  return periodNames.map((name) => asked[name]).find(Boolean) ?? 0;
}

function dailyRoster(call: Call): DailyRoster {
  const { db, viewer, query } = call;
  const now = momentOf(call.now);
  const asked = readFields(query, { section_id: id, date: optional(date) });
  const shown = asked.date ?? now.date;
  // Access is checked for the section asked for; only then may another take its place, for someone
  // looking up an own day.
  const section = sectionOn(call, requireSection(db, viewer, asked.section_id), shown);
  requireInYear(yearSpan(db, section.school_year_id), 'date', { start: shown, end: shown }, now.date);
  const learners = visibleRoster(call, section, { start: shown, end: shown });
  const attendance = sectionAttendance(db, section, shown, shown, learners);
  // The span starts and ends on the same day, so the first entry is the only one of interest.
  const [day] = attendance.days;
  if (!day) throw notFound();

  const recorder = recorderOf(db, viewer, section);
  const chosen = entryOn(db, askedPeriod(query), shown);
  // Records without a mark are dropped, so that what follows asks whether something was written
  // and not merely expected.
  const marked = learners.flatMap((learner) =>
    countedRecords(attendance.recordsOf(learner, day)).filter(({ mark }) => mark),
  );
  // Periods are shown once one is due, provided the day is today, the viewer records as a teacher,
  // or a mark for a period exists. An adviser who opens a past day with nothing but whole-day
  // marks gets the whole day instead.
  const asksForPeriods =
    day.periods.some(({ is_due }) => is_due) &&
    (day.date === now.date || recorder?.as === 'teacher' || marked.some(({ period }) => period.id !== 0));
  const isWholeDay = !asksForPeriods && marked.some(({ period }) => period.id === 0);
  // A period asked for and found wins. Otherwise a whole day has none, and the clock helps to
  // choose only for today, since the present time says nothing about another date.
  const period =
    day.periods.find((entry) => entry.id === chosen) ??
    (isWholeDay
      ? null
      : periodToShow(
          day.periods,
          day.date === now.date ? now.time : null,
          recorder?.as === 'teacher' ? recorder.teacher_id : null,
        ));
  // A beadle must have verified their own presence for this very period before writing for others.
  // Without a period, 0 is looked up.
  const mustVerify = recorder?.as === 'beadle' && !verifiedPeriods(call, day.date).has(period?.id ?? 0);
  // Each learner keeps a row even without a mark, which is then null. The same 0 finds the
  // whole-day mark when no period is chosen.
  const records = learners.map((learner) => {
    const ofDay = attendance.recordsOf(learner, day);
    return { learner, mark: ofDay.find((record) => record.period.id === (period?.id ?? 0))?.mark ?? null };
  });
  // The names of recorders and approvers are prepared for the whole list at once, not learner by
  // learner.
  const nameOf = recorderNames(
    db,
    section,
    records.flatMap(({ mark }) => [mark?.recorded_by ?? null, mark?.approved_by ?? null]),
    day.date,
  );
  const boundary = boundaryOf(db, section.school_id);
  const details = sectionDetails(db, section, shown, { isOfOneDay: true });
  const takes_whole_day = day.takes_whole_day || isWholeDay;
  // Null means that nothing stands in the way; otherwise this is the text of the refusal. The day
  // is passed with the whole-day choice made above, which the stored day may not have.
  const blocked = section.is_active
    ? refusal(recorder, { ...day, takes_whole_day }, period, now)
    : closedText;
  const maySee = reasonsFor(call, section);
  // Judges an entry at its opening time if that is still ahead, otherwise now. At 08:00 an entry
  // that opens at 10:00 is judged as of 10:00, so it isn't ruled out merely for being early; at
  // 11:00 it is judged as of 11:00.
  const mayRecord = (entry: ScheduledPeriod) =>
    Boolean(section.is_active) &&
    refusal(recorder, day, entry, laterOf(now, { date: day.date, time: opensAt(entry) })) === null;
  const asSchedule = (entry: ScheduledPeriod): RosterPeriod => {
    const { id: class_schedule_id, ...rest } = entry;
    return { class_schedule_id, ...rest, can_record: mayRecord(entry) };
  };

  // Tries the viewer's other functions in turn. It is a function so that the lookups run only for
  // staff who are no recorder here in their present one.
  const isTakenOtherwise = () =>
    viewer.otherFunctions.some((standing) => recorderOf(db, { ...viewer, ...standing }, section) !== null);

  // can_edit needs both no refusal and no open verification. recording_opens_at is given only if
  // the period is refused now but would be open at its time, and beadle_verification_required only
  // if the verification is all that is missing, so the two never appear together.
  return {
    date: day.date,
    term: day.term,
    section: { ...section, adviser_name: details.adviser },
    school: details.school,
    students: records.map(({ learner, mark }) => {
      // A learner without a mark passes undefined here, and the status below becomes null.
      const recorded_by = nameOf(mark?.recorded_by, learner.id);
      const approved_by = nameOf(mark?.approved_by, learner.id);
      const status = mark?.status ?? null;
      return {
        ...learner,
        status,
        time_in: mark?.time_in ?? null,
        remarks: mark && (maySee(learner.id) || wroteReason(viewer, mark)) ? mark.remarks : null,
        in_attendance_scope: attendsOn(learner, day.date),
        attendance_scope_start: learner.enrollment_date,
        approved_by,
        recorded_by,
        locked: isLocked(recorder, viewer, { student_id: learner.id, status, recorded_by, approved_by }),
      };
    }),
    schedules: day.periods.map(asSchedule),
    selected_schedule: period && {
      ...asSchedule(period),
      signatory: period.teacher ? teacherWhoSigns(db, period.teacher_id) : null,
    },
    can_edit: blocked === null && !mustVerify,
    taken_in_other_function: recorder === null && viewer.viewerMode === 'staff' && isTakenOtherwise(),
    time_windows: periodTimeWindows(period?.time_start),
    geofence: {
      ...boundarySummary(boundary),
      required: recorder?.as === 'beadle' && Boolean(boundary?.enabled),
    },
    is_class_day: day.is_class_day,
    school_day: { event_title: day.event_title, class_session: day.class_session },
    future_date: day.date > now.date,
    recording_opens_at:
      period && blocked && !mustVerify && mayRecord(period) ? `${day.date} ${opensAt(period)}:00` : null,
    beadle_verification_required: mustVerify && blocked === null && period !== null,
    read_at: call.now.toISOString(),
  };
}

/** Whoever looks up an own day gets it from the section in which they, or their one child there, were then. */
function sectionOn(call: Call, section: SectionRow, on: string): SectionRow {
  // Whoever sees the whole class keeps the section asked for. With exactly one visible learner,
  // the section that learner was in on that day is used, so days before a move show the former
  // class. With none or several, no single class could be meant and the section stays.
  if (seesWholeClass(call, section)) return section;
  const [learner, ...others] = visibleRoster(call, section);
  return learner && others.length === 0 ? classOn(classesInReach(call, learner.id), on).section : section;
}

const opensAt = ({ time_start }: ScheduledPeriod) => recordingOpensAt(time_start);

/**
 * Compares date and time as text, which gives the order in time only while both are padded to a
 * fixed width: "2026-10-06 08:00" comes before "2026-10-06 10:00".
 */
function laterOf(one: Moment, other: Moment): Moment {
  return `${one.date} ${one.time}` > `${other.date} ${other.time}` ? one : other;
}
