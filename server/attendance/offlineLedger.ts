import { RequestError } from '../core/errors.ts';
import type { Call } from '../core/request.ts';

export type OfflineRoute = 'daily' | 'day-pattern' | 'self';

/** What a request asks for one learner in one period. */
export type AskedMark = { learner: number; schedule: number; status: string | null };

type Entry = {
  status: 'synchronized' | 'failed' | 'conflicting';
  section: number | null;
  date: string | null;
  learners: number[];
  requested: string | null;
  retry_status?: string;
  body?: Record<string, unknown>;
};

/** Of the marks that weren't taken, those whose stored one says something else. */
function contradicted({ db }: Call, date: string, kept: AskedMark[]): Set<number> {
  const differs = kept.filter(({ learner, schedule, status }) =>
    db.get(
      `SELECT 1 FROM attendance_marks
       WHERE learner_id = ? AND date = ? AND schedule_id = ? AND status IS NOT ?`,
      [learner, date, schedule, status],
    ),
  );
  return new Set(differs.map(({ learner }) => learner));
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
  if (!call.replayKey) return;
  const { section, date, marks, kept, bodyFor } = replayed;
  forgetFailure(call);
  const conflicts = contradicted(call, date ?? '', kept);
  const statusOf = (of: AskedMark[]) => {
    const statuses = new Set(of.map(({ status }) => status ?? 'cleared'));
    return replayed.requested ?? (statuses.size === 1 ? ([...statuses][0] ?? null) : 'several_marks');
  };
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
      if (call.replayKey && error instanceof RequestError) {
        const { message } = error;
        void Promise.resolve()
          .then(() => noteFailure(call, route, message))
          .catch(console.error);
      }
      throw error;
    }
  };

function noteFailure(call: Call, route: OfflineRoute, retry_status: string): void {
  const { db, viewer, body } = call;
  const section = db.get<{ id: number }>('SELECT id FROM sections WHERE id = ?', [
    Number(body.section_id) || null,
  ]);
  const learners = [body.records, body.student_ids]
    .flat()
    .map((entry) => Number((entry as { student_id?: unknown } | undefined)?.student_id ?? entry))
    .filter((learner) => db.get('SELECT 1 FROM learners WHERE id = ?', [learner || 0]));
  const own = viewer.account.student_id;
  db.transaction(() => {
    forgetFailure(call);
    addEntry(call, route, {
      status: 'failed',
      section: section?.id ?? null,
      date: typeof body.date === 'string' ? body.date.slice(0, 10) : null,
      learners: route === 'self' && own ? [own] : learners,
      requested: route === 'self' ? 'present' : typeof body.pattern === 'string' ? body.pattern : null,
      retry_status,
      // A check-in proves where the learner was: nobody else sends it.
      ...(route !== 'self' && { body }),
    });
  });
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
