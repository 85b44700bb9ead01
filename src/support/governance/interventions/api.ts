/*
 * Reads the intervention report for a scope, and saves one intervention either as a new entry or
 * over a recorded one.
 */
import { apiClient } from '@/app/http/apiClient';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { Scope } from '../ReportPage';
import type { InterventionForm } from './interventionForm';
import type { InterventionReport } from './records';

const path = '/tavrel/interventions';

export async function getInterventions(params: Scope, signal: AbortSignal): Promise<InterventionReport> {
  return unwrapResponseData(await apiClient.get(path, { params, signal }));
}

/** Without an id, the intervention is new. */
export function saveIntervention({ id, ...form }: Draft<InterventionForm>, options?: SaveOptions) {
  // The form holds the assignee as text, so '7' goes out as the number 7. The blank choice must be
  // caught first, because Number('') is 0 and not null.
  const body = { ...form, assigned_to: form.assigned_to ? Number(form.assigned_to) : null };
  // The id was split off from the form above, so a post carries none, while a put has it in both
  // the path and the body.
  return id ? apiClient.put(`${path}/${id}`, { id, ...body }, options) : apiClient.post(path, body, options);
}
