/*
 * Lists the times that equipment went out, from direct loans and from requests, as one history.
 * The two halves of the union have to give their columns in the same order, since the names come
 * from the first. Search, filters and sorting work on the joined result, and knownBorrowers
 * supplies values for the condition in both halves that limits whose loans the caller sees.
 */
import type { EquipmentUse } from '../../src/resources/inventory/api.ts';
import type { Routes } from '../core/api.ts';
import { lenders } from '../core/callers.ts';
import { optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { isBorrowerKnown, knownBorrowers } from './borrowerReach.ts';
import { conditionsOf, listPage, matches } from './lists.ts';
import { requestBorrower, stages } from './requestRows.ts';
import { stampOf } from './times.ts';
import { isOverdue, transactionBorrower } from './transactionRows.ts';

export const equipmentRoutes: Routes = { 'GET /inventory/equipment-history': lenders(equipmentHistory) };

/**
 * The alias x or r picks the half of the union. Both joins are left joins, as a borrower may be a
 * learner or an account.
 */
const people = (record: 'x' | 'r') => `LEFT JOIN learners b ON b.id = ${record}.borrower_learner_id
  LEFT JOIN users u ON u.id = ${record}.borrower_user_id`;
/**
 * The bare item_id means the loan's column in one half and the requested item's in the other, so
 * no other table joined before it may have a column of that name.
 */
const place =
  'JOIN inventory_items i ON i.id = item_id LEFT JOIN inventory_locations l ON l.id = i.location_id';
const item =
  'i.id AS item_id, i.name AS item_name, COALESCE(i.code, i.property_number) AS item_code, l.name AS location_name';

/** Every time that a piece went out, by a request or directly. */
const uses = `SELECT 'transaction' AS source, x.id AS record_id, NULL AS request_item_id, ${item}, x.equipment_number,
    x.serial_number, ${transactionBorrower} AS borrower_name, b.lrn AS borrower_lrn,
    x.borrower_learner_id AS borrower_student_id, x.borrower_user_id, x.borrow_time AS borrowed_at, x.due_time AS due_at,
    x.returned_at, x.release_condition, NULL AS return_condition,
    iif(${isOverdue}, 'overdue', x.status) AS status
  FROM inventory_transactions x ${place} ${people('x')} WHERE x.school_id = :school AND ${isBorrowerKnown('x')}
  UNION ALL
  SELECT 'borrowing', r.id, q.id, ${item}, q.equipment_number, q.serial_number, ${requestBorrower}, b.lrn,
    r.borrower_learner_id, r.borrower_user_id, r.released_at, r.return_due_date, r.returned_at, q.release_condition,
    q.return_condition, iif(${stages.overdue}, 'overdue', r.return_status)
  FROM borrowing_requests r JOIN borrowing_request_items q ON q.request_id = r.id ${place} ${people('r')}
  WHERE r.school_id = :school AND ${stages.released} AND ${isBorrowerKnown('r')}`;

function equipmentHistory(call: Call) {
  const asked = readFields(call.query, {
    q: optional(text()),
    status: optional(text(20)),
    condition: optional(text(20)),
  });
  // These conditions see the worked-out status, so "active" has to take in "overdue" as well. For
  // a piece released as good and returned as damaged the later condition counts: it is found under
  // damaged, not good.
  const { where, values } = conditionsOf({
    q: [
      // biome-ignore format: a list of names
      matches('equipment_number', 'serial_number', 'item_name', 'item_code', 'borrower_name', 'borrower_lrn'),
      asked.q,
    ],
    status: ["iif(:status = 'active', status IN ('active', 'overdue'), status = :status)", asked.status],
    condition: [
      "iif(:condition = 'lost', status = 'lost', COALESCE(return_condition, release_condition) = :condition)",
      asked.condition,
    ],
  });
  return listPage<EquipmentUse>(call, {
    columns: '*',
    from: `FROM (${uses}) WHERE 1${where}`,
    orderBy: 'borrowed_at DESC, record_id DESC',
    values: { ...knownBorrowers(call), school: call.viewer.school_id, now: stampOf(call.now), ...values },
  });
}
