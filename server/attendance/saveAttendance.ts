/*
 * Stores attendance: marks for one period, a pattern for the open periods of a day, or the
 * withdrawal of a single mark. The three handlers settle the section, whether it still takes
 * entries and the viewer's role, and then hand each mark on to be written unless a newer one
 * stands. These checks refuse a request as a whole and so come before the first write; later,
 * single learners merely keep what they had. Which mark is newer depends on when it was made, not
 * on when it arrived. Alerts follow the writes.
 */
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { counted } from '../../src/app/ui/counted.ts';
import type { DailyAttendanceReply, DayPatternReply } from '../../src/attendance/api.ts';
import { longestRemark } from '../../src/attendance/marks.ts';
import { Reply, type Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { recorders } from '../core/callers.ts';
import { changesOf } from '../core/changes.ts';
import { isNewer } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { editedAt } from '../core/deviceTimes.ts';
import { forbidden, invalid, notFound, RequestError } from '../core/errors.ts';
import {
  clockTime,
  date,
  flag,
  id,
  ids,
  ifGiven,
  listOf,
  oneOf,
  optional,
  readFields,
  text,
} from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import { type Call, keepsRefused, pathId } from '../core/request.ts';
import { requireSection, type SectionRow, takesEntries } from '../directory/reach.ts';
import { rosterOf } from '../directory/roster.ts';
import { sessionAt } from '../scheduling/calendar.ts';
import { type SchoolDay, schoolDays } from '../scheduling/schoolDays.ts';
import { entryOn } from '../scheduling/standing.ts';
import { raiseAlerts } from './alerts.ts';
import { requireLocation } from './boundary.ts';
import { askedPeriod } from './dailyRoster.ts';
import { type FormerMark, noteCorrection } from './markCorrections.ts';
import { type AskedMark, noteReplay, noting } from './offlineLedger.ts';
import { tellPassedOver } from './passedOver.ts';
import { type ReasonsShown, reasonAfter, reasonsFor } from './reasons.ts';
import { momentFor, recorderOf, verifiedPeriods } from './recorders.ts';
import { closedText, codeOf, notTheirs, patternRefusal, type Recorder, refusal } from './recording.ts';
import { type Making, markedOn, periodThen, sectionThen } from './rightsWhenMarked.ts';
import type { Mark, MarkStatus } from './sectionAttendance.ts';
import { isLocked, type Place, storedMarks } from './storedMarks.ts';

export const savingRoutes: Routes = {
  'PUT /tavrel/attendance/daily': recorders(noting('daily', saveMarks)),
  'PUT /tavrel/attendance/day-pattern': recorders(noting('day-pattern', saveDayPattern)),
  'DELETE /tavrel/attendance/records/:id': recorders(clearMark),
};

/**
 * A record can drop out in three ways: its stamp lies outside the beadle's task, its learner has
 * left the class, or the write is refused because of a lock or a newer mark. With five records for
 * five learners, of which one is too late and one passed over, three are tried; if one of those is
 * refused, stored is 2. The reply tells of each group in its own field: refused, passed_over and
 * kept.
 */
export function saveMarks(call: Call): Reply {
  const saved = readFields(call.body, {
    section_id: id,
    date,
    records: listOf({
      student_id: id,
      status: optional(oneOf<MarkStatus>('present', 'absent', 'late', 'cutting_class')),
      remarks: ifGiven(text(longestRemark)),
      time_in: ifGiven(clockTime),
      unless_marked_since: optional(text(30)),
      amends: optional(flag, false),
      recorded_at: optional(text(40)),
    }),
  });
  const asked = askedPeriod(call.body);
  // The entry that counts on the date may differ from the one the device knows, so both are kept:
  // marks are stored under schedule_id, and earlier rights are checked with both.
  const schedule_id = entryOn(call.db, asked, saved.date);
  const stamps = saved.records.map(({ recorded_at }) => editedAt(call, recorded_at));
  const day = markedOn(saved.date, [call.recordedAt, ...stamps]);
  // The task of a beadle may have ended between two marks.
  const moment = stamps.toSorted().at(keepsRefused(call) ? 0 : -1) ?? call.recordedAt;
  // The moment is the oldest stamp where the client keeps refused marks, as later ones can be
  // handed back singly, and otherwise the newest, so that one mark after the end of a task refuses
  // them all. With stamps 09:05 and 09:20 and a beadle's task that ended at 09:10, the first
  // client has one mark stored, the second none.
  const making = { day, moment, asked };
  const section = sectionThen(call, saved.section_id, making, [asked, schedule_id]);
  const place = { section, date: saved.date, schedule_id };
  for (const stamp of stamps) requireTaking(section, stamp);
  const recorder = requireRecorder(call, place, making);

  const learners = saved.records.map(({ student_id }) => student_id);
  const attending = attendingLearners(call.db, section, saved.date, learners);
  const isTheirs = (at: string) =>
    recorder?.as !== 'beadle' || recorderOf(call.db, call.viewer, section, { day, moment: at }) !== null;
  const theirs = saved.records.filter(({ recorded_at }) => isTheirs(editedAt(call, recorded_at)));
  // Of several marks for one learner, the last counts.
  const latest = new Map(theirs.map((record) => [record.student_id, record]));
  // A learner whose earlier mark still fell within the task isn't too late, even if a second one
  // was: the earlier is then the one that counts.
  const tooLate = learners.filter((student_id) => !latest.has(student_id));
  const records = [...latest.values()].filter(({ student_id }) => attending.has(student_id));
  const passedOver = [...latest.values()].filter(({ student_id }) => !attending.has(student_id));
  const locked = lockedAt(call, recorder, place, [...attending]);
  const maySee = reasonsFor(call, section);
  const refused = new Set<number>();
  for (const { student_id, unless_marked_since: since, amends, recorded_at, ...mark } of records) {
    const isUnseen =
      since !== null && isMarkedSince(call, [student_id, saved.date, place.schedule_id], since);
    const made = { ...call, recordedAt: editedAt(call, recorded_at) };
    const store = amends ? amendMark : storeMark;
    const { status, time_in = null, remarks = null } = mark;
    // An amendment passes on a missing field as undefined, which leaves the stored value; in a
    // full mark a missing time or remark becomes null, which says that there is none.
    const given = amends ? mark : { status, time_in, remarks };
    // The store call writes, so it stands last: a locked or unseen mark ends the chain before it.
    const taken = !locked.has(student_id) && !isUnseen && store(made, place, student_id, given, maySee);
    if (!taken) refused.add(student_id);
  }
  const stored = records.length - refused.size;
  const marks = records.map(({ student_id, status, remarks }) => ({
    learner: student_id,
    schedule: place.schedule_id,
    status,
    remarks,
  }));
  noteReplay(call, 'daily', {
    section: section.id,
    date: saved.date,
    marks,
    kept: marks.filter(({ learner }) => refused.has(learner)),
    bodyFor: (learner) => ({
      ...call.body,
      records: saved.records.filter(({ student_id }) => student_id === learner),
    }),
  });
  raiseAlerts(
    call,
    section,
    saved.date,
    records.map(({ student_id }) => student_id),
  );
  // Nothing is lost where a mark was only to be taken back.
  const unmarked = passedOver.flatMap(({ status, student_id }) => (status ? [student_id] : []));
  tellPassedOver(call, section, saved.date, unmarked);
  // Learners with a noted correction are taken off the stored ones, each once: 30 stored with 2
  // corrected gives 28 in the details. areAll is set when none are left.
  const first = stored - new Set(call.corrections.made.map(({ learner }) => learner)).size;
  call.corrections.areAll = first === 0;
  call.event.details = `${section.section_name}, ${dateLabel(saved.date)}: ${counted(first, 'mark')}`;
  nameLearner(call.event, learners);
  const data: DailyAttendanceReply = {
    stored,
    saved_at: call.now.toISOString(),
    kept: storedMarks(call, place, [...refused]),
    passed_over: passedOver.length,
  };
  const entries = tooLate.map((student_id) => ({ student_id }));
  return new Reply({ data, ...(entries.length > 0 && { refused: { entries, message: notTheirs } }) });
}

/** A mark given to many at once must not cover one that its page has not seen, be it of the sender's other device. */
function isMarkedSince({ db }: Call, place: (string | number)[], since: string): boolean {
  // A mark from exactly the given time counts as seen, and one that was taken back doesn't stand
  // in the way, because its status is null.
  const mark = db.get(
    `SELECT 1 FROM attendance_marks WHERE learner_id = ? AND date = ? AND schedule_id = ?
     AND status IS NOT NULL AND recorded_at > ?`,
    [...place, since],
  );
  return Boolean(mark);
}

/**
 * Each pattern fixes both halves of the day, so 'morning' doesn't leave the afternoon open but
 * marks it absent.
 */
const patterns = {
  morning: { morning: 'present', afternoon: 'absent' },
  afternoon: { morning: 'absent', afternoon: 'present' },
  day: { morning: 'present', afternoon: 'present' },
  absent: { morning: 'absent', afternoon: 'absent' },
} as const;

/** Marks all periods of a day that the calendar leaves open. */
export function saveDayPattern(call: Call): DayPatternReply {
  const { db, viewer, body } = call;
  const saved = readFields(body, {
    section_id: id,
    date,
    pattern: oneOf<keyof typeof patterns>('morning', 'afternoon', 'day', 'absent'),
    student_ids: ids,
    recorded_at: optional(text(40)),
  });
  const stamp = editedAt(call, saved.recorded_at);
  const making = { day: markedOn(saved.date, [stamp]), moment: stamp };
  const section = sectionThen(call, saved.section_id, making);
  requireTaking(section, stamp);
  const day = dayOf(db, section, saved.date);
  // Closed periods get no marks and don't count in scheduled_periods; if none is open on a class
  // day, patternRefusal refuses.
  const periods = day.periods.filter(({ closed }) => !closed);
  const recorder = recorderOf(db, viewer, section, making);
  refuseFor(recorder, patternRefusal(recorder, day, momentFor(call, recorder)));
  const learners = attendingLearners(db, section, saved.date, saved.student_ids);
  const made = { ...call, recordedAt: stamp };
  const maySee = reasonsFor(call, section);
  const marks: AskedMark[] = [];
  const kept: AskedMark[] = [];
  for (const period of periods) {
    const status = patterns[saved.pattern][sessionAt(period.time_start)];
    const time_in = status === 'present' ? period.time_start : null;
    const place = { section, date: saved.date, schedule_id: period.id };
    for (const learner of learners) {
      const mark = { learner, schedule: period.id, status };
      marks.push(mark);
      if (!storeMark(made, place, learner, { status, time_in }, maySee)) kept.push(mark);
    }
  }
  noteReplay(call, 'day-pattern', {
    section: section.id,
    date: saved.date,
    marks,
    kept,
    bodyFor: (learner) => ({ ...body, student_ids: [learner] }),
    requested: saved.pattern,
  });
  raiseAlerts(call, section, saved.date, [...learners]);
  const unmarked = saved.student_ids.filter((learner) => !learners.has(learner));
  tellPassedOver(call, section, saved.date, unmarked);
  // Counted by mark, not by learner as in saveMarks, since a learner has one for each period. Two
  // learners in six periods make 12 marks; with 3 kept, 9 corrections mean that there was no first
  // mark among them.
  call.corrections.areAll = call.corrections.made.length === marks.length - kept.length;
  call.event.details = `${section.section_name}, ${dateLabel(saved.date)}: ${saved.pattern} for ${counted(learners.size, 'learner')}`;
  nameLearner(call.event, saved.student_ids);
  return { scheduled_periods: periods.length };
}

/**
 * Takes a mark back by storing a null status over it instead of deleting the row, so an older mark
 * that arrives afterwards can still be recognised as such. A row that is already empty isn't
 * found.
 */
function clearMark(call: Call) {
  const { db, viewer } = call;
  const mark = db.get<Mark & { section_id: number }>(
    'SELECT * FROM attendance_marks WHERE id = ? AND status IS NOT NULL',
    [pathId(call)],
  );
  if (!mark) throw notFound('This attendance record was not found.');
  const { learner_id, date: day, schedule_id } = mark;
  const place = { section: requireSection(db, viewer, mark.section_id), date: day, schedule_id };
  requireTaking(place.section, call.recordedAt);
  // No device keeps this for later.
  const recorder = requireRecorder({ ...call, recordedAt: call.now.toISOString() }, place);
  if (lockedAt(call, recorder, place, [learner_id]).has(learner_id)) {
    throw forbidden('This mark was not made by a beadle.');
  }
  // Pressed again after a lost reply, it must not take away what a colleague has marked since.
  changesOf({ ...call, body: { status: null } }, mark);
  storeMark(call, place, learner_id, { status: null, time_in: null });
  raiseAlerts(call, place.section, day, [learner_id]);
  call.corrections.areAll = true;
  return null;
}

/** Without a time or remarks the stored ones stay as long as the status does. */
type NewMark = {
  status: MarkStatus | null;
  time_in?: string | null;
  remarks?: string | null;
  approved_by?: number;
  /**
   * The viewer is entered unless someone else is named, as for an approved check-in that the
   * learner sent.
   */
  recorded_by?: number;
};

/** Writes one mark unless a later one is known; answers whether it stands now with all that it says. */
export function storeMark(
  call: Call,
  place: Place,
  learner_id: number,
  mark: NewMark,
  maySee = reasonsFor(call, place.section),
): boolean {
  const { status, approved_by, recorded_by } = mark;
  const { section, date: day, schedule_id } = place;
  const key = { learner_id, date: day, schedule_id };
  const former = formerMark(call.db, key);
  const { keepsNewer, ...details } = detailsAfter(call, maySee(learner_id), former, mark);
  const values = {
    section_id: section.id,
    status,
    ...details,
    recorded_by: recorded_by ?? call.viewer.account.id,
    approved_by: approved_by ?? null,
  };
  const isStored = storeNewest(call, 'attendance_marks', key, values, call.recordedAt);
  if (isStored) noteCorrection(call, place, learner_id, former, status);
  // False can also mean that the status was written but a newer time or reason stayed, so the
  // sender is shown what stands.
  return isStored && !keepsNewer;
}

/** A time or a reason written for a mark counts only while that mark stands, and makes it no newer. */
function amendMark(
  call: Call,
  { date: day, schedule_id }: Place,
  learner_id: number,
  mark: NewMark,
  maySee: ReasonsShown,
): boolean {
  const key = { learner_id, date: day, schedule_id };
  const former = formerMark(call.db, key);
  const { keepsNewer, ...details } = detailsAfter(call, maySee(learner_id), former, mark);
  // The status in the condition ties the amendment to the mark it was written for: if 'absent' has
  // become 'present' meanwhile, no row matches and the answer is false. A null status matches no
  // row either. recorded_at is left alone, so a mark made before the amendment but after the
  // stored one can still replace it.
  const { changes } = call.db.run(
    `UPDATE attendance_marks SET time_in = :time_in, time_in_at = :time_in_at, remarks = :remarks,
       remarks_at = :remarks_at, remarks_by = :remarks_by,
       covered_remarks = :covered_remarks, covered_remarks_by = :covered_remarks_by
     WHERE learner_id = :learner_id AND date = :date AND schedule_id = :schedule_id AND status = :status`,
    { ...key, status: mark.status, ...details },
  );
  return changes > 0 && !keepsNewer;
}

/** `keepsNewer` when the stored time or reason was written later, and stays. */
type Details = Omit<FormerMark, 'status' | 'recorded_by'> & { keepsNewer: boolean };

/** The time and the reason that stand with a mark from now on: of each, the one that was written last for this mark. */
function detailsAfter(call: Call, isShown: boolean, former: FormerMark | undefined, mark: NewMark): Details {
  // A default applies to undefined alone: a time that wasn't sent is taken from the former mark,
  // while null clears it.
  const { status, time_in = former?.time_in ?? null } = mark;
  const details = {
    time_in: status === 'present' || status === 'late' ? time_in : null,
    time_in_at: former?.time_in_at ?? null,
    remarks_at: former?.remarks_at ?? null,
    ...reasonAfter(call.viewer, isShown, former, mark),
  };
  for (const name of ['time_in', 'remarks'] as const) {
    // An unchanged value keeps its old stamp, otherwise repeating it would make it look newer than
    // it is.
    if (details[name] === (former?.[name] ?? null)) continue;
    // A stamp protects a value only within the same status; once the status changes, the old time
    // or reason can't outlast it by being newer.
    const changedAt = former?.status === status ? former[`${name}_at`] : null;
    // Suppose 'late' with 07:50 was noted at 09:10 and a 'late' with 07:45 from 09:05 arrives now.
    // The stored time is newer, so the call is repeated without the time, which then falls back to
    // 07:50 and is skipped as unchanged, while a new reason is still judged by itself.
    if (changedAt && isNewer(changedAt, call.recordedAt, call.now)) {
      // As if it had not been said: the other one may be new.
      const rest = { ...mark, [name]: undefined };
      return { ...detailsAfter(call, isShown, former, rest), keepsNewer: true };
    }
    // Clearing counts as a change too, so an older value that arrives later for the same status
    // can't come back.
    details[`${name}_at`] = call.recordedAt;
  }
  return { ...details, keepsNewer: false };
}

/**
 * A mark that was taken back still gives a row, with a null status; undefined means that no row
 * exists.
 */
function formerMark(db: Database, key: { learner_id: number; date: string; schedule_id: number }) {
  return db.get<FormerMark>(
    `SELECT status, time_in, time_in_at, recorded_by, remarks, remarks_at, remarks_by, covered_remarks,
       covered_remarks_by FROM attendance_marks
     WHERE learner_id = :learner_id AND date = :date AND schedule_id = :schedule_id`,
    key,
  );
}

function requireTaking(section: SectionRow, stamp: string): void {
  if (!takesEntries(section, stamp)) throw new RequestError(422, closedText);
}

function dayOf(db: Database, section: SectionRow, on: string): SchoolDay {
  const [day] = schoolDays(db, section, on, on);
  if (!day) throw notFound();
  return day;
}

/** In which function the viewer records this attendance, or did when the marks were made; refuses who may not. */
function requireRecorder(
  call: Call,
  { section, date: on, schedule_id }: Place,
  making?: Making,
): Recorder | null {
  const day = dayOf(call.db, section, on);
  const recorder = recorderOf(call.db, call.viewer, section, making);
  const present = day.periods.find((entry) => entry.id === schedule_id) ?? null;
  const period = making ? periodThen(call, recorder, present, on, making) : present;
  // A schedule_id of 0 stands for the whole day and has no period to look for. Someone without a
  // role skips this too and gets the plain 403 of refuseFor instead of details about the schedule.
  if (recorder && schedule_id && !period) {
    const problem = 'This subject period is not scheduled on that day.';
    throw invalid({ class_schedule_id: [problem] }, 'not_scheduled');
  }
  // A device that was offline may not have known that the class had a program by then.
  const takes_whole_day =
    day.takes_whole_day || call.replayKey !== null || wasTakenWhole(call.db, section, on);
  refuseFor(recorder, refusal(recorder, { ...day, takes_whole_day }, period, momentFor(call, recorder)));
  // Comes after refuseFor, so a beadle outside the period hears that first and isn't sent to check
  // in.
  if (recorder?.as === 'beadle') requireBeadleAtSchool(call, on, schedule_id, making?.moment);
  return recorder;
}

/** The class program came later: what stands there can be corrected. */
function wasTakenWhole(db: Database, section: SectionRow, on: string): boolean {
  const mark = db.get(
    `SELECT 1 FROM attendance_marks
     WHERE schedule_id = 0 AND date = ? AND section_id = ? AND status IS NOT NULL LIMIT 1`,
    [on, section.id],
  );
  return Boolean(mark);
}

function lockedAt(call: Call, recorder: Recorder | null, place: Place, learnerIds: number[]): Set<number> {
  if (recorder?.as !== 'beadle') return new Set();
  const locked = storedMarks(call, place, learnerIds).filter((mark) => isLocked(recorder, call.viewer, mark));
  return new Set(locked.map(({ student_id }) => student_id));
}

function refuseFor(recorder: Recorder | null, reason: string | null): void {
  if (!reason) return;
  // 403 tells that the person may not record here at all, 422 that a role is there but the day,
  // period or hour doesn't fit; codeOf adds a code only for the reasons it knows.
  throw new RequestError(recorder ? 422 : 403, reason, { code: codeOf(reason) });
}

/** A beadle marks the class only from school, and only in a period that the own check-in has confirmed. */
function requireBeadleAtSchool(call: Call, on: string, scheduleId: number, moment?: string): void {
  if (!verifiedPeriods(call, on, moment).has(scheduleId)) {
    throw invalid({ class_schedule_id: ['Verify your own attendance in this period first.'] });
  }
  requireLocation(call);
}

/**
 * Those of the learners who belong to the class on the day. Someone who has left it since is passed over, so that the
 * rest of a queued roster counts; a learner who never was in it is refused.
 */
function attendingLearners(db: Database, section: SectionRow, on: string, learnerIds: number[]): Set<number> {
  const enrolled = db.all<{ learner_id: number }>('SELECT learner_id FROM once_listed WHERE section_id = ?', [
    section.id,
  ]);
  const known = new Set(enrolled.map(({ learner_id }) => learner_id));
  // One learner unknown to the section refuses the whole request, before anything is stored.
  if (!learnerIds.every((learner) => known.has(learner))) {
    throw invalid({ records: ['A learner is not enrolled in this section.'] });
  }
  const attending = rosterOf(db, section.id, { start: on, end: on });
  return new Set(attending.map((learner) => learner.id).filter((learner) => learnerIds.includes(learner)));
}
