import { type AuditEvent, recordEvent } from './audit.ts';
import type { Database } from './database.ts';
import { groupedBy } from './lists.ts';
import type { PublicCall } from './request.ts';

/** A score or mark that took the place of another one. */
type Correction = {
  action: 'correct_score' | 'correct_attendance';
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
  if (!lines.size || !corrections.areAll) recordEvent(db, event, origin, call);
}

function lineOf(db: Database, same: Correction[]): Partial<AuditEvent> {
  const [first] = same;
  if (!first) return {};
  const { action, learner, was, is, within } = first;
  const name = db.get<{ list_name: string }>('SELECT list_name FROM learners WHERE id = ?', [learner]);
  const parts = [...new Set(same.map(({ of }) => of))].filter(Boolean).join(', ');
  return {
    action,
    subject: 'students',
    subject_id: String(learner),
    details: [`${name?.list_name}: ${was} → ${is}`, parts, within].filter(Boolean).join(' · '),
  };
}
