/*
 * Requests the statistics for one scope and passes on the caller's signal, so that a running
 * request can be cancelled.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { PopulationScope, PopulationStatistics } from './records';

export async function getPopulationStatistics(
  scope: PopulationScope,
  signal: AbortSignal,
): Promise<PopulationStatistics> {
  return unwrapResponseData(await apiClient.get('/tavrel/statistics', { params: { scope }, signal }));
}
