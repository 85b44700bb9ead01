import { askedPeriod } from '../../../attendance/dailyRoster.ts';
import { newerStands, notHeld, type OfflineRoute } from '../../../attendance/offlineLedger.ts';
import { recorderOf } from '../../../attendance/recorders.ts';
import { saveDayPattern, saveMarks } from '../../../attendance/saveAttendance.ts';
import { madeAt, manilaDate } from '../../../core/clock.ts';
import { notFound, RequestError } from '../../../core/errors.ts';
import { date, isRecord, readFields } from '../../../core/fields.ts';
import { type Call, pathId } from '../../../core/request.ts';
import { beadleSectionIds, sectionRows } from '../../../directory/reach.ts';
import { schoolDays } from '../../../scheduling/schoolDays.ts';
import { entryOn } from '../../../scheduling/standing.ts';
import { inReach, reachValues } from './ledger.ts';

type Change = {
  id: number;
  request_uuid: string;
  route: OfflineRoute;
  user_id: number;
  section_id: number | null;
  attendance_date: string | null;
  device_name: string | null;
  status: string;
  retry_count: number;
  body: string | null;
};

const ownDeviceOnly = 'Only the learner’s own device can send a check-in again.';

/** Sends an offline change again with its own time, so a newer mark stands as it did the first time. */
export function retryChange(call: Call): null {
  const { db, now } = call;
  const change = db.get<Change>(`SELECT c.* FROM offline_changes c WHERE c.id = :id AND ${inReach}`, {
    id: pathId(call),
    ...reachValues(call),
  });
  if (!change)
    throw notFound('This offline change was not found. Refresh the ledger to see what became of it.');
  if (change.status === 'synchronized') return null;
  if (!change.body) throw new RequestError(422, ownDeviceOnly);
  const body: Record<string, unknown> = JSON.parse(change.body);
  const settled = settlement(call, change, body);
  const barred = barredFrom(call, change, body);
  if (barred && !settled) throw new RequestError(422, barred);
  // Set aside, it keeps its number while what comes of it is noted.
  db.run("UPDATE offline_changes SET request_uuid = '' WHERE id = ?", [change.id]);
  const isSent = !barred && settled !== notHeld;
  const refusal = isSent ? (sendAgain(call, change, body) ?? noteRetry(call, change)) : settled;
  if (refusal) {
    db.run(
      `UPDATE offline_changes SET request_uuid = :uuid, retry_count = retry_count + 1, retry_status = :outcome,
         status = :status, last_sync = :now WHERE id = :id`,
      {
        uuid: change.request_uuid,
        outcome: settled ?? refusal,
        status: settled ? 'synchronized' : change.status,
        now: now.toISOString(),
        id: change.id,
      },
    );
    if (settled === notHeld) settleDay(call, change);
  } else {
    db.run('DELETE FROM offline_changes WHERE id = ?', [change.id]);
  }
  return null;
}

/** A day that was called off may have left an entry for each learner: one look is enough for all. */
function settleDay(call: Call, { section_id, attendance_date }: Change): void {
  const { db, viewer, now } = call;
  const others = db.all<Change & { body: string }>(
    `SELECT * FROM offline_changes WHERE school_year_id = ? AND section_id = ? AND status = 'failed'
       AND attendance_date = ? AND body IS NOT NULL`,
    [viewer.school_year_id, section_id, attendance_date],
  );
  for (const other of others) {
    if (settlement(call, other, JSON.parse(other.body)) !== notHeld) continue;
    db.run(
      "UPDATE offline_changes SET status = 'synchronized', retry_status = ?, last_sync = ? WHERE id = ?",
      [notHeld, now.toISOString(), other.id],
    );
  }
}

/**
 * What a look at it by someone who takes this attendance settles. What can't be stored any more, because the day was closed
 * since or the learner has left, contradicts nothing, nor is anything missing where there was no class.
 */
function settlement(call: Call, change: Change, body: Record<string, unknown>): string | null {
  if (!takesAttendance(call, change, body)) return null;
  if (change.status === 'conflicting') return newerStands;
  return wasHeld(call, change, body) ? null : notHeld;
}

function wasHeld({ db }: Call, { section_id, route }: Change, body: Record<string, unknown>): boolean {
  const { date: on } = readFields(body, { date });
  const [section] = sectionRows(db, [section_id ?? 0]);
  const [day] = section ? schoolDays(db, section, on, on) : [];
  if (!day?.is_class_day) return false;
  const asked = entryOn(db, askedPeriod(body), on);
  const period = day.periods.find(({ id }) => id === asked);
  // A roster may be needed yet, should the program be put right.
  return period ? !period.closed : route !== 'self';
}

/** Whether the viewer is there to take this attendance, also on a day that has been closed since. */
function takesAttendance({ db, viewer }: Call, change: Change, body: Record<string, unknown>): boolean {
  const [section] = sectionRows(db, [change.section_id ?? 0]);
  const recorder = section && recorderOf(db, viewer, section);
  if (recorder?.as !== 'teacher') return recorder?.as === 'manager' || recorder?.as === 'adviser';
  const own = 'SELECT 1 FROM schedule_entries WHERE id = ? AND teacher_id = ?';
  return (
    change.route !== 'day-pattern' &&
    db.get(own, [entryOn(db, askedPeriod(body), String(body.date)), recorder.teacher_id]) !== undefined
  );
}

/** Why it can't be sent again for whoever made it. */
function barredFrom(call: Call, change: Change, body: Record<string, unknown>): string | null {
  if (change.route === 'self') return `${ownDeviceOnly} Mark the learner yourself.`;
  return isOfLearnerWithoutRight(call, change, body)
    ? 'The learner who sent this may not take the attendance of the class. Mark the class yourself.'
    : null;
}

/** Otherwise anyone could have marks of their own making stored by a teacher who trusts the ledger. */
function isOfLearnerWithoutRight(
  { db, viewer, now }: Call,
  change: Change,
  body: Record<string, unknown>,
): boolean {
  const { user_id, section_id, attendance_date } = change;
  const author = db.get<{ student_id: number | null }>('SELECT student_id FROM users WHERE id = ?', [
    user_id,
  ]);
  if (!author?.student_id) return false;
  const account = { ...viewer.account, student_id: author.student_id };
  const asLearner = { ...viewer, account, reach: new Set(['self'] as const) };
  // All of it is sent again, so the last mark must have been theirs to make.
  const stamps = [body, ...[body.records].flat().filter(isRecord)].flatMap(({ recorded_at }) =>
    recorded_at ? [madeAt(String(recorded_at), now)] : [],
  );
  const moment = stamps.toSorted().at(-1) ?? now.toISOString();
  const then = { day: attendance_date ?? manilaDate(now), moment };
  return !beadleSectionIds(db, asLearner, then).includes(section_id ?? 0);
}

/**
 * Completes the new entries of the ledger. Without one there was nobody to mark. A conflict that someone has looked at
 * and tried again is settled; one that only this retry has brought up still waits for that.
 */
function noteRetry({ db, now }: Call, { id, request_uuid, retry_count, status }: Change): string | null {
  const { changes } = db.run(
    `UPDATE offline_changes SET retry_count = :count,
       retry_status = iif(status = 'conflicting', :newerStands, 'Stored or confirmed by a retry'),
       status = iif(:isKnown, 'synchronized', status)
     WHERE id > :id AND request_uuid = :uuid AND retry_status IS NULL AND last_sync = :now`,
    {
      count: retry_count + 1,
      newerStands,
      isKnown: status === 'conflicting',
      id,
      uuid: request_uuid,
      now: now.toISOString(),
    },
  );
  return changes > 0 ? null : 'None of these learners was in this class on that day.';
}

/** Answers why it was refused; that happens before anything is written. */
function sendAgain(call: Call, change: Change, body: Record<string, unknown>): string | null {
  const { viewer, origin } = call;
  const again: Call = {
    ...call,
    body,
    recordedAt: String(body.recorded_at),
    replayKey: change.request_uuid,
    origin: { ...origin, device_name: change.device_name },
    // The rights are those of whoever asks now; the mark stays that of who made it.
    viewer: { ...viewer, account: { ...viewer.account, id: change.user_id } },
  };
  try {
    if (change.route === 'daily') saveMarks(again);
    else saveDayPattern(again);
    return null;
  } catch (error) {
    if (!(error instanceof RequestError) || error.status === 403) throw error;
    return error.message;
  }
}
