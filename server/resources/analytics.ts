/*
 * Counts items, borrowing requests and transactions for the charts of the inventory page. Each of
 * the three parts builds its conditions once, as SQL text with named values, and puts them into
 * several grouped selects, so that the figures of a part rest on the same rows. The daily requests
 * are the exception: they follow the dates asked for but not the desk conditions. The dates also
 * narrow the transactions, and leave the item figures alone.
 */
import type { ChartRow, InventoryAnalytics } from '../../src/resources/inventory/api.ts';
import type { Routes } from '../core/api.ts';
import { itemReaders } from '../core/callers.ts';
import type { SqlValue } from '../core/database.ts';
import { date, optional, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { isBorrowerKnown, knownBorrowers } from './borrowerReach.ts';
import { itemsInReach } from './custody.ts';
import { deskConditions } from './desks.ts';
import { fromItems, isLow } from './itemRows.ts';

import { conditionsOf, withTime } from './lists.ts';
import { fromRequests, requestBorrower, requestScope, requestsInScope, stages } from './requestRows.ts';
import { stampOf } from './times.ts';
import { isOverdue } from './transactionRows.ts';

export const analyticsRoutes: Routes = {
  'GET /inventory/analytics': itemReaders(inventoryAnalytics),
};

const longest = 10;

function inventoryAnalytics(call: Call): InventoryAnalytics {
  return {
    items: itemFigures(call),
    borrowing: borrowingFigures(call),
    transactions: transactionFigures(call),
  };
}

type Figures = { total: number; quantity: number; available: number; low_stock: number };

/** Of the items in use. */
export function itemTotals(call: Call): Figures {
  const { where, values } = itemsInReach(call, 'i.id');
  // Over no rows SUM gives NULL, not 0, hence the COALESCE around each sum; COUNT needs none.
  const totals = call.db.get<Figures>(
    `SELECT COUNT(*) AS total, COALESCE(SUM(i.quantity), 0) AS quantity,
       COALESCE(SUM(i.available_qty), 0) AS available, COALESCE(SUM(${isLow}), 0) AS low_stock
     FROM inventory_items i WHERE i.school_id = :school AND i.is_active = 1${where}`,
    { school: call.viewer.school_id, ...values },
  );
  return totals ?? { total: 0, quantity: 0, available: 0, low_stock: 0 };
}

function itemFigures(call: Call): InventoryAnalytics['items'] {
  const { where, values } = itemsInReach(call, 'i.id');
  // The numbers in GROUP BY and ORDER BY mean the selected columns: 1 is the label, 2 the count.
  // In SQLite a LIMIT of -1 is no limit, so categories and conditions come whole, and only the
  // locations are cut, to ten.
  const by = <Row = ChartRow>(label: string, most = -1) =>
    call.db.all<Row>(
      `SELECT ${label} AS label, COUNT(*) AS value, SUM(i.available_qty) AS available ${fromItems}
       WHERE i.school_id = :school AND i.is_active = 1${where} GROUP BY 1 ORDER BY 2 DESC, 1 LIMIT ${most}`,
      { school: call.viewer.school_id, ...values },
    );
  return {
    ...itemTotals(call),
    categories: by("COALESCE(c.name, 'Uncategorized')"),
    locations: by("COALESCE(l.name, 'Unassigned')", longest),
    conditions: by('i.condition'),
  };
}

function rangeOf({ query }: Call, day: string) {
  const { from, to } = readFields(query, { from: optional(date), to: optional(date) });
  // Both ends are included. The column must hold a bare date, since the comparison is one of text.
  return conditionsOf({ from: [`${day} >= :from`, from], to: [`${day} <= :to`, to] });
}

function borrowingFigures(call: Call): InventoryAnalytics['borrowing'] {
  const { db } = call;
  const { where, values } = deskConditions(call);
  const from = `${fromRequests} WHERE ${requestsInScope}${where}`;
  const scope = { ...requestScope(call), ...values };
  // Whatever the page is narrowed to: a day's slips are printed all together.
  const days = rangeOf(call, 'r.borrow_date');
  // Each remaining stage is a condition that SUM counts as 1 or 0, and its key becomes the
  // column's name in the summary. A stage added to stages thus appears here by itself.
  const { lost: _, ...counted } = stages;
  const counts = Object.entries(counted).map(([name, stage]) => `COALESCE(SUM(${stage}), 0) AS ${name}`);
  // Extra joins have to stand before WHERE, so they are put in front of the first one in the text.
  // This holds as long as fromRequests has no WHERE of its own. Rows without a label, such as
  // requests with no place, are left out; with the items joined, a request counts once for each of
  // its lines, whatever the quantity.
  const most = (label: string, more = '') =>
    db.all<ChartRow>(
      `SELECT ${label} AS label, COUNT(*) AS value ${from.replace(' WHERE', `${more} WHERE`)}
       GROUP BY ${label} HAVING label IS NOT NULL ORDER BY 2 DESC, 1 LIMIT ${longest}`,
      scope,
    );
  const summary = db.get<InventoryAnalytics['borrowing']['summary']>(
    `SELECT ${counts.join(', ')} ${from}`,
    scope,
  );
  // Borrowers are grouped by their ids and not by the name shown, so two people of the same name
  // stay two bars.
  return {
    summary: summary as InventoryAnalytics['borrowing']['summary'],
    top_borrowers: db.all<ChartRow>(
      `SELECT ${requestBorrower} AS label, COUNT(*) AS value ${from}
       GROUP BY r.borrower_learner_id, r.borrower_user_id ORDER BY 2 DESC, 1 LIMIT ${longest}`,
      scope,
    ),
    top_equipment: most(
      'i.name',
      ' JOIN borrowing_request_items q ON q.request_id = r.id JOIN inventory_items i ON i.id = q.item_id',
    ),
    busy_locations: most('l.name'),
    daily: latest(
      db,
      `SELECT r.borrow_date AS label, COUNT(*) AS value ${fromRequests} WHERE ${requestsInScope}${days.where}`,
      { ...requestScope(call), ...days.values },
      31,
    ),
  };
}

function transactionFigures(call: Call): InventoryAnalytics['transactions'] {
  const { db, viewer, now } = call;
  // Cut to the day, or the last day would be lost: as text, '2026-10-06 15:00' comes after
  // '2026-10-06'.
  const { where, values } = rangeOf(call, 'substr(x.borrow_time, 1, 10)');
  const items = itemsInReach(call, 'x.item_id');
  const from = `FROM inventory_transactions x
    WHERE x.school_id = :school AND ${withTime} AND ${isBorrowerKnown('x')}${where}${items.where}`;
  const scope = {
    ...knownBorrowers(call),
    school: viewer.school_id,
    now: stampOf(now),
    ...values,
    ...items.values,
  };
  // The overdue row is an extra count over the same transactions, which also stay under their own
  // status: with 5 active and 2 of them overdue, the chart shows 5 and 2, and the values add up to
  // more than the total. HAVING keeps a row of 0 away.
  const statuses = db.all<ChartRow>(
    `SELECT x.status AS label, COUNT(*) AS value ${from} GROUP BY 1
     UNION ALL SELECT 'overdue', COUNT(*) ${from} AND ${isOverdue} HAVING COUNT(*) > 0`,
    scope,
  );
  return {
    statuses: statuses.map(named),
    types: db
      .all<ChartRow>(
        `SELECT x.transaction_type AS label, COUNT(*) AS value ${from} GROUP BY 1 ORDER BY 2 DESC`,
        scope,
      )
      .map(named),
    monthly: latest(db, `SELECT substr(x.borrow_time, 1, 7) AS label, COUNT(*) AS value ${from}`, scope, 12),
  };
}

const named = ({ label, value }: ChartRow) => ({
  label: label.charAt(0).toUpperCase() + label.slice(1),
  value,
});

/** The last days or months in which something happened, in their order. */
function latest(db: Call['db'], select: string, values: Record<string, SqlValue>, most: number): ChartRow[] {
  // Sorted downwards first, so that LIMIT cuts off the oldest: of 14 months with 12 wanted, the
  // first two go. The select must have its label first and end with its conditions, as the
  // grouping is appended to it.
  return db.all<ChartRow>(`${select} GROUP BY 1 ORDER BY 1 DESC LIMIT ${most}`, values).reverse();
}
