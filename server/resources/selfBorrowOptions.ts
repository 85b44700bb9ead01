/*
 * Gathers what a learner needs to fill in a borrowing form: who they are, today's classes, the
 * equipment that can be lent, the purposes and the school's boundary. A learner without a section
 * gets no classes, but the rest is still answered. Classes are marked by a key and items by a
 * label, and both have to be distinct within one answer, since they stand for the choice that is
 * made.
 */
import { formatTimeRange } from '../../src/app/dates/clockText.ts';
import type { SelfBorrowItem, SelfBorrowOptions } from '../../src/resources/borrowing/api.ts';
import { worksHere } from '../app/staffNotices.ts';
import { boundaryOf } from '../attendance/boundary.ts';
import { isRunning } from '../attendance/periodClock.ts';
import { momentOf } from '../attendance/recorders.ts';
import type { Call } from '../core/request.ts';
import type { SectionRow } from '../directory/reach.ts';
import type { Period } from '../scheduling/schoolDays.ts';
import { purposesFor } from './purposes.ts';
import { sectionOf, todaysClasses } from './todaysClasses.ts';

/** Names a class of one day: a form that was left open until tomorrow no longer fits. */
export const keyOf = (date: string, period: Period) => `${date}.${period.id}`;

export function selfBorrowOptions(call: Call, learner: number): SelfBorrowOptions {
  const { db, viewer } = call;
  const section = sectionOf(call, learner);
  const student = db.get<{ full_name: string; lrn: string }>(
    `SELECT l.spoken_name AS full_name, l.lrn FROM learners l WHERE l.id = ?`,
    [learner],
  );
  return {
    student: student
      ? { ...student, grade_name: section?.grade_name ?? null, section_name: section?.section_name ?? null }
      : null,
    schedules: section ? schedulesOf(call, section) : [],
    items: lendableItems(call),
    purposes: purposesFor(call, learner),
    geofence: boundaryOf(db, viewer.school_id),
  };
}

function schedulesOf(call: Call, section: SectionRow): SelfBorrowOptions['schedules'] {
  // Taken from the call's own time once, so the key, can_request and is_current of each class
  // agree. A class can be chosen until it ends, also before it starts: one that ends at this very
  // minute no longer can.
  const moment = momentOf(call.now);
  return todaysClasses(call, section).map((period) => ({
    key: keyOf(moment.date, period),
    label: `${formatTimeRange(period.time_start, period.time_end)} · ${period.subject_name}${period.teacher ? ` · ${period.teacher}` : ''}`,
    can_request: period.time_end > moment.time,
    is_current: isRunning(moment.date, period, moment),
    teacher_user_id: accountOfTeacher(call, period.teacher_id),
    teacher_name: period.teacher,
  }));
}

/**
 * With several accounts for one teacher, the lowest id is taken. Without a teacher nothing equals
 * NULL, and MIN over no rows still gives one row holding null, so the answer is null.
 */
export function accountOfTeacher({ db }: Call, teacher: number | null): number | null {
  return (
    db.get<{ id: number | null }>('SELECT MIN(id) AS id FROM users WHERE teacher_id = ?', [teacher])?.id ??
    null
  );
}

type Lendable = Omit<SelfBorrowItem, 'option_label'> & {
  name: string;
  place: string | null;
  quantity: number;
};

/** What is there and comes back. Its keeper is its own custodian, or else that of its place. */
export function lendableItems({ db, viewer }: Call): SelfBorrowItem[] {
  // `a.item_id IS NULL` is 0 for a custodian of the item and 1 for one of its place, so the item's
  // own comes first, and the oldest assignment id decides among equals. The order by name and id
  // also settles below which of two like items keeps the short label.
  const items = db.all<Lendable>(
    `SELECT i.id, i.name, i.property_number, i.code, i.serial_number, i.description, k.id AS custodian_user_id,
       k.spoken_name AS custodian_name, l.name AS place, i.quantity
     FROM inventory_items i LEFT JOIN inventory_locations l ON l.id = i.location_id
     LEFT JOIN users k ON k.id = (SELECT u.id FROM custodian_assignments a JOIN users u ON u.id = a.user_id
       WHERE (a.item_id = i.id OR a.location_id = i.location_id) AND a.is_active = 1 AND ${worksHere}
       ORDER BY a.item_id IS NULL, a.id LIMIT 1)
     WHERE i.school_id = ? AND i.is_active = 1 AND i.is_consumable = 0 AND i.available_qty > 0
       AND i.condition NOT IN ('damaged', 'disposed')
     ORDER BY i.name, i.id`,
    [viewer.school_id],
  );
  const seen = new Set<string>();
  // Of several pieces, the borrower reads the number on the one in hand.
  const noPiece = { code: null, property_number: null, serial_number: null };
  return items.map(({ name, place, quantity, ...item }) => {
    // The first of code, property number and place that is not empty tells like names apart. If
    // items 7 and 9 both come to "Projector · Room 5", then 7 keeps that label and 9 becomes
    // "Projector · Room 5 (#9)".
    const short = [name, item.code || item.property_number || place].filter(Boolean).join(' · ');
    // The client finds the item again by its label.
    const option_label = seen.has(short) ? `${short} (#${item.id})` : short;
    seen.add(short);
    // noPiece must follow the item to blank its numbers; the label was made before and may still
    // show the code.
    return { ...item, ...(quantity > 1 ? noPiece : {}), option_label };
  });
}
