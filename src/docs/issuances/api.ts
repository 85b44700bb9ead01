import { buildConfig } from '@/app/config/config';
import { apiClient } from '@/app/http/apiClient';
import type { IssuanceFilters } from './issuances';
import type { IssuanceList } from './records';

export async function listIssuances(
  { search, type, sort, cache, dateFrom, dateTo }: IssuanceFilters,
  part: { page: number; per_page: number },
  signal: AbortSignal,
): Promise<IssuanceList> {
  const params = {
    ...{ search, type, sort, cache, ...part },
    ...(dateFrom && { date_from: dateFrom }),
    ...(dateTo && { date_to: dateTo }),
  };
  return (await apiClient.get<IssuanceList>('/issuances', { params, signal })).data;
}

/** Asks the server to look for new ones at their sources. */
export const syncIssuances = () => apiClient.post('/issuances/sync');

/** For the document viewer, which fetches it with the reader's session. */
export const issuancePdf = (id: number) => `${buildConfig.apiBaseUrl}/issuances/${id}/pdf`;
