/*
 * Joins the route tables of the payment modules into one and adds the workspace itself. If two
 * tables shared a key, the later spread would silently replace the earlier handler, so keys must
 * differ.
 */
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { lasting } from '../core/lasting.ts';
import { claimRoutes } from './claims.ts';
import { collectionRoutes } from './collections.ts';
import { collectorRoutes } from './collectors.ts';
import { noticeRoutes } from './notices.ts';
import { receiptRoutes } from './receipts.ts';
import { remittanceRoutes } from './remittances.ts';
import { paymentsWorkspace } from './workspace.ts';

export const paymentsRoutes: Routes = {
  'GET /payments': everyone(lasting('payments', paymentsWorkspace)),
  ...noticeRoutes,
  ...collectionRoutes,
  ...collectorRoutes,
  ...remittanceRoutes,
  ...claimRoutes,
  ...receiptRoutes,
};
