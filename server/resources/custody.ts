import { inventoryReaders } from '../core/callers.ts';
import type { Database, SqlValue } from '../core/database.ts';
import type { Call } from '../core/request.ts';

/** In SQL: whether an account keeps the item `i`, or the place where it stands. */
export const isKeptBy = (account: string) => `EXISTS (
  SELECT 1 FROM custodian_assignments a WHERE a.user_id = ${account} AND a.is_active = 1
    AND (a.location_id = i.location_id OR a.item_id = i.id))`;

/** Whether an account answers for a place or an item, whatever its role. */
export const isCustodian = (db: Database, account: number): boolean =>
  db.get(
    `SELECT 1 FROM custodian_assignments a LEFT JOIN inventory_items i ON i.id = a.item_id
     WHERE a.user_id = ? AND a.is_active = 1 AND (a.location_id IS NOT NULL OR i.is_active = 1) LIMIT 1`,
    [account],
  ) !== undefined;

/** The items that the caller may know of, as a condition on the column with an item's id: all, or those in the own custody. */
export function itemsInReach(
  { viewer }: Call,
  item: string,
): { where: string; values: Record<string, SqlValue> } {
  if (inventoryReaders.include(viewer)) return { where: '', values: {} };
  return {
    where: ` AND ${item} IN (SELECT i.id FROM inventory_items i WHERE ${isKeptBy(':custodian')})`,
    values: { custodian: viewer.account.id },
  };
}
