/*
 * Holds the words for workflow actions: what a write is called, and what is said when it is sent,
 * queued or failed. Single actions get their texts from the kind, the request id and the body;
 * bulk actions get theirs from the action and the number selected. `bulkWrites` translates a bulk
 * action into the mode and action that are sent, and the bulk texts also read its mode.
 * `withReasons` adds the skipped requests below a finished text, so that ids with the same reason
 * share a line.
 */
import { groupedBy } from '@/app/groupedBy';
import type { BulkWorkflowBody, WorkflowBody, WorkflowKind } from '../api';
import type { SkippedRequest } from '../records';
import type { BulkAction } from './stages';

type Said = { title: string; text: string };

/** What an action is called and how its end is told. */
export type WorkflowTexts = {
  /** Of a write that waits on the device. */
  description: string;
  sent: Said;
  queued: Said;
  /**
   * There is a fallback instead of a text, since the words shown may depend on the error.
   */
  failed: { title: string; fallback: string };
};

export const workflowTitles: Record<WorkflowKind, string> = {
  release: 'Release inventory',
  discard: 'Discard release',
  return: 'Approve return',
  reject: 'Discard return record',
};

/**
 * Shared by release and discard, so the text names neither of them.
 */
const releaseQueued = (id: number): Said => ({
  title: 'Saved securely for synchronization',
  text: `Request #${id} was recorded offline. Stock and notifications will update automatically when this device reconnects.`,
});
const releaseFailed = { title: 'Release failed', fallback: 'Release could not be processed.' };
const returnQueued = 'Return saved securely offline';
const returnFailed = {
  title: 'Return update failed',
  fallback: 'The return workflow could not be updated.',
};

/**
 * Gives only the two outcomes that depend on the condition; the caller adds the description and
 * the failure text. A lost item must not be announced as restored stock, neither now nor after
 * synchronization.
 */
function returnTexts(id: number, isLost: boolean) {
  if (isLost) {
    return {
      sent: {
        title: 'Return processed',
        text: `Request #${id} was closed as lost. Its stock was not restored, and audit history was updated.`,
      },
      queued: {
        title: returnQueued,
        text: `Request #${id} will be closed as lost after synchronization. Its stock will not be restored.`,
      },
    };
  }
  return {
    sent: {
      title: 'Return processed',
      text: `Request #${id} was returned, stock was restored, and audit history was updated.`,
    },
    queued: {
      title: returnQueued,
      text: `Request #${id} will restore stock, update history, and notify the borrower automatically after synchronization.`,
    },
  };
}

/**
 * The body is read only for a return, where the condition changes the wording. The switch has no
 * default: under strict type checking, a new kind without a case is an error here instead of an
 * undefined text at run time.
 */
export function workflowTexts(kind: WorkflowKind, id: number, body: WorkflowBody): WorkflowTexts {
  switch (kind) {
    case 'release':
      return {
        description: `Release inventory · Request #${id}`,
        sent: {
          title: 'Inventory released',
          text: `Request #${id} is active, stock was updated, and the borrower was notified.`,
        },
        queued: releaseQueued(id),
        failed: releaseFailed,
      };
    case 'discard':
      return {
        description: `Discard release · Request #${id}`,
        sent: {
          title: 'Release discarded',
          text: `Request #${id} was retained in the audit trail and removed from the release queue.`,
        },
        queued: releaseQueued(id),
        failed: releaseFailed,
      };
    case 'return':
      // The spread brings in `sent` and `queued`. Only the exact condition "lost" selects the
      // other wording; a missing condition reads as an ordinary return.
      return {
        description: `Approve return · Request #${id}`,
        ...returnTexts(id, body.return_condition === 'lost'),
        failed: returnFailed,
      };
    case 'reject':
      // Here the return goes back to the borrower for correction, so neither text speaks of
      // restored stock.
      return {
        description: `Discard return · Request #${id}`,
        sent: {
          title: 'Return sent for correction',
          text: `Request #${id} was retained and the borrower was notified.`,
        },
        queued: {
          title: returnQueued,
          text: `Request #${id} will go back to the borrower for correction after synchronization.`,
        },
        failed: returnFailed,
      };
  }
}

/** The same of an action on many requests; some of them may be left as they were. */
export type BulkTexts = Pick<WorkflowTexts, 'description' | 'queued' | 'failed'> & {
  /**
   * A function, because both numbers are known only from the server's reply. The queued text has
   * no such numbers and can be fixed beforehand.
   */
  sent: (processed: number, unchanged: number) => Said;
};

/** How the server calls a bulk action, and where it belongs. */
export const bulkWrites: Record<
  BulkAction,
  { mode: 'releases' | 'returns'; action: BulkWorkflowBody['action'] }
> = {
  release: { mode: 'releases', action: 'release' },
  discard_release: { mode: 'releases', action: 'discard' },
  approve_return: { mode: 'returns', action: 'approve' },
  discard_return: { mode: 'returns', action: 'discard' },
};

/**
 * `count` is how many were selected. It can differ from the number processed, so the final text
 * takes its figures from the reply.
 */
export function bulkTexts(action: BulkAction, count: number): BulkTexts {
  // For 5 and 2 this gives "5 record(s) processed. 2 record(s) were skipped and left unchanged."
  const counts = (processed: number, skipped: number) =>
    `${processed} record(s) processed. ${skipped} record(s) were skipped and left unchanged.`;
  // Each mode has two actions, so once the mode is known a single comparison picks the verb. A
  // third action in a mode would be called "Discard" unless the comparison is extended.
  if (bulkWrites[action].mode === 'releases') {
    return {
      description: `${action === 'release' ? 'Release' : 'Discard'} ${count} borrowing request(s)`,
      // Both numbers are passed on in their order, processed before unchanged; swapping them would
      // still type-check.
      sent: (...numbers) => ({ title: 'Bulk release action completed', text: counts(...numbers) }),
      queued: {
        title: 'Bulk action saved offline',
        text: `${count} release record(s) will synchronize in one protected operation when connectivity returns.`,
      },
      failed: { title: 'Bulk release failed', fallback: 'The selected releases could not be processed.' },
    };
  }
  // Reached only for the returns mode: approving 4 is described as "Approve 4 return record(s)".
  return {
    description: `${action === 'approve_return' ? 'Approve' : 'Discard'} ${count} return record(s)`,
    sent: (...numbers) => ({ title: 'Bulk return action completed', text: counts(...numbers) }),
    queued: {
      title: 'Bulk returns saved offline',
      text: `${count} return record(s) will synchronize safely when connectivity returns.`,
    },
    failed: { title: 'Bulk return failed', fallback: 'The selected returns could not be processed.' },
  };
}

/** Below the text, why requests were left as they were: a line for each reason. */
export const withReasons = (text: string, skipped: readonly SkippedRequest[]): string =>
  [
    text,
    ...[...groupedBy(skipped, ({ reason }) => reason)].map(
      ([reason, requests]) => `${requests.map(({ id }) => `#${id}`).join(', ')}: ${reason}`,
    ),
  ].join('\n');

/** Of what is done from the list of one stage. */
export const stageTexts = (action: BulkAction, count: number): BulkTexts => ({
  description: `${bulkWrites[action].mode === 'releases' ? 'Release' : 'Return'} workflow · ${count} selected record(s)`,
  // Takes the same two numbers as the sender of `bulkTexts`, so either set of texts can be handed
  // to the workflow hook.
  sent: (processed, unchanged) => ({
    title: 'Workflow updated',
    text: `${processed} record(s) processed. ${unchanged} record(s) remained unchanged.`,
  }),
  queued: {
    title: 'Workflow saved offline',
    text: 'The selected records will synchronize safely when the device reconnects.',
  },
  failed: { title: 'Workflow update failed', fallback: 'The selected records could not be processed.' },
});
