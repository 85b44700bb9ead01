/*
 * Serves the list of borrowing requests, reads a single one, and lets deskKeepers approve or
 * reject them, one at a time or in bulk. Both ways of deciding go through the same conditional
 * UPDATE, which takes a request out of 'pending' once, so a second decision on it changes nothing.
 * The desk's news is settled and the borrower told only after a decision took hold. The SQL for
 * reach comes from requestRows.ts and needs the values of requestReach bound beside it.
 */
import type { BulkActionResult } from '../../src/resources/borrowing/api.ts';
import type { Routes } from '../core/api.ts';
import { deskKeepers, staff } from '../core/callers.ts';
import { RequestError } from '../core/errors.ts';
import { date, id, ids, oneOf, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { conditionsOf } from './lists.ts';
import { settleDesk, tellBorrower } from './requestNews.ts';
import { isInReach, readRequest, requestMatches, requestPage, requestReach } from './requestRows.ts';
import { oneByOne } from './workflow.ts';

/**
 * Only the single read passes on the caller's teacher_id, as the signer who may read a request
 * outside the usual reach. The review routes leave it out, so being named as supervising teacher
 * gives no right to decide.
 */
export const requestRoutes: Routes = {
  'GET /borrowing/requests': deskKeepers(listRequests),
  'GET /borrowing/requests/:id': staff((call) =>
    readRequest(call, pathId(call), call.viewer.account.teacher_id),
  ),
  'POST /borrowing/requests/bulk': deskKeepers(reviewMany),
  'POST /borrowing/requests/:id/review': deskKeepers(reviewOne),
};

function listRequests(call: Call) {
  const asked = readFields(call.query, {
    q: optional(text()),
    approval_status: optional(oneOf('pending', 'approved', 'rejected')),
    term: optional(wholeNumber(1, 3)),
    grade_level: optional(text(40)),
    section_id: optional(id),
    subsection: optional(text()),
    from: optional(date),
    to: optional(date),
  });
  // Each key here is also the name of the parameter in its condition, as approval is for
  // :approval; rename both together. The form of the search decides its SQL: "#82" looks for a
  // number, other words look through names and items.
  return requestPage(
    call,
    conditionsOf({
      q: [requestMatches(asked.q), asked.q],
      approval: ['r.approval_status = :approval', asked.approval_status],
      term: ['r.term = :term', asked.term],
      grade: ['g.name = :grade', asked.grade_level],
      section: ['r.section_id = :section', asked.section_id],
      subsection: ['s.subsection = :subsection', asked.subsection],
      from: ['r.borrow_date >= :from', asked.from],
      to: ['r.borrow_date <= :to', asked.to],
    }),
    40,
  );
}

const decision = oneOf('approve', 'reject');

function reviewOne(call: Call) {
  const request = pathId(call);
  // Read before the decision, so a request out of reach ends as not found, and the refusal below
  // can name the status that it already had.
  const { request: found } = readRequest(call, request);
  const { action } = readFields(call.body, { action: decision });
  if (!review(call, request, action)) {
    throw new RequestError(422, `This request is ${found.approval_status} already.`);
  }
  call.event.details = `#${request} ${found.items_summary}: ${action}`;
  // Read anew, since what was found above still shows the state before the decision.
  return readRequest(call, request);
}

/**
 * An id out of reach gets the same answer as one already decided, because review reports false for
 * both.
 */
function reviewMany(call: Call): BulkActionResult {
  const asked = readFields(call.body, { ids, action: decision });
  return oneByOne(call, asked, (request) =>
    review(call, request, asked.action) ? null : 'This request no longer waits for a decision.',
  );
}

/** Decides a request that waits for it; answers whether it did. */
function review(call: Call, request: number, decision: 'approve' | 'reject'): boolean {
  const { db, viewer } = call;
  const approves = decision === 'approve';
  // The test for 'pending' stands in the UPDATE itself, so no other decision can slip in between a
  // check and the write. Approval also sets release_status to 'pending', which puts the request in
  // the stage `approved`; a rejected one keeps none. The alias r is needed by the shared reach
  // condition.
  const { changes } = db.run(
    `UPDATE borrowing_requests AS r SET approval_status = :status, release_status = :release, reviewed_by = :reviewer
     WHERE r.id = :id AND ${isInReach} AND r.approval_status = 'pending'`,
    {
      ...requestReach(call),
      id: request,
      reviewer: viewer.account.id,
      status: approves ? 'approved' : 'rejected',
      release: approves ? 'pending' : null,
    },
  );
  // Leaves before any news goes out: without this, a repeated decision would tell the borrower
  // again.
  if (changes === 0) return false;
  settleDesk(call, request, 'requests');
  if (approves) tellBorrower(call, request, 'Your borrowing request is approved', 'Fetch it there.');
  else tellBorrower(call, request, 'Your borrowing request was not approved');
  return true;
}
