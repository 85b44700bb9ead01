import type { SchoolContext } from '@/app/access/types';
import type { RequestScope } from '@/app/http/apiClient';
import { getWorkMode } from '@/app/http/workMode';
import { loadOrCopy } from '@/app/offline/loadOrCopy';
import { getContext } from './api';

export const contextFallback = 'Your Nimbra school context could not be loaded.';

/** `kept` marks the copy of this device, shown while the server can't be reached. */
export type OpenedContext = { context: SchoolContext; kept: boolean };

/**
 * Whoever is in the current year moves on with the school when the next one begins. A copy may call a year current that
 * has ended since.
 */
export const lastingChoice = (scope: RequestScope, { context, kept }: OpenedContext): RequestScope =>
  context.school_year?.is_current && !kept ? { ...scope, school_year_id: null } : scope;

/** Asks the server who the user is at this school and year, and remembers the answer for a start without it. */
export async function openContext(userId: number, scope: RequestScope): Promise<OpenedContext> {
  const identity = [scope.school_id, scope.school_year_id, getWorkMode() || 'default'].join(':');
  const { data, cachedAt } = await loadOrCopy('context', userId, identity, () => getContext(scope));
  return { context: data, kept: Boolean(cachedAt) };
}
