/*
 * Reads the synchronization ledger for a scope and asks the server to try a single change again.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { Scope } from '../ReportPage';
import type { SynchronizationLedger } from './records';

const path = '/tavrel/synchronization';

export async function getSynchronizationLedger(
  params: Scope,
  signal: AbortSignal,
): Promise<SynchronizationLedger> {
  return unwrapResponseData(await apiClient.get(path, { params, signal }));
}

/**
 * Change 2 is posted to the path ending in /2/retry with an empty body. The browser's user agent
 * goes along as the device name.
 */
export const retrySynchronizationRecord = (id: number) =>
  apiClient.post(`${path}/${id}/retry`, {}, { headers: { 'X-Device-Name': navigator.userAgent } });
