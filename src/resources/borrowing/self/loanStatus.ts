/*
 * Turns the separate status fields of a request into what its borrower sees: whether a return can
 * be recorded, one label with a tone, and the reason for a refusal. The functions only read the
 * record. The labels that say "click to return" must stay in step with canRequestReturn.
 */
import type { BorrowingRequest } from '../records';

type Standing = Pick<
  BorrowingRequest,
  'approval_status' | 'release_status' | 'return_status' | 'return_request_status'
>;

/**
 * A request that was never released has neither status and so counts as not out.
 */
export const isOut = ({ return_status }: Standing): boolean =>
  return_status === 'active' || return_status === 'overdue';

/** A return that was sent back for correction is asked for again. */
export const canRequestReturn = (request: Standing): boolean =>
  isOut(request) && request.return_request_status !== 'pending';

type Label = { text: string; tone: 'success' | 'warning' | 'danger' | 'info' };

/** How a request stands, as its borrower reads it. */
export function selfBorrowStatusLabel(request: Standing): Label {
  const { approval_status, release_status, return_status, return_request_status } = request;
  // The order decides: an item already returned reads "Returned" even if its return request still
  // says pending.
  if (return_status === 'returned') return { text: 'Returned', tone: 'success' };
  if (return_status === 'lost') return { text: 'Recorded as lost', tone: 'danger' };
  if (return_request_status === 'pending') return { text: 'Return awaiting approval', tone: 'warning' };
  if (return_request_status === 'rejected') return { text: 'Return needs correction', tone: 'danger' };
  if (return_status === 'overdue') return { text: 'Overdue · click to return', tone: 'danger' };
  if (return_status === 'active') return { text: 'Borrowed · click to return', tone: 'info' };
  if (approval_status === 'rejected') return { text: 'Not approved', tone: 'danger' };
  // Must come before the approved check, or a discarded request that had been approved would read
  // as awaiting release.
  if (release_status === 'discarded') return { text: 'Not released', tone: 'danger' };
  if (approval_status === 'approved') return { text: 'Approved · awaiting release', tone: 'warning' };
  return { text: 'Awaiting approval', tone: 'warning' };
}

/** What the custodian wrote on sending a return back, or on discarding a request. */
export function refusalOf(request: BorrowingRequest): string {
  const { release_status, release_remarks, return_request_status, return_remarks } = request;
  // Once the item is back, an old rejection no longer counts.
  if (isOut(request) && return_request_status === 'rejected') return return_remarks ?? '';
  return release_status === 'discarded' ? (release_remarks ?? '') : '';
}
