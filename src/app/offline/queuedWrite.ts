import { nowIso } from '@/app/dates/clock';
import type { RequestScope } from '@/app/http/apiClient';
import { currentScope } from '@/app/http/schoolScope';
import { getWorkMode } from '@/app/http/workMode';
import { untried, type WaitingRequest } from '@/app/saving/edits';
import { newUuid } from '@/app/uuid';

export type WriteRequest = {
  actorId: number;
  method?: WaitingRequest['method'];
  endpoint: string;
  payload?: unknown;
  description: string;
};

/** The school, year and work mode that are selected now: a write keeps those in which it was made. */
export function presentScope(): RequestScope {
  const { school_id, school_year_id } = currentScope();
  return { school_id, school_year_id, work_mode: getWorkMode() };
}

/** A write as the user makes it now. */
export function buildQueuedWrite({ actorId, ...request }: WriteRequest): WaitingRequest {
  return {
    id: newUuid(),
    actor_id: Number(actorId),
    method: 'post',
    payload: {},
    ...request,
    ...untried,
    created_at: nowIso(),
    scope: presentScope(),
  };
}
