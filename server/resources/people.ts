import type { InventoryPersonProfile, InventoryRecord } from '../../src/resources/api.ts';
import { forbidden } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { answersFor, requireLearner } from '../directory/learnerInReach.ts';

/** The equipment that a learner has asked for, and what was handed out, for the storekeepers and those who answer for them. */
export function learnerInventory(call: Call): InventoryPersonProfile {
  const { db, viewer } = call;
  const learner = requireLearner(call);
  if (!viewer.capabilities.has('inventory.read') && !answersFor(call, learner)) {
    throw forbidden('The inventory record of this learner is outside your authorized scope.');
  }
  return {
    transactions: db.all<InventoryRecord>(
      `SELECT i.id, i.item_name, i.location_id, l.name AS location_name, i.created_at, i.due_time, i.returned_at,
         i.status, i.remarks
       FROM inventory_transactions i LEFT JOIN inventory_locations l ON l.id = i.location_id
       JOIN users u ON u.id = i.holder_user_id
       WHERE u.student_id = ? AND i.school_id = ? ORDER BY i.created_at DESC, i.id DESC`,
      [learner.id, viewer.school_id],
    ),
    borrowing: db.all<InventoryRecord>(
      `SELECT b.id, b.items_summary, b.recorded_at AS created_at, b.return_due_date AS due_time, b.stage AS status,
         b.release_condition, b.return_condition, b.remarks
       FROM borrowing_requests b JOIN users u ON u.id = b.borrower_user_id
       WHERE u.student_id = ? AND b.school_id = ? ORDER BY b.recorded_at DESC, b.id DESC`,
      [learner.id, viewer.school_id],
    ),
  };
}
