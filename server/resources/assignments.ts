import { insertRow, updateRow } from '../core/changeRow.ts';
import { manilaDate } from '../core/clock.ts';
import type { SqlValue } from '../core/database.ts';
import { invalid, RequestError } from '../core/errors.ts';
import type { Call } from '../core/request.ts';

/** What a custodian answers for: a place, an item or, with neither, the general inventory. */
type Custody = { location_id: number | null; item_id: number | null; assignment_type: string };
export type Assignment = Custody & {
  id: number;
  user_id: number;
  assigned_date: string | null;
  is_active: number;
} & Record<string, SqlValue>;

/** Answers the assignment, unless there was one. */
export function addCustodian(
  call: Call,
  user: number,
  place: Partial<Custody> & { assigned_date?: string | null; remarks?: string | null },
): number | null {
  const { location_id = null, item_id = null, assignment_type = 'room' } = place;
  requireAccount(call, user);
  if (assignmentOf(call, user, { location_id, item_id, assignment_type })) return null;
  return insertRow(call, 'custodian_assignments', {
    school_id: call.viewer.school_id,
    user_id: user,
    location_id,
    item_id,
    assignment_type,
    assigned_date: place.assigned_date ?? manilaDate(call.now),
    remarks: place.remarks ?? null,
  });
}

function assignmentOf({ db }: Call, user: number, custody: Custody): number | undefined {
  return db.get<{ id: number }>(
    `SELECT id FROM custodian_assignments
     WHERE user_id = ? AND location_id IS ? AND item_id IS ? AND assignment_type = ? AND is_active = 1`,
    [user, custody.location_id, custody.item_id, custody.assignment_type],
  )?.id;
}

function requireAccount({ db, viewer }: Call, user: number, field = 'user_ids'): void {
  const found = db.get(
    'SELECT 1 FROM users WHERE id = ? AND school_id = ? AND student_id IS NULL AND is_active = 1',
    [user, viewer.school_id],
  );
  if (!found) throw invalid({ [field]: ['This account was not found.'] });
}

/**
 * Somebody else answers for it from today on, by an assignment of their own: the former custodian stays on record. On its
 * first day an assignment was only entered wrongly. Answers the one that holds now.
 */
export function handOver(call: Call, { id, ...former }: Assignment, successor: number): number {
  const today = manilaDate(call.now);
  requireAccount(call, successor, 'user_id');
  const kept = assignmentOf(call, successor, former);
  if (!former.is_active) {
    // Sent again by a form that had no answer, it is done already.
    if (kept) return kept;
    throw new RequestError(422, 'This assignment has ended. Assign the new custodian instead.');
  }
  if (kept) throw invalid({ user_id: ['This assignment is on record already.'] });
  if (former.assigned_date && former.assigned_date >= today) {
    updateRow(call, 'custodian_assignments', id, { user_id: successor });
    return id;
  }
  updateRow(call, 'custodian_assignments', id, { is_active: false });
  return insertRow(call, 'custodian_assignments', { ...former, user_id: successor, assigned_date: today });
}

/** In SQL: who answers for the item `i` itself, and not only for its place. */
export const itemCustodian = `(SELECT a.user_id FROM custodian_assignments a
  WHERE a.item_id = i.id AND a.is_active = 1 ORDER BY a.id DESC LIMIT 1)`;

export function setItemCustodian(call: Call, item: number, user: number | null): void {
  const present = call.db.get<Assignment>(
    'SELECT * FROM custodian_assignments WHERE item_id = ? AND is_active = 1 ORDER BY id DESC LIMIT 1',
    [item],
  );
  if ((present?.user_id ?? null) === user) return;
  if (user) requireAccount(call, user, 'custodian_user_id');
  // The request is noted as one about the item.
  const aside = { ...call, event: { ...call.event } };
  if (present && user) handOver(aside, present, user);
  else if (present) updateRow(call, 'custodian_assignments', present.id, { is_active: false });
  else if (user) addCustodian(aside, user, { item_id: item, assignment_type: 'equipment' });
}
