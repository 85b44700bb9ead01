/*
 * Answers the inventory dashboard with totals, low stock, the latest transactions and the learners
 * who have something overdue, and routes recommendations of support for them. The figures on items
 * come from the shared item totals, while places and open loans are counted here in one statement.
 * Both routes admit the same callers.
 */
import type { InventoryDashboard } from '../../src/resources/inventory/api.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import type { Call } from '../core/request.ts';
import { accountableStudents, recommendSupport } from './accountability.ts';
import { itemTotals } from './analytics.ts';
import { isBorrowerKnown, knownBorrowers } from './borrowerReach.ts';
import { lowItems } from './itemRows.ts';
import { stampOf } from './times.ts';
import { isOverdue, transactionPage } from './transactionRows.ts';

const watchers = holders('inventory.write', 'inventory.assigned.write', 'inventory.borrowing.release_return');

export const dashboardRoutes: Routes = {
  'GET /inventory/dashboard': watchers(inventoryDashboard),
  'POST /inventory/dashboard/accountability/recommend': watchers(recommendSupport),
};

function inventoryDashboard(call: Call): InventoryDashboard {
  const { total, quantity, available, low_stock } = itemTotals(call);
  // The latest ten transactions ignore whatever the request's query holds, so a filter in the
  // address can't narrow them.
  const none = { ...call, query: {} };
  return {
    summary: {
      items: total,
      total_quantity: quantity,
      available_quantity: available,
      low_stock,
      ...placesAndLoans(call),
    },
    low_stock: lowItems(call),
    recent_transactions: transactionPage(none, { where: '', values: {} }, 10).items,
    accountability_students: accountableStudents(call),
  };
}

type Counts = Pick<
  InventoryDashboard['summary'],
  'categories' | 'locations' | 'active_transactions' | 'overdue_transactions'
>;

/**
 * Categories and locations count for the whole school, loans only where the caller may know the
 * borrower. Without an open loan the sum would be NULL, hence the 0; the aggregate still gives one
 * row, which the cast relies on.
 */
function placesAndLoans(call: Call): Counts {
  const { db, viewer, now } = call;
  return db.get<Counts>(
    `SELECT (SELECT COUNT(*) FROM inventory_categories WHERE school_id = :school) AS categories,
       (SELECT COUNT(*) FROM inventory_locations WHERE school_id = :school) AS locations,
       COUNT(*) AS active_transactions, COALESCE(SUM(${isOverdue}), 0) AS overdue_transactions
     FROM inventory_transactions x WHERE x.school_id = :school AND x.status = 'active' AND ${isBorrowerKnown('x')}`,
    { ...knownBorrowers(call), school: viewer.school_id, now: stampOf(now) },
  ) as Counts;
}
