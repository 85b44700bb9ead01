/*
 * Lets a learner see which class period is open for check-in and record their own attendance in
 * it. Both routes find the learner's class for a date through ownClass, then read periods and
 * marks through sectionAttendance, so the status view and the check-in agree on which periods
 * count. The view works from the server's current moment and looks some days ahead, while the
 * check-in works from the learner's moment, which may be earlier when the request was queued. A
 * check-in passes its refusals first, then stores the mark, then raises alerts and notes the
 * replay; a refusal leaves nothing of the later steps done.
 */
import { formatClockTime } from '../../src/app/dates/clockText.ts';
import type { RefusalCode } from '../../src/app/http/reply.ts';
import { recordingOpensAt } from '../../src/attendance/periodTimes.ts';
import type {
  SelfAttendancePeriod,
  SelfAttendanceReply,
  SelfAttendanceStatus,
} from '../../src/attendance/self/api.ts';
import { Reply, type Routes } from '../core/api.ts';
import { learners } from '../core/callers.ts';
import { addDays } from '../core/dates.ts';
import { forbidden, invalid } from '../core/errors.ts';
import { id, optional, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { takesEntries } from '../directory/reach.ts';
import type { Period, SchoolDay } from '../scheduling/schoolDays.ts';
import { entryOn } from '../scheduling/standing.ts';
import { raiseAlerts } from './alerts.ts';
import { boundaryOf, boundarySummary, requireLocation } from './boundary.ts';
import { noteReplay, noting } from './offlineLedger.ts';
import { checkInStatus, isRunning } from './periodClock.ts';
import { learnersMoment, momentOf } from './recorders.ts';
import { closedText } from './recording.ts';
import { storeMark } from './saveAttendance.ts';
import { attendsOn, type MarkStatus, sectionAttendance } from './sectionAttendance.ts';
import { classesOfYear, classOn, type LearnerClass } from './yearOfLearner.ts';

/**
 * The 'self' given to noting and noteReplay is one of the three route values that the CHECK on
 * offline_changes allows.
 */
export const selfAttendanceRoutes: Routes = {
  'GET /tavrel/attendance/self/current': learners(currentPeriod),
  'POST /tavrel/attendance/self/requests': learners(noting('self', checkIn)),
};

/** How many days a device may know ahead, to remind and to check in without a connection. */
const daysAhead = 7;

/** The learner's class of a day: who has changed classes since a check-in without signal made it in the former one. */
function ownClass({ db, viewer }: Call, on: string): LearnerClass | null {
  // Without the 'self' reach or a student id no classes are looked up, and the result is null.
  // classOn is only asked when there is at least one class.
  const learnerId = viewer.reach.has('self') ? viewer.account.student_id : null;
  const classes = learnerId ? classesOfYear(db, viewer, learnerId) : [];
  return classes.length > 0 ? classOn(classes, on) : null;
}

/**
 * An inactive section gets the empty answer here, without geofence or school day. checkIn asks
 * takesEntries with the recording time instead, so the two can differ for a queued check-in.
 */
function currentPeriod(call: Call): SelfAttendanceStatus {
  const { db, query } = call;
  const now = momentOf(call.now);
  const chosen = readFields(query, { class_schedule_id: optional(id) }).class_schedule_id;
  const nothing = { date: now.date, eligible: false, reason: null, period: null, periods: [] };
  const own = ownClass(call, now.date);
  if (!own?.section.is_active) {
    return { ...nothing, notification_periods: [], request: null, already_recorded: false };
  }

  const { section, learner } = own;
  // Today counts as the first of the seven days, hence the minus one: from the 1st the range ends
  // on the 7th.
  const end = addDays(now.date, daysAhead - 1);
  const { days, recordsOf } = sectionAttendance(db, section, now.date, end, [learner]);
  const open = days
    .filter((day) => attendsOn(learner, day.date))
    .flatMap((day) =>
      recordsOf(learner, day)
        .filter(({ period, stale }) => !period.closed && !stale)
        .map(({ period, mark }) => ({ day, period, mark })),
    );
  // Keeps the order of the day's periods, on which the next steps rely. With A and B both running,
  // ending holds A and the default choice is B; with only A running, ending is empty and A is
  // chosen.
  const running = open.filter(({ day, period }) => isRunning(day.date, period, now));
  // Once the next class is open, a check-in for the one that is nearly over would record an absence.
  const ending = running.slice(0, -1);
  // What is marked already must not be offered: the client opens its prompt for every listed period.
  const unmarked = open.filter((one) => !one.mark && !ending.includes(one));
  // A beadle who looks at another subsection checks in where they are.
  const isOwn = days[0]?.periods.some(({ id }) => id === chosen);
  // A chosen period of the learner's own day that isn't running gives no current period, rather
  // than falling back to another one. An id from elsewhere, or none, gives the last running
  // period.
  const current = isOwn ? running.find(({ period }) => period.id === chosen) : running.at(-1);
  const request = current && pendingRequest(call, learner.id, current.period.id, now.date);
  const recorded = Boolean(current?.mark);
  const [schoolDay] = days;
  const shown = unmarked.map(({ day, period }) => selfPeriod(day, period));
  // The reason stays null when no period is running or a request is pending, though eligible is
  // false then too. A day without classes takes precedence over a recorded mark.
  return {
    date: now.date,
    eligible: Boolean(current) && !recorded && !request,
    reason: !schoolDay?.is_class_day ? 'no_class_day' : recorded ? 'already_recorded' : null,
    period: current ? selfPeriod(current.day, current.period) : null,
    periods: shown.filter(({ attendance_date }) => attendance_date === now.date),
    notification_periods: shown,
    request: request ?? null,
    already_recorded: recorded,
    geofence: boundarySummary(boundaryOf(db, section.school_id)),
    school_day: { event_title: schoolDay?.event_title ?? null },
  };
}

function selfPeriod(day: SchoolDay, period: Period): SelfAttendancePeriod {
  // The fixed offset makes each time the same instant on a device set to another time zone: 07:30
  // becomes T07:30:00+08:00 after the date.
  const at = (time: string) => `${day.date}T${time}:00+08:00`;
  return {
    class_schedule_id: period.id,
    attendance_date: day.date,
    subject: period.subject_name,
    teacher: period.teacher,
    room: period.room,
    time_start: period.time_start,
    time_end: period.time_end,
    prompt_opens_at: at(recordingOpensAt(period.time_start)),
    prompt_closes_at: at(period.time_end),
  };
}

function pendingRequest({ db }: Call, learnerId: number, scheduleId: number, on: string) {
  return db.get<{ id: number; status: string }>(
    `SELECT id, status FROM attendance_requests
     WHERE learner_id = ? AND schedule_id = ? AND date = ? AND status = 'pending'`,
    [learnerId, scheduleId, on],
  );
}

/** Records the learner's own attendance by the time of the check-in, which is earlier than the request when it was queued. */
function checkIn(call: Call) {
  const { db, viewer } = call;
  const sent = readFields(call.body, { class_schedule_id: id });
  const moment = learnersMoment(call);
  const own = ownClass(call, moment.date);
  if (!own) throw forbidden('Only an enrolled learner can check in.');
  const { section, learner } = own;
  const class_schedule_id = entryOn(db, sent.class_schedule_id, moment.date);
  const { days, recordsOf } = sectionAttendance(db, section, moment.date, moment.date, [learner]);
  const [day] = days;
  // Stale records are left out because a mark can bring back a period of the program that this day
  // no longer has, under the same id.
  const record =
    day && recordsOf(learner, day).find(({ period, stale }) => period.id === class_schedule_id && !stale);
  // Builds the error without throwing it. The throw stays at each call, so that TypeScript knows
  // day and record exist afterwards.
  const refuse = (problem: string, code?: RefusalCode) => invalid({ class_schedule_id: [problem] }, code);
  if (!takesEntries(section, call.recordedAt)) throw refuse(closedText);
  if (!day || !record || !attendsOn(learner, moment.date)) {
    throw refuse('This subject period is not scheduled today.', 'not_scheduled');
  }
  const { period, mark } = record;
  if (period.closed) throw refuse('The school calendar closes this period.');
  // Judged by the learner's moment, so a check-in made during class still counts when it arrives
  // after the period has ended.
  if (!isRunning(day.date, period, moment)) {
    throw refuse(
      `Check-in for this period is open from ${formatClockTime(recordingOpensAt(period.time_start))} to ${formatClockTime(period.time_end)}.`,
    );
  }
  // Empty parts are dropped before joining, so that the sentence has no stray comma.
  const answer = (status: MarkStatus, time: string | null) => {
    const recorded = [words(status), formatClockTime(time)].filter(Boolean).join(', ');
    const message = `${period.subject_name}: you are recorded as ${recorded}.`;
    return new Reply({ message, data: { status } } satisfies SelfAttendanceReply);
  };
  // Sent before, and the reply was lost: the first check-in counts.
  if (mark?.recorded_by === viewer.account.id) return answer(mark.status, mark.time_in);
  // The learner's own mark has been answered above, so this one was recorded by somebody else and
  // is not overwritten.
  if (mark) {
    throw refuse(`Your attendance in this period is already recorded as ${words(mark.status)}.`);
  }
  // Comes after the answer to a repeated check-in, which therefore needs no location.
  requireLocation(call);

  const status = checkInStatus(period, moment.time);
  const place = { section, date: moment.date, schedule_id: period.id };
  // A cleared mark has no status and is not read by sectionAttendance, so the checks above see the
  // period as unmarked. The result of storing is what tells that the check-in came too late.
  if (!storeMark(call, place, learner.id, { status, time_in: moment.time })) {
    throw refuse('Your teacher has changed this period since your check-in.');
  }
  // A check-in can itself be recorded as an absence when it comes near the end of the period, so
  // alerts matter here too.
  raiseAlerts(call, section, moment.date, [learner.id]);
  noteReplay(call, 'self', {
    section: section.id,
    date: moment.date,
    marks: [{ learner: learner.id, schedule: period.id, status }],
    kept: [],
    bodyFor: () => ({}),
  });
  return answer(status, moment.time);
}

/**
 * Turns a stored status into readable text: cutting_class becomes "cutting class".
 */
function words(status: string): string {
  return status.replaceAll('_', ' ');
}
