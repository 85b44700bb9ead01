/*
 * Turns a row's two borrower ids into one person.
 */
import type { InventoryPerson } from './inventory/records';

type Borrowed = { borrower_student_id?: number | null; borrower_user_id?: number | null };

/** Who borrowed what a row tells of. */
export function borrowerOf({ borrower_student_id, borrower_user_id }: Borrowed): InventoryPerson | null {
  // The student goes first if both are set; 0 counts as no id.
  if (borrower_student_id) return { type: 'student', id: borrower_student_id };
  return borrower_user_id ? { type: 'user', id: borrower_user_id } : null;
}
