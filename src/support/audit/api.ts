/*
 * Reads the audit log and the authorization decisions through the shared client and hands back the
 * unwrapped body of each reply. Both calls pass the caller's abort signal on with the request.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { AuditList, AuthorizationDecision } from './records';

export type AuditLogQuery = {
  q?: string;
  action?: string;
  from?: string;
  to?: string;
  page?: number;
  per_page: number;
  /** 1 for one row per account, 0 for one per event. */
  grouped?: 0 | 1;
  include_actions: 0 | 1;
  /** 0 for what the system did. */
  user_id?: number;
};

export async function getAuditLogs(query: AuditLogQuery, signal?: AbortSignal): Promise<AuditList> {
  // Drops empty strings alone, so a blank filter is not sent, while a 0, as in grouped or user_id,
  // stays in the query.
  const params = Object.fromEntries(Object.entries(query).filter(([, value]) => value !== ''));
  return unwrapResponseData(await apiClient.get('/tavrel/audit-logs', { params, signal }));
}

export async function getAuthorizationDecisions(signal: AbortSignal): Promise<AuthorizationDecision[]> {
  const call = { params: { per_page: 15 }, signal };
  const reply = await apiClient.get('/tavrel/authorization-decisions', call);
  return unwrapResponseData<{ items: AuthorizationDecision[] }>(reply).items;
}
