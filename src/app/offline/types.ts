import type { RequestScope } from '@/app/http/apiClient';
import type { AuthUser } from '@/app/session/types';

/** A write that waits on this device for the server. */
export type QueuedWrite = {
  /** Also the `Idempotency-Key` of every attempt to send it. */
  id: string;
  actor_id: number;
  endpoint: string;
  payload: unknown;
  description: string;
  status: 'pending' | 'failed';
  attempts: number;
  last_error: string;
  created_at: string;
  /** The school, school year and work mode in which it was made; writes of earlier builds lack it. */
  scope?: RequestScope;
};

export type OfflineOperation = QueuedWrite & {
  method: 'post' | 'put' | 'delete';
  /** True once the server has seen this attendance write with the reconciliation header and refused it. */
  schedule_reconciliation_attempted?: boolean;
};

/** A server reply that a screen may show when the server can't be reached. */
export type OfflineSnapshot<T = unknown> = {
  actor_id: number;
  namespace: string;
  identity: string;
  cached_at: string;
  data: T;
};

export type OfflineIdentity = { user: AuthUser; cached_at: string; token_digest?: string };

export type OfflineWorkspace = {
  operations: OfflineOperation[];
  /** By snapshot key. The data stands in a record of its own; documents of earlier builds hold it here. */
  snapshots: Record<string, Omit<OfflineSnapshot, 'data'> & { data?: unknown }>;
  /** The last user who signed in on this device. */
  identity?: OfflineIdentity;
};
