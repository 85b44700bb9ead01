import { nowIso } from '@/app/dates/clock';
import { currentScope } from '@/app/http/schoolScope';
import { getWorkMode } from '@/app/http/workMode';
import type { QueuedWrite } from './types';
import { newUuid } from './uuid';

export type WriteRequest = {
  actorId: number;
  endpoint: string;
  payload?: unknown;
  description: string;
};

/** A write as the user makes it now, in the school, year and work mode that are selected now. */
export function buildQueuedWrite({
  actorId,
  endpoint,
  payload = {},
  description,
}: WriteRequest): QueuedWrite {
  const { school_id, school_year_id } = currentScope();
  return {
    id: newUuid(),
    actor_id: Number(actorId),
    endpoint,
    payload,
    description,
    status: 'pending',
    attempts: 0,
    last_error: '',
    created_at: nowIso(),
    scope: { school_id, school_year_id, work_mode: getWorkMode() },
  };
}
