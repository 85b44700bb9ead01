import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { RequestError } from '../core/errors.ts';
import { isRecord } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { entryOn } from '../scheduling/standing.ts';
import { periodNames } from './dailyRoster.ts';
import { classesOfYear, classOn } from './yearOfLearner.ts';

export type OfflineRoute = 'daily' | 'day-pattern' | 'self';

/** What a request asks for one learner in one period. */
export type AskedMark = { learner: number; schedule: number; status: string | null; remarks?: string | null };

/** What the ledger says of changes that are settled though they were not stored. */
export const newerStands = 'A newer mark stands';
export const notHeld = 'The class was not held';

type Entry = {
  status: 'synchronized' | 'failed' | 'conflicting';
  section: number | null;
  date: string | null;
  learners: number[];
  requested: string | null;
  retry_status?: string;
  body?: Record<string, unknown>;
};

/** Of the marks that weren't taken, those whose stored one says something else, or gives another reason. */
function contradicted({ db }: Call, date: string, kept: AskedMark[]): Set<number> {
  const differs = kept.filter(({ learner, schedule, status, remarks = null }) =>
    db.get(
      `SELECT 1 FROM attendance_marks
       WHERE learner_id = ? AND date = ? AND schedule_id = ?
         AND (status IS NOT ? OR remarks IS NOT coalesce(?, remarks))`,
      [learner, date, schedule, status, remarks],
    ),
  );
  return new Set(differs.map(({ learner }) => learner));
}

/** What marks ask for, as far as they agree. */
function askedIn(marks: { status?: unknown }[]): string | null {
  const [first, ...others] = new Set(marks.map(({ status }) => String(status ?? 'cleared')));
  return others.length > 0 ? 'several_marks' : (first ?? null);
}

type Replayed = Pick<Entry, 'section' | 'date'> & {
  marks: AskedMark[];
  /** The marks that a newer one has kept out. */
  kept: AskedMark[];
  /** The request as it would be for one learner alone. */
  bodyFor: (learner: number) => Record<string, unknown>;
  requested?: string;
};

/** One line for what was taken over, and one for each learner whose newer mark says something else. */
export function noteReplay(call: Call, route: OfflineRoute, replayed: Replayed): void {
  const { section, date, marks, kept, bodyFor } = replayed;
  const stored = marks.filter((mark) => !kept.includes(mark));
  if (stored.length > 0) settleFailures(call, { section, date });
  if (!call.replayKey) return;
  forgetFailure(call);
  const conflicts = contradicted(call, date ?? '', kept);
  const statusOf = (of: AskedMark[]) => replayed.requested ?? askedIn(of);
  const taken = marks.filter(({ learner }) => !conflicts.has(learner));
  if (taken.length > 0) {
    const learners = [...new Set(taken.map(({ learner }) => learner))];
    addEntry(call, route, { status: 'synchronized', section, date, learners, requested: statusOf(taken) });
  }
  for (const learner of conflicts) {
    const requested = statusOf(marks.filter((mark) => mark.learner === learner));
    const body = bodyFor(learner);
    addEntry(call, route, { status: 'conflicting', section, date, learners: [learner], requested, body });
  }
}

/** Notes a refused replay as well, once the refusal has undone what the request had written. */
export const noting =
  <Answer>(route: OfflineRoute, answer: (call: Call) => Answer) =>
  (call: Call): Answer => {
    try {
      return answer(call);
    } catch (error) {
      // No day lacks marks that were made for one to come. Tried again from here, they would later pass for its own.
      const isMissing = error instanceof RequestError && error.details.code !== 'future_day';
      if (call.replayKey && isMissing) {
        // Others read it, who need not know where a learner was.
        const isElsewhere = error.details.code === 'not_at_school';
        const reason = isElsewhere ? 'It came without a position at the school.' : error.message;
        void Promise.resolve()
          .then(() => noteFailure(call, route, reason))
          .catch(console.error);
      }
      throw error;
    }
  };

type RefusedMark = { student_id?: unknown; status?: unknown; recorded_at?: unknown };

/** A refused request may have any shape. */
const marksIn = ({ records }: Record<string, unknown>): RefusedMark[] => [records].flat().filter(isRecord);

function learnersIn(db: Database, body: Record<string, unknown>): number[] {
  const named = [marksIn(body).map(({ student_id }) => student_id), body.student_ids].flat();
  return named.map(Number).filter((learner) => db.get('SELECT 1 FROM learners WHERE id = ?', [learner || 0]));
}

function noteFailure(call: Call, route: OfflineRoute, retry_status: string): void {
  const { db } = call;
  const body = route === 'self' ? checkInOf(call) : call.body;
  const section = db.get<{ id: number }>('SELECT id FROM sections WHERE id = ?', [
    Number(body.section_id) || null,
  ]);
  const place = {
    section: section?.id ?? null,
    date: typeof body.date === 'string' ? body.date.slice(0, 10) : null,
  };
  db.transaction(() => {
    forgetFailure(call);
    addEntry(call, route, {
      ...place,
      status: 'failed',
      learners: learnersIn(db, body),
      requested: typeof body.pattern === 'string' ? body.pattern : askedIn(marksIn(body)),
      retry_status,
      body,
    });
    if (route === 'self') settleFailures(call, place);
  });
}

/** A refused check-in in the words of a roster: it names neither its class nor its day. */
function checkInOf({ db, viewer, body, recordedAt }: Call): Record<string, unknown> {
  const date = manilaDate(new Date(recordedAt));
  const student_id = viewer.account.student_id ?? 0;
  const classes = classesOfYear(db, viewer, student_id);
  return {
    section_id: classes.length > 0 ? classOn(classes, date).section.id : null,
    date,
    class_schedule_id: body.class_schedule_id,
    records: [{ student_id, status: 'present' }],
  };
}

/**
 * Refused marks are missing no longer once each of their learners has a newer one in that period, whoever made it. A
 * check-in gives way to any mark.
 */
function settleFailures({ db, viewer }: Call, { section, date }: Pick<Replayed, 'section' | 'date'>): void {
  const failed = db.all<{ id: number; route: OfflineRoute; body: string }>(
    `SELECT id, route, body FROM offline_changes WHERE school_year_id = ? AND section_id = ? AND status = 'failed'
       AND attendance_date = ? AND route <> 'day-pattern' AND body IS NOT NULL`,
    [viewer.school_year_id, section, date],
  );
  for (const { id, route, body } of failed) {
    const asked = JSON.parse(body);
    const period = periodNames.map((name) => Number(asked[name])).find(Boolean) ?? 0;
    const schedule = entryOn(db, period, date ?? '');
    const isReplaced = ({ student_id, recorded_at = asked.recorded_at }: RefusedMark) => {
      const mark = db.get<{ recorded_at: string }>(
        `SELECT recorded_at FROM attendance_marks
         WHERE learner_id = ? AND date = ? AND schedule_id = ? AND status IS NOT NULL`,
        [Number(student_id) || 0, date, schedule],
      );
      if (!mark) return false;
      return route === 'self' || Date.parse(mark.recorded_at) >= Date.parse(String(recorded_at));
    };
    const marks = marksIn(asked);
    if (marks.length === 0 || !marks.every(isReplaced)) continue;
    db.run("UPDATE offline_changes SET status = 'synchronized', retry_status = ? WHERE id = ?", [
      newerStands,
      id,
    ]);
  }
}

/** The same request has come again. */
function forgetFailure({ db, viewer, replayKey }: Call): void {
  db.run("DELETE FROM offline_changes WHERE request_uuid = ? AND user_id = ? AND status = 'failed'", [
    replayKey,
    viewer.account.id,
  ]);
}

function addEntry(call: Call, route: OfflineRoute, entry: Entry): void {
  const { db, viewer, now, origin, replayKey, recordedAt } = call;
  const [only = null, ...others] = entry.learners;
  db.run(
    `INSERT INTO offline_changes (request_uuid, route, user_id, school_year_id, section_id, learner_id, learners,
       attendance_date, requested_status, device_name, status, retry_status, body, last_sync)
     VALUES (:uuid, :route, :user, :year, :section, :learner, :learners,
       :on, :requested, :device, :status, :retry_status, :body, :now)`,
    {
      uuid: replayKey,
      route,
      user: viewer.account.id,
      year: viewer.school_year_id,
      section: entry.section,
      learner: others.length > 0 ? null : only,
      learners: entry.learners.length,
      on: entry.date,
      requested: entry.requested,
      device: origin.device_name,
      status: entry.status,
      retry_status: entry.retry_status ?? null,
      body: entry.body
        ? JSON.stringify({ recorded_at: recordedAt, ...entry.body, location: undefined })
        : null,
      now: now.toISOString(),
    },
  );
}
