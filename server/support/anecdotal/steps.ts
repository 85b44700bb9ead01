/*
 * Records what happens to an anecdotal record: the workflow adds a row for a step it takes, and
 * the keys of the labels are the types such a row may have.
 */
import type { Call } from '../../core/request.ts';

/** What a record went through, in the words of its timeline. */
export const stepLabels = {
  reported: 'Reported and sent to the class adviser',
  changed: 'Corrected',
  acknowledged: 'Acknowledged',
  endorsed: 'Endorsed to guidance',
  monitoring: 'Under monitoring',
  resolved: 'Resolved',
  closed: 'Closed',
  archived: 'Archived',
};

export type Step = keyof typeof stepLabels;

export function addStep(
  { db, viewer, now }: Call,
  record: number,
  type: Step,
  { notes = null, former = null }: { notes?: string | null; former?: string | null } = {},
): void {
  // Author and time come from the call, so a caller can't pass others.
  db.run(
    `INSERT INTO anecdotal_steps (record_id, type, user_id, notes, former, created_at)
     VALUES (:record, :type, :user, :notes, :former, :at)`,
    { record, type, user: viewer.account.id, notes, former, at: now.toISOString() },
  );
}
