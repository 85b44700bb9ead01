/*
 * Reads the research report for a scope and saves single measurements.
 */
import { apiClient } from '@/app/http/apiClient';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { Scope } from '../ReportPage';
import { type MeasurementForm, measurementBody } from './measurementForm';
import type { ResearchReport } from './records';

const path = '/tavrel/research-evaluations';

export async function getResearchEvaluations(params: Scope, signal: AbortSignal): Promise<ResearchReport> {
  return unwrapResponseData(await apiClient.get(path, { params, signal }));
}

/**
 * The number fields are converted first, with an emptied one becoming null. A form with id 7 is
 * then put to the path ending in /7, and one without an id is posted as new.
 */
export function saveResearchMeasurement(form: Draft<MeasurementForm>, options?: SaveOptions) {
  const body = measurementBody(form);
  return form.id ? apiClient.put(`${path}/${form.id}`, body, options) : apiClient.post(path, body, options);
}
