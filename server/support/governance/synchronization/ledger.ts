/*
 * Builds the ledger of offline changes that a viewer may see: counts by status, the latest time
 * and the records with the rule that settled each. The condition and its named values are exported
 * as a pair, so that another query on the same table can apply the same reach. Both queries here
 * take that pair, so counts and records cover the same changes, though only the records are cut
 * off at a limit.
 */
import type {
  SynchronizationLedger,
  SynchronizationRecord,
  SyncStatus,
} from '../../../../src/support/governance/synchronization/records.ts';
import { newerStands, notHeld } from '../../../attendance/offlineLedger.ts';
import type { Call } from '../../../core/request.ts';
import { ownSections } from '../../../directory/ownSections.ts';
import { idList } from '../../../directory/reach.ts';

const rules = [
  'The mark with the later time stands, whichever device sends first.',
  'A change that was sent twice counts once.',
  'Whoever sends a change again must be allowed to take that attendance.',
  'A newer mark is never overwritten. Correct it on the attendance page if it is wrong.',
];

const resolutions: Record<string, string> = {
  synchronized: 'stored_once',
  conflicting: 'newest_mark_stands',
  failed: 'nothing_was_stored',
};

/**
 * Looked up by retry_status before the status is, since a settled entry is 'synchronized' too: one
 * that ended as notHeld shows 'nothing_was_stored', not 'stored_once'.
 */
const settlements: Record<string, string | undefined> = {
  [newerStands]: resolutions.conflicting,
  [notHeld]: resolutions.failed,
};

/** What is settled is shown as far back as anyone looks. */
const mostShown = 300;

/** Of which changes the viewer may know: those of the own classes and the own ones. */
export const inReach = `c.school_year_id = :year
  AND (c.user_id = :user OR c.section_id IN (SELECT value FROM json_each(:sections)))`;

/**
 * Binds the three names that inReach uses; a query that includes the condition needs all of them,
 * and the alias c for offline_changes.
 */
export const reachValues = (call: Call) => ({
  year: call.viewer.school_year_id,
  user: call.viewer.account.id,
  sections: idList(ownSections(call).map(({ id }) => id)),
});

type Row = Omit<SynchronizationRecord, 'student' | 'resolution_rule'> & {
  student: string | null;
  learners: number;
};

export function synchronizationLedger(call: Call): SynchronizationLedger {
  const { db } = call;
  const values = reachValues(call);
  // Counted apart from the records, so the totals stay right beyond the 300 that are listed.
  const counts = db.all<{ status: SyncStatus; changes: number; last_sync: string }>(
    `SELECT c.status, COUNT(*) AS changes, MAX(c.last_sync) AS last_sync FROM offline_changes c
     WHERE ${inReach} GROUP BY c.status`,
    values,
  );
  // The comparison in ORDER BY gives 0 for open entries and 1 for synchronized ones, so open ones
  // come first and the limit cuts settled ones before them.
  const rows = db.all<Row>(
    `SELECT c.id, c.request_uuid AS uuid, c.status, l.list_name AS student, c.learners, s.section_name AS section,
       c.attendance_date, c.requested_status, c.device_name AS device, u.spoken_name AS user, c.last_sync,
       c.retry_count, c.retry_status
     FROM offline_changes c LEFT JOIN learners l ON l.id = c.learner_id
     LEFT JOIN sections s ON s.id = c.section_id LEFT JOIN users u ON u.id = c.user_id
     WHERE ${inReach} ORDER BY c.status = 'synchronized', c.last_sync DESC, c.id DESC LIMIT ${mostShown}`,
    values,
  );
  // GROUP BY returns no row for a status without changes, hence the 0.
  const count = (status: SyncStatus) => counts.find((one) => one.status === status)?.changes ?? 0;
  return {
    summary: {
      pending: count('pending'),
      synchronized: count('synchronized'),
      failed: count('failed'),
      conflicting: count('conflicting'),
      last_sync:
        counts
          .map(({ last_sync }) => last_sync)
          .sort()
          .at(-1) ?? null,
    },
    rules,
    records: rows.map(({ learners, student, ...row }) => ({
      ...row,
      student: student ?? `${learners} learners`,
      resolution_rule: settlements[row.retry_status ?? ''] ?? resolutions[row.status] ?? null,
    })),
  };
}
