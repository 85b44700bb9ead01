import type { Database } from '../core/database.ts';

/**
 * Until the release of December 2026, an item named its custodian itself, and neither the lists of custodians nor the
 * person's record knew of it. Since when they answer for it, nobody has noted.
 */
export function assignCustodiansOfItems(db: Database): void {
  const column =
    "SELECT 1 FROM pragma_table_info('inventory_items', 'former') WHERE name = 'custodian_user_id'";
  if (!db.get(column)) return;
  db.run(
    `INSERT INTO custodian_assignments (school_id, user_id, item_id, assignment_type)
     SELECT school_id, custodian_user_id, id, 'equipment' FROM former.inventory_items i
     WHERE custodian_user_id IS NOT NULL AND NOT EXISTS (SELECT 1 FROM main.custodian_assignments a
       WHERE a.item_id = i.id AND a.user_id = i.custodian_user_id AND a.is_active = 1)
     ORDER BY id`,
  );
}

/** Until then, what was disposed of counted as lost by whoever had brought it. */
export function closeFormerDisposals(db: Database): void {
  db.run(
    `UPDATE inventory_transactions SET status = 'returned', returned_at = borrow_time
     WHERE transaction_type = 'dispose' AND status = 'lost'`,
  );
}
