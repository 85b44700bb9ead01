/*
 * Serves the desks where approved requests are handed out and loans come back. The lists share one
 * path: deskConditions joins a stage with the filters from the query, and requestPage fetches the
 * page. The steps go to takeStep for a single request and to takeSteps for several, where the
 * second argument turns the desk's word into a step: "approve" among the returns means return, and
 * "discard" there means reject.
 */
import type { Routes } from '../core/api.ts';
import { deskKeepers } from '../core/callers.ts';
import { date, id, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { conditionsOf } from './lists.ts';
import {
  fromRequests,
  readRequest,
  requestMatches,
  requestPage,
  requestScope,
  requestsInScope,
  stages,
} from './requestRows.ts';
import { takeStep, takeSteps } from './workflow.ts';

/**
 * One handler for releases and returns alike, as a request is read the same way at both desks.
 */
const details = deskKeepers((call) => readRequest(call, pathId(call)));

/** Where custodians hand equipment out and take it back. */
export const deskRoutes: Routes = {
  'GET /borrowing/releases': deskKeepers((call) => requestPage(call, deskConditions(call, stages.approved))),
  'GET /borrowing/releases/history': deskKeepers((call) =>
    requestPage(call, deskConditions(call, stages.released)),
  ),
  'GET /borrowing/releases/:id': details,
  'POST /borrowing/releases/bulk': deskKeepers((call) =>
    takeSteps(call, { release: 'release', discard: 'discard' }),
  ),
  'POST /borrowing/releases/:id': deskKeepers((call) => takeStep(call, 'release')),
  'POST /borrowing/releases/:id/discard': deskKeepers((call) => takeStep(call, 'discard')),
  'GET /borrowing/returns': deskKeepers(openLoans),
  'GET /borrowing/returns/history': deskKeepers((call) => ({
    ...requestPage(call, deskConditions(call, stages.returned)),
    summary: summaryOf(call),
  })),
  'GET /borrowing/returns/:id': details,
  'POST /borrowing/returns/bulk': deskKeepers((call) =>
    takeSteps(call, { approve: 'return', discard: 'reject' }),
  ),
  'POST /borrowing/returns/:id': deskKeepers((call) => takeStep(call, 'return')),
  'POST /borrowing/returns/:id/reject': deskKeepers((call) => takeStep(call, 'reject')),
};

const deskFilters = {
  q: optional(text()),
  location_id: optional(id),
  from: optional(date),
  to: optional(date),
};

/**
 * The stage is a piece of SQL; its default of 1 is true for every row, so without one the filters
 * alone decide. Both ends of the period count.
 */
export function deskConditions(call: Call, stage = '1') {
  const asked = readFields(call.query, deskFilters);
  const { where, values } = conditionsOf({
    q: [requestMatches(asked.q), asked.q],
    location: ['r.location_id = :location', asked.location_id],
    from: ['r.borrow_date >= :from', asked.from],
    to: ['r.borrow_date <= :to', asked.to],
  });
  return { where: ` AND ${stage}${where}`, values };
}

function openLoans(call: Call) {
  const { status } = readFields(call.query, {
    status: optional(oneOf('active', 'pending', 'overdue'), 'active'),
  });
  // The query's word "pending" stands for the stage pending_return; "active" and "overdue" have
  // the same name in both.
  const stage = status === 'pending' ? stages.pending_return : stages[status];
  return { ...requestPage(call, deskConditions(call, stage)), summary: summaryOf(call) };
}

/** How long each list of open loans is under the same filters. */
function summaryOf(call: Call) {
  // Counted among the active loans whichever list is asked for, so pending and overdue are parts
  // of active. With no loans SUM gives NULL, which COALESCE turns into 0.
  const { where, values } = deskConditions(call, stages.active);
  return call.db.get(
    `SELECT COUNT(*) AS active, COALESCE(SUM(${stages.pending_return}), 0) AS pending,
       COALESCE(SUM(${stages.overdue}), 0) AS overdue ${fromRequests} WHERE ${requestsInScope}${where}`,
    { ...requestScope(call), ...values },
  );
}
