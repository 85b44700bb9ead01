import type { SchoolContext } from '@/app/access/types';
import type { RequestScope } from '@/app/http/apiClient';
import { getWorkMode } from '@/app/http/workMode';
import { isRetryableError } from '@/app/offline/retryable';
import { readSnapshot, saveSnapshot } from '@/app/offline/snapshots';
import { getContext } from './api';

export const contextFallback = 'Your Nimbra school context could not be loaded.';

/** `kept` marks the copy of this device, shown while the server can't be reached. */
export type OpenedContext = { context: SchoolContext; kept: boolean };

/** Asks the server who the user is at this school and year, and remembers the answer for a start without it. */
export async function openContext(userId: number, scope: RequestScope): Promise<OpenedContext> {
  const identity = [scope.school_id, scope.school_year_id, getWorkMode() || 'default'].join(':');
  try {
    const context = await getContext(scope);
    void saveSnapshot('context', userId, identity, context);
    return { context, kept: false };
  } catch (failure) {
    if (!isRetryableError(failure)) throw failure;
    const copy = await readSnapshot<SchoolContext>('context', userId, identity);
    if (!copy) throw failure;
    return { context: copy.data, kept: true };
  }
}
