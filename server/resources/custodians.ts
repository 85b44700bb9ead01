/*
 * Lists, adds, changes and ends custody assignments, which tie an account to a place, an item or
 * neither, within the caller's school. Reading goes through inventoryReaders, and the handlers
 * that write need the right inventory.write. Changing and ending first find the row within the
 * school, and the three writing handlers leave a line of text in call.event.details, made by the
 * same query that feeds the list. The SQL pieces share the aliases a, u, l and i, so a query that
 * borrows one of them has to keep these names.
 */
import type { CustodianAssignment } from '../../src/resources/inventory/api.ts';
import { roleOf } from '../app/roles.ts';
import type { Routes } from '../core/api.ts';
import { holders, inventoryReaders } from '../core/callers.ts';
import { changeRow, updateRow } from '../core/changeRow.ts';
import { changesOf } from '../core/changes.ts';
import type { SqlValue } from '../core/database.ts';
import { invalid, notFound } from '../core/errors.ts';
import { date, id, ids, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNow, removable } from '../core/undoable.ts';
import { type Assignment, addCustodian, handOver } from './assignments.ts';
import { requireOwnSchool } from './items.ts';

const writers = holders('inventory.write');

export const custodianRoutes: Routes = {
  'GET /inventory/custodians': inventoryReaders((call) => ({
    items: custodiansOf(call, { where: ` AND ${isInForce}` }),
  })),
  'POST /inventory/custodians': removable(writers(assign), hasAnyEnded),
  'PUT /inventory/custodians/:id': writers(change),
  'POST /inventory/custodians/:id/end': writers(end),
};

/** In SQL: whether the assignment `a` holds; for an item that is out of use, nobody answers until it is back. */
export const isInForce = '(a.is_active AND COALESCE(i.is_active, 1))';
/**
 * The is_active given here is worked out, not the stored column: an assignment with a.is_active =
 * 1 whose item has is_active = 0 reads as 0. Without an item the COALESCE gives 1, so the
 * assignment's own mark decides.
 */
export const custodianColumns = `a.id, a.user_id, u.spoken_name AS user_name, u.role AS user_role,
  a.assignment_type, a.location_id, l.name AS location_name, a.item_id, i.name AS item_name, a.assigned_date,
  a.remarks, ${isInForce} AS is_active`;
/**
 * The left joins keep assignments that name just a place, just an item or neither; inner joins
 * would drop them from the list.
 */
export const fromCustodians = `FROM custodian_assignments a JOIN users u ON u.id = a.user_id
  LEFT JOIN inventory_locations l ON l.id = a.location_id LEFT JOIN inventory_items i ON i.id = a.item_id`;

/**
 * SQLite has no booleans, so the 0 or 1 of the query becomes false or true here, and the role's
 * key gives way to its label.
 */
export const presentCustodian = (row: CustodianAssignment): CustodianAssignment => ({
  ...row,
  user_role: roleOf(row.user_role ?? '').label,
  is_active: Boolean(row.is_active),
});

/**
 * The condition is pasted into the SQL after the one on the school, so it has to begin with " AND"
 * and bring its data as named values. A value named school would replace the viewer's.
 */
export function custodiansOf(
  { db, viewer }: Call,
  { where, values = {} }: { where: string; values?: Record<string, SqlValue> },
): CustodianAssignment[] {
  return db
    .all<CustodianAssignment>(
      `SELECT ${custodianColumns} ${fromCustodians} WHERE a.school_id = :school${where}
       ORDER BY ${isInForce} DESC, a.assigned_date DESC, a.id DESC`,
      { school: viewer.school_id, ...values },
    )
    .map(presentCustodian);
}

const assignmentTypes = ['room', 'building', 'workshop', 'equipment', 'laboratory', 'general'] as const;
/**
 * Read both for a new assignment and for a change. The account isn't among them: a new one takes a
 * list of accounts, and a change of account goes through handOver.
 */
const fields = {
  location_id: optional(id),
  assignment_type: oneOf(...assignmentTypes),
  assigned_date: optional(date),
  remarks: optional(text(2_000)),
};

type Assigned = { created: number; ids: number[] };

/** The last release told only how many there were. */
function hasAnyEnded(call: Call, { ids: assigned = [] }: Partial<Assigned>): boolean {
  // One ended assignment is enough. An answer without ids gives an empty list, and so false.
  return assigned.some((one) => isNow('custodian_assignments', 'is_active = 0')(call, { id: one }));
}

/** One assignment for each account; whoever keeps the place already isn't listed twice, nor given a new date. */
function assign(call: Call): Assigned {
  const { user_ids } = readFields(call.body, { user_ids: ids });
  // Without this check an empty list would fall through to the message below, that the assignment
  // is on record already.
  if (user_ids.length === 0) throw invalid({ user_ids: ['Choose at least one account.'] });
  const place = readFields(call.body, fields);
  requireOwnSchool(call, place);
  // Where addCustodian gives null, nothing was added. Of accounts 4, 5 and 6, with null for 5, two
  // ids remain and created is 2; the call is refused when none remain.
  const assigned = user_ids.map((user) => addCustodian(call, user, place)).filter((one) => one !== null);
  if (assigned.length === 0) throw invalid({ user_ids: ['This assignment is on record already.'] });
  call.event.details = custodyText(call, assigned);
  return { created: assigned.length, ids: assigned };
}

function change(call: Call) {
  const assignment = requireAssignment(call);
  // The account is split off because it doesn't go to changeRow with the other changes.
  const { user_id, ...changes } = changesOf(call, assignment);
  const successor =
    user_id === undefined ? assignment.user_id : readFields({ user_id }, { user_id: id }).user_id;
  // Taken before anything is written, since afterwards the row may name another account or place.
  const former = custodyText(call, [assignment.id]);
  let changed = assignment.id;
  if (successor !== assignment.user_id) {
    // The remaining changes go to the row whose id handOver gives, and the answer carries that id
    // too.
    changed = handOver(call, assignment, successor);
    // The former one's first day, which came along with the form, isn't the successor's.
    if (changes.assigned_date === assignment.assigned_date) delete changes.assigned_date;
  }
  requireOwnSchool(call, changeRow({ ...call, body: changes }, 'custodian_assignments', changed, fields));
  // The set leaves one text where both are the same, as when just the remarks have changed;
  // otherwise the former and the new one stand on either side of the arrow.
  call.event.details = [...new Set([former, custodyText(call, [changed])])].join(' → ');
  return { id: changed };
}

function end(call: Call) {
  const { id: assignment } = requireAssignment(call);
  call.event.details = `${custodyText(call, [assignment])}, ended`;
  // The row stays on record and merely stops being in force.
  updateRow(call, 'custodian_assignments', assignment, { is_active: false });
  return { id: assignment };
}

/** "Rosa L. Cruz: Computer Laboratory", for the audit log. */
const custodyText = (call: Call, assignments: number[]): string =>
  custodiansOf(call, {
    where: ' AND a.id IN (SELECT value FROM json_each(:assignments))',
    values: { assignments: JSON.stringify(assignments) },
  })
    .map(
      ({ user_name, item_name, location_name }) => `${user_name}: ${item_name ?? location_name ?? 'general'}`,
    )
    .join(', ');

/**
 * An id from another school gets the same answer as one that doesn't exist. Ended assignments are
 * found too, as is_active isn't asked for.
 */
function requireAssignment(call: Call): Assignment {
  const found = call.db.get<Assignment>(
    'SELECT * FROM custodian_assignments WHERE id = ? AND school_id = ?',
    [pathId(call), call.viewer.school_id],
  );
  if (!found) throw notFound('This assignment was not found.');
  return found;
}
