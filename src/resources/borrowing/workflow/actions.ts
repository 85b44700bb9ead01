import type { BorrowingMode, BorrowingRequest, WorkflowKind } from '../api';

/** What a custodian is about to do with a request. */
export type WorkflowAction = { kind: WorkflowKind; record: BorrowingRequest };

type Step = { kind: WorkflowKind; label: string; variant: 'primary' | 'danger' };

/** What can be done with a request at the desk that it was opened from. */
export function workflowSteps(mode: BorrowingMode, request: BorrowingRequest): Step[] {
  const { approval_status, release_status, return_status, return_request_status } = request;
  if (mode === 'releases' && approval_status === 'approved' && release_status === 'pending') {
    return [
      { kind: 'discard', label: 'Discard', variant: 'danger' },
      { kind: 'release', label: 'Release', variant: 'primary' },
    ];
  }
  const steps: Step[] = [];
  if (mode !== 'returns') return steps;
  if (return_request_status === 'pending') {
    steps.push({ kind: 'reject', label: 'Discard return', variant: 'danger' });
  }
  if (return_status === 'active' || return_status === 'overdue') {
    steps.push({ kind: 'return', label: 'Approve return', variant: 'primary' });
  }
  return steps;
}
