import { nowIso } from '@/app/dates/clock';
import type { RequestScope } from '@/app/http/apiClient';
import type { RefusalCode } from '@/app/http/reply';
import { shownScope } from '@/app/http/schoolScope';
import { getWorkMode } from '@/app/http/workMode';
import { newUuid } from '@/app/uuid';
import type { Target } from './edits';
import type { Words } from './words';

/** A write that waits on this device for the server. It keeps its content once it has been tried. */
export type OfflineOperation = {
  /** Also the `Idempotency-Key` of every attempt to send it. */
  id: string;
  actor_id: number;
  method: 'post' | 'put' | 'delete';
  endpoint: string;
  payload: unknown;
  /** What its form showed. */
  headers?: Record<string, string>;
  description: string;
  /** Writes of earlier releases lack them. */
  words?: Words | undefined;
  status: 'pending' | 'failed';
  attempts: number;
  last_error: string;
  /** Of the last refusal; null without one. Replies of the last release lack it. */
  last_code?: RefusalCode | null | undefined;
  created_at: string;
  /** The school, school year and work mode in which it was made; writes of earlier builds lack it. */
  scope?: RequestScope;
  /** Operations that share a place leave one after another. */
  place?: string;
  /** How to find the edits in it. */
  target?: Target;
  /** An edit that the next request of its place takes along; a half-done one waits for the rest. */
  open?: 'whole' | 'half';
  /** An edit at which the server may have failed: no newer one of its place waits for it. */
  apart?: boolean;
  /** For work that takes the server longer than usual. */
  timeout?: number;
  /** True once the server has seen this attendance write with the reconciliation header and refused it. */
  schedule_reconciliation_attempted?: boolean;
  /** By how many milliseconds the clock was ahead when it was made; 0 where nobody knows. */
  clock_ahead?: number;
};

/** What nobody has tried to send, or is to be tried as if it were new. */
export const untried = { status: 'pending', attempts: 0, last_error: '' } as const;

export type WriteRequest = {
  actorId: number;
  method?: OfflineOperation['method'];
  endpoint: string;
  payload?: unknown;
  headers?: OfflineOperation['headers'];
  description: string;
  /** For what the description doesn't tell. */
  words?: Words | undefined;
};

/** A write as the user makes it now. It belongs to the school, year and work mode at hand. */
export function buildWrite({ actorId, ...request }: WriteRequest): OfflineOperation {
  return {
    id: newUuid(),
    actor_id: Number(actorId),
    method: 'post',
    payload: {},
    ...request,
    ...untried,
    created_at: nowIso(),
    scope: { ...shownScope(), work_mode: getWorkMode() },
  };
}

/** With another position the server may take it. */
export const isRefusedForPosition = ({ status, last_code }: OfflineOperation): boolean =>
  status === 'failed' && last_code === 'not_at_school';

export const placeOfWrite = (operation: OfflineOperation) => operation.place ?? operation.id;
