/*
 * Ties each workflow stage to the list it reads, the side it belongs to and the bulk actions it
 * offers. The names of stages and actions are derived from the tables, so a new entry widens the
 * types by itself. `unreportedReturns` counts approvals whose borrower has not reported a return;
 * ids absent from the given rows are not counted.
 */
import type { BorrowingRequest, DeskFilters, deskLists } from '../api';

export const bulkActionLabels = {
  release: 'Release selected',
  discard_release: 'Discard selected releases',
  approve_return: 'Approve selected returns',
  discard_return: 'Discard selected return records',
};
export type BulkAction = keyof typeof bulkActionLabels;

type Stage = {
  list: keyof typeof deskLists;
  mode: 'releases' | 'returns';
  /**
   * Tells apart the stages that share a list: active, pending and overdue all read `returns`.
   */
  status?: DeskFilters['status'];
  /**
   * Empty where the stage is a history, as nothing is left to do there.
   */
  bulkActions: readonly BulkAction[];
};

/** Where a request may stand between its approval and its return. */
export const workflowStages = {
  approved: { list: 'releases', mode: 'releases', bulkActions: ['release', 'discard_release'] },
  released: { list: 'releaseHistory', mode: 'releases', bulkActions: [] },
  active: { list: 'returns', mode: 'returns', status: 'active', bulkActions: ['approve_return'] },
  pending: {
    list: 'returns',
    mode: 'returns',
    status: 'pending',
    bulkActions: ['approve_return', 'discard_return'],
  },
  overdue: { list: 'returns', mode: 'returns', status: 'overdue', bulkActions: ['approve_return'] },
  returned: { list: 'returnHistory', mode: 'returns', bulkActions: [] },
} as const satisfies Record<string, Stage>;
export type WorkflowStage = keyof typeof workflowStages;

/** How many are to be taken back though their borrowers don't say that they have brought them. */
export const unreportedReturns = (
  action: BulkAction,
  ids: readonly number[],
  listed: readonly BorrowingRequest[],
): number =>
  action === 'approve_return'
    ? listed.filter((request) => ids.includes(request.id) && request.return_request_status !== 'pending')
        .length
    : 0;
