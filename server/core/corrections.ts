import { type AuditEvent, recordEvent } from './audit.ts';
import type { Database } from './database.ts';
import { groupedBy } from './lists.ts';
import type { PublicCall } from './request.ts';

/** A score, mark or class that took the place of another one. */
type Correction = {
  /** What the log calls it, where that isn't the name of the write. */
  action?: 'correct_score' | 'correct_attendance';
  learner: number;
  /** As people read them: "22" and "1", "absent" and "present". */
  was: string;
  is: string;
  /** The assessment or the period, and where to find it. */
  of: string;
  within: string;
  recordedAt: string;
};

export type Corrections = {
  made: Correction[];
  /** The write did nothing else, so that it needs no line beside theirs. */
  areAll: boolean;
};

/** The line of a write in the audit log, and one for each learner of whom it has replaced something. */
export function recordWrite(call: PublicCall): void {
  const { db, corrections, event, origin, now } = call;
  const lines = groupedBy(corrections.made, ({ learner, was, is, within }) =>
    JSON.stringify([learner, was, is, within]),
  );
  for (const same of lines.values()) {
    const [{ recordedAt } = call] = same;
    recordEvent(db, { ...event, ...lineOf(db, same) }, origin, { recordedAt, now });
  }
  if (!lines.size || !corrections.areAll) recordEvent(db, aboutWhom(db, event), origin, call);
}

/** Whoever reads of the whole school must learn which learner a write was about. */
function aboutWhom(db: Database, event: AuditEvent): AuditEvent {
  if (event.subject !== 'students') return event;
  const names = db.get<{ list_name: string; spoken_name: string }>(
    'SELECT list_name, spoken_name FROM learners WHERE id = ?',
    [event.subject_id],
  );
  const { details } = event;
  if (!names || Object.values(names).some((name) => details?.includes(name))) return event;
  return { ...event, details: [names.list_name, details].filter(Boolean).join(': ') };
}

function lineOf(db: Database, same: Correction[]): Partial<AuditEvent> {
  const [first] = same;
  if (!first) return {};
  const { action, learner, was, is, within } = first;
  const name = db.get<{ list_name: string }>('SELECT list_name FROM learners WHERE id = ?', [learner]);
  const parts = [...new Set(same.map(({ of }) => of))].filter(Boolean).join(', ');
  return {
    ...(action && { action }),
    subject: 'students',
    subject_id: String(learner),
    details: [`${name?.list_name}: ${was} → ${is}`, parts, within].filter(Boolean).join(' · '),
  };
}
