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
  notes: string | null = null,
): void {
  db.run('INSERT INTO anecdotal_steps (record_id, type, user_id, notes, created_at) VALUES (?, ?, ?, ?, ?)', [
    record,
    type,
    viewer.account.id,
    notes,
    now.toISOString(),
  ]);
}
