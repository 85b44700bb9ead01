import { settleNotices } from '../../app/staffNotices.ts';
import type { PublicCall } from '../../core/request.ts';
import { asksToMove } from './schema.ts';

/** Where a request is decided on, which its notices lead to. */
export const pathOf = (request: number) => `/settings/accounts?request=${request}`;

/** Where one notice for all that wait at a school leads to. */
export const pathOfAll = (school: number) => `/settings/accounts?requests=${school}`;

/** Nobody needs to look for what doesn't wait any more. */
export function settleRequest(call: PublicCall, { id, school_id }: { id: number; school_id: number }): void {
  settleNotices(call, pathOf(id));
  const others = `SELECT 1 FROM registration_requests r WHERE school_id = ? AND status = 'pending' AND NOT ${asksToMove}`;
  if (!call.db.get(others, [school_id])) settleNotices(call, pathOfAll(school_id));
}
