/*
 * Answers one route with a page of borrowers, one row each, built from either the transactions or
 * the borrowing requests. The handler picks the branch by the query's source, and that branch
 * assembles columns, a FROM and WHERE text and named values. groupPage then runs these twice, once
 * to count the groups and once to fetch a page. Both branches give their columns the same names,
 * because the handler finishes their rows in the same way.
 */
import type { BorrowerGroup } from '../../src/resources/inventory/api.ts';
import { accountHasPhoto } from '../app/photos.ts';
import { roleOf } from '../app/roles.ts';
import type { Routes } from '../core/api.ts';
import { deskKeepers, lenders } from '../core/callers.ts';
import { forbidden } from '../core/errors.ts';
import { oneOf, optional, readFields, text } from '../core/fields.ts';
import { pageOf } from '../core/pages.ts';
import type { Call } from '../core/request.ts';
import { hasPhoto } from '../directory/roster.ts';
import { isBorrowerKnown, knownBorrowers } from './borrowerReach.ts';
import { deskConditions } from './desks.ts';
import { conditionsOf, type listPage, withTime } from './lists.ts';
import {
  fromRequests,
  itemsSummary,
  requestBorrower,
  requestScope,
  requestsInScope,
  stages,
} from './requestRows.ts';
import { stampOf } from './times.ts';
import {
  fromTransactions,
  isOverdue,
  transactionBorrower,
  transactionMatches,
  transactionStatus,
} from './transactionRows.ts';

export const borrowerRoutes: Routes = { 'GET /inventory/borrowers': deskKeepers(listBorrowers) };

/** The records grouped by who borrowed; the latest one gives the item and the place. */
function listBorrowers(call: Call) {
  const { source } = readFields(call.query, { source: oneOf('transactions', 'releases', 'returns') });
  // The route lets in desk keepers, but transactions also need a lender. This is settled before
  // any query runs.
  if (source === 'transactions' && !lenders.include(call.viewer)) throw forbidden();
  // In the rows of either branch an empty or null role stays as it is, and the photo flag, which
  // SQLite gives as 1 or 0, becomes a boolean.
  const page = source === 'transactions' ? ofTransactions(call) : ofRequests(call, source);
  return {
    ...page,
    items: page.items.map((row) => ({
      ...row,
      role: row.role && roleOf(row.role).label,
      profile_photo_ready: Boolean(row.profile_photo_ready),
    })),
  };
}

/**
 * A condition is 1 or 0 in SQLite, so its sum counts the rows that meet it: active, returned,
 * active gives 1 + 0 + 1 = 2 for active. If it is NULL in the whole group, COALESCE makes that 0.
 */
const sum = (name: string, condition: string) => `COALESCE(SUM(${condition}), 0) AS ${name}`;

/** Of the row with the latest time, SQLite also takes the columns that aren't counted. */
function grouped(record: 'x' | 'r', { borrower, time }: { borrower: string; time: string }) {
  // MAX must stay the only MIN or MAX in the select, or SQLite no longer ties the item and place
  // to the latest row.
  return `${record}.borrower_user_id, ${record}.borrower_learner_id AS borrower_student_id, ${borrower} AS borrower_name,
    b.lrn AS borrower_lrn, b.lrn, u.username, u.role, iif(b.id IS NULL, ${accountHasPhoto()}, ${hasPhoto('b.id')}) AS profile_photo_ready,
    COUNT(*) AS record_count, MAX(${time}) AS latest_at, l.name AS latest_location`;
}

function ofTransactions(call: Call) {
  const asked = readFields(call.query, { q: optional(text()), status: optional(text(20)) });
  const { where, values } = conditionsOf({
    q: [transactionMatches, asked.q],
    status: transactionStatus(asked.status),
  });
  // Rows with neither borrower id are left out, since GROUP BY would merge them into one nameless
  // borrower. The two constant zeros keep the row's shape equal to that of requests.
  return groupPage(call, {
    columns: `${grouped('x', { borrower: transactionBorrower, time: 'x.borrow_time' })}, i.name AS latest_item,
      0 AS pending_count, 0 AS released_count, ${sum('active_count', "x.status = 'active'")},
      ${sum('overdue_count', isOverdue)}, ${sum('returned_count', "x.status = 'returned'")},
      ${sum('lost_count', "x.status = 'lost'")}`,
    from: `${fromTransactions} WHERE x.school_id = :school AND ${withTime} AND ${isBorrowerKnown('x')}
      AND (x.borrower_learner_id IS NOT NULL OR x.borrower_user_id IS NOT NULL)${where}`,
    values: { ...knownBorrowers(call), school: call.viewer.school_id, now: stampOf(call.now), ...values },
    key: 'x.borrower_learner_id, x.borrower_user_id',
  });
}

/** What each desk shows without a status, and with one. */
const deskStages = {
  releases: {
    all: `(${stages.approved} OR ${stages.released})`,
    pending: stages.approved,
    released: stages.released,
  },
  returns: {
    all: stages.released,
    active: stages.active,
    pending: stages.pending_return,
    overdue: stages.overdue,
    returned: stages.returned,
  },
} as const;

function ofRequests(call: Call, desk: keyof typeof deskStages) {
  const choices: Record<string, string> = deskStages[desk];
  // The accepted words are the keys of the desk at hand, so "overdue" is a choice for returns but
  // not for releases.
  const { status } = readFields(call.query, { status: optional(oneOf(...Object.keys(choices)), 'all') });
  const { where, values } = deskConditions(call, choices[status] ?? deskStages[desk].all);
  // What counts as pending depends on the desk: approved requests at releases, reported returns at
  // returns. A request's time is its return, else its release, else its creation.
  return groupPage(call, {
    columns: `${grouped('r', { borrower: requestBorrower, time: 'COALESCE(r.returned_at, r.released_at, r.created_at)' })},
      ${itemsSummary} AS latest_item,
      ${sum('pending_count', desk === 'releases' ? stages.approved : stages.pending_return)},
      ${sum('released_count', stages.released)}, ${sum('active_count', stages.active)},
      ${sum('overdue_count', stages.overdue)}, ${sum('returned_count', stages.returned)}, ${sum('lost_count', stages.lost)}`,
    from: `${fromRequests} WHERE ${requestsInScope}${where}`,
    values: { ...requestScope(call), ...values },
    key: 'r.borrower_learner_id, r.borrower_user_id',
  });
}

type Groups = Omit<Parameters<typeof listPage>[1], 'orderBy'> & { key: string };

function groupPage(call: Call, { columns, from, values, key }: Groups) {
  // The inner query yields one row per group, so five records of two borrowers count as 2, not 5.
  const count = `SELECT COUNT(*) AS n FROM (SELECT 1 ${from} GROUP BY ${key})`;
  const pagination = pageOf(call.query, call.db.get<{ n: number }>(count, values)?.n ?? 0, 30);
  const { per_page, current_page } = pagination;
  // The key after the time settles ties, so borrowers with equal times don't swap between pages.
  // With 30 per page, page 3 skips 60 groups.
  const items = call.db.all<BorrowerGroup>(
    `SELECT ${columns} ${from} GROUP BY ${key} ORDER BY latest_at DESC, ${key}
     LIMIT ${per_page} OFFSET ${(current_page - 1) * per_page}`,
    values,
  );
  return { items, pagination };
}
