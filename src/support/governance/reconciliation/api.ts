/*
 * Reads the reconciliation report and posts the decision on one case, both under the same path.
 * The scope goes along each time: as query parameters when reading, inside the body when deciding.
 */
import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { Scope } from '../ReportPage';
import type { ReconciliationAction, ReconciliationReport } from './records';

const path = '/tavrel/reconciliation';

export async function getReconciliation(params: Scope, signal: AbortSignal): Promise<ReconciliationReport> {
  return unwrapResponseData(await apiClient.get(path, { params, signal }));
}

/** The choices stand as text in the form. */
export type DecisionForm = {
  action: ReconciliationAction;
  authoritative_record_id: string;
  secondary_record_id: string;
  reason: string;
};

/**
 * Turns the form's text ids into numbers: 'merge' with '12' and '15' sends 12 and 15, while
 * 'select_authoritative' sends null for the second. Both must be chosen beforehand where they
 * count, as Number('') is 0.
 */
export const submitReconciliationDecision = (
  caseId: string,
  { action, authoritative_record_id, secondary_record_id, reason }: DecisionForm,
  scope: Scope,
  options?: SaveOptions,
) =>
  apiClient.post(
    `${path}/${encodeURIComponent(caseId)}`,
    {
      action,
      authoritative_record_id: Number(authoritative_record_id),
      secondary_record_id: action === 'select_authoritative' ? null : Number(secondary_record_id),
      reason,
      ...scope,
    },
    options,
  );
