/*
 * Fetches the readiness report for the given scope; its type is partial, so callers must expect
 * gaps.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { Scope } from '../ReportPage';
import type { ReadinessReport } from './records';

export async function getAiReadiness(params: Scope, signal: AbortSignal): Promise<Partial<ReadinessReport>> {
  return unwrapResponseData(await apiClient.get('/tavrel/ai-readiness', { params, signal }));
}
