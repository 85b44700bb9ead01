import type { Choice } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import type { Condition, ReturnCondition, StoredChecklist } from '../../conditions';
import { firstTicks, ticksAfter } from '../../slips/conditionChecklist';
import type { BorrowingRequest, WorkflowBody } from '../api';
import type { WorkflowAction } from './actions';
import type { BulkAction } from './stages';

/** What a custodian notes when an item is handed out or taken back. */
export type Inspection = {
  condition: ReturnCondition;
  condition_checklist: StoredChecklist;
  remarks: string;
};

export const uninspected: Inspection = {
  condition: 'good',
  condition_checklist: firstTicks('good', 'item'),
  remarks: '',
};

export const withCondition = (inspection: Inspection, condition: ReturnCondition): Inspection => ({
  ...inspection,
  condition,
  condition_checklist: ticksAfter(inspection.condition_checklist, [inspection.condition, condition], 'item'),
});

/** Either the item changes hands and is looked at, or the record is discarded for a reason. */
export const inspectionOf = {
  release: 'release',
  discard: null,
  return: 'return',
  reject: null,
  discard_release: null,
  approve_return: 'return',
  discard_return: null,
} as const satisfies Record<WorkflowAction['kind'] | BulkAction, 'release' | 'return' | null>;

export const releaseConditions: readonly Choice<Condition>[] = [
  { value: 'new', label: 'New' },
  { value: 'good', label: 'Good' },
  { value: 'fair', label: 'Fair' },
  { value: 'poor', label: 'Poor' },
  { value: 'damaged', label: 'Damaged' },
];

/** What came back is no longer new. Of many at once, none is called lost. */
export const bulkReturnConditions: readonly Choice[] = releaseConditions.slice(1);
export const returnConditions = (reported?: ReturnCondition | null): readonly Choice[] =>
  withHeld([...bulkReturnConditions, { value: 'lost', label: 'Lost' }], reported, 'New');

export function firstInspection({ kind, record }: WorkflowAction): Inspection {
  const suggested = kind === 'release' ? record.suggested_release_condition : null;
  // A report that was sent back didn't convince: what was called lost may lie on the desk by now.
  const reported = record.return_request_status === 'rejected' ? null : record.return_request_condition;
  return withCondition(uninspected, suggested || reported || uninspected.condition);
}

/** What the borrower says of the thing brought back. */
export function borrowerReport(request: BorrowingRequest): string {
  const { return_request_condition: condition, return_request_remarks: remarks } = request;
  const label = returnConditions(condition).find(({ value }) => value === condition)?.label;
  return [label, remarks].filter(Boolean).join(' · ');
}

const written = ({ remarks, condition_checklist }: Inspection): WorkflowBody => ({
  remarks,
  condition_checklist,
});

export function singleBody(kind: WorkflowAction['kind'], inspection: Inspection): WorkflowBody {
  const { condition, remarks } = inspection;
  if (kind === 'reject') return { remarks };
  if (kind === 'return') return { ...written(inspection), return_condition: condition };
  return { ...written(inspection), release_condition: condition as Condition };
}

export function bulkBody(action: BulkAction, inspection: Inspection): WorkflowBody {
  const { condition } = inspection;
  return action === 'release'
    ? { ...written(inspection), release_condition: condition as Condition }
    : { ...written(inspection), return_condition: condition };
}
