import type { SchoolContext } from '@/app/access/types';
import { apiClient, cachedGet, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

/** Without a scope the selected one counts. */
export async function getContext(scope?: RequestScope): Promise<SchoolContext> {
  return unwrapResponseData<SchoolContext>(await cachedGet('/context', { scope }));
}

export async function getUnreadCount(signal: AbortSignal): Promise<number> {
  const reply = await apiClient.get('/notifications', {
    params: { page: 1, per_page: 1, status: 'all' },
    signal,
  });
  return Number(unwrapResponseData<{ unread_count?: number }>(reply).unread_count) || 0;
}
