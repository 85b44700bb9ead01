import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { StatusFilter } from './notices';
import type { FamilyProfileRequest, NotificationList } from './records';

export const pageSize = 25;

export async function listNotifications(
  status: StatusFilter,
  page: number,
  signal: AbortSignal,
): Promise<NotificationList> {
  const params = { page, per_page: pageSize, status };
  const list = unwrapResponseData<Partial<NotificationList>>(
    await apiClient.get('/notifications', { params, signal }),
  );
  // Some have been read since the address was made.
  const last = Math.max(1, Number(list.pagination?.last_page) || 1);
  if (page > last) return listNotifications(status, last, signal);
  return {
    newest_id: list.newest_id,
    items: Array.isArray(list.items) ? list.items : [],
    unread_count: Number(list.unread_count) || 0,
    health_approval_count: Number(list.health_approval_count) || 0,
    pagination: list.pagination ?? {},
  };
}

type Unread = { unread_count?: number };

/** Answers how many are left, if the server says it. */
export async function markNotificationRead(id: number): Promise<number | undefined> {
  return unwrapResponseData<Unread>(await apiClient.post(`/notifications/${id}/read`)).unread_count;
}

/** Those up to the newest that the list knew. */
export async function markAllNotificationsRead({ newest_id }: NotificationList): Promise<number | undefined> {
  const reply = await apiClient.post('/notifications/read-all', { newest_id });
  return unwrapResponseData<Unread>(reply).unread_count;
}

/** Answers what to tell the user. */
export async function approveAllHealthSubmissions(): Promise<string> {
  const reply = await apiClient.post('/health/records/approve-all', {});
  const { message, approved_count = 0 } = unwrapResponseData<{ message?: string; approved_count?: number }>(
    reply,
  );
  return (
    message || `Approved ${approved_count} pending submission(s). Profile completion has been recalculated.`
  );
}

const familyRequest = (id: number) => `/family-profile/requests/${id}`;

export async function getFamilyRequest(id: number, signal: AbortSignal): Promise<FamilyProfileRequest> {
  return unwrapResponseData(await apiClient.get(familyRequest(id), { signal }));
}

export type FamilyDecision = 'approved' | 'rejected';

/** A correction of what was approved takes that back, and says so: whoever still sees it waiting undoes nothing unseen. */
export const reviewFamilyRequest = (
  id: number,
  { status, version }: FamilyProfileRequest,
  decision: FamilyDecision,
  note: string,
) =>
  apiClient.post(`${familyRequest(id)}/review`, {
    decision,
    note: note || null,
    version,
    ...(status === 'approved' && { takes_back: true }),
  });
