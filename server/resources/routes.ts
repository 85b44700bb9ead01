/*
 * Merges the route tables of the resource modules into one table, keyed by method and path, for
 * the server to take in as a whole.
 */
import type { Routes } from '../core/api.ts';
import { analyticsRoutes } from './analytics.ts';
import { borrowerRoutes } from './borrowers.ts';
import { categoryRoutes } from './categories.ts';
import { custodianRoutes } from './custodians.ts';
import { deskRoutes } from './desks.ts';
import { equipmentRoutes } from './equipmentHistory.ts';
import { dashboardRoutes } from './inventoryDashboard.ts';
import { optionRoutes } from './inventoryOptions.ts';
import { reportRoutes } from './inventoryReports.ts';
import { itemRoutes } from './items.ts';
import { assignmentRoutes } from './libraryAssignments.ts';
import { bookRoutes } from './libraryBooks.ts';
import { loanRoutes } from './libraryBorrowings.ts';
import { workspaceRoutes } from './libraryWorkspace.ts';
import { locationRuleRoutes } from './locationRule.ts';
import { locationRoutes } from './locations.ts';
import { peopleRoutes } from './people.ts';
import { requestRoutes } from './requestReview.ts';
import { selfBorrowingRoutes } from './selfBorrowing.ts';
import { sf3Routes } from './sf3.ts';
import { transactionRoutes } from './transactions.ts';

/**
 * A module's routes are part of this table only once they are spread here. If two modules use the
 * same method and path, the later spread replaces the earlier handler without an error, so a new
 * key must differ from those of the other tables. A key spelled with another parameter name, such
 * as :item for :id, counts as a different key and replaces nothing.
 */
export const resourcesRoutes: Routes = {
  ...workspaceRoutes,
  ...bookRoutes,
  ...assignmentRoutes,
  ...loanRoutes,
  ...sf3Routes,
  ...dashboardRoutes,
  ...analyticsRoutes,
  ...optionRoutes,
  ...itemRoutes,
  ...categoryRoutes,
  ...locationRoutes,
  ...custodianRoutes,
  ...transactionRoutes,
  ...equipmentRoutes,
  ...borrowerRoutes,
  ...peopleRoutes,
  ...reportRoutes,
  ...requestRoutes,
  ...deskRoutes,
  ...selfBorrowingRoutes,
  ...locationRuleRoutes,
};
