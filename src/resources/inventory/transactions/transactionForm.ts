import { groupedBy } from '@/app/groupedBy';
import type { Draft } from '@/app/http/recordsAt';
import { finderOf } from '@/app/textSearch';
import type { Choice } from '@/app/ui/ChoiceField';
import type { SentLocation } from '../../withLocation';
import type { transactionFormDefaults } from '../formDefaults';
import type { InventoryOptions, InventoryStudent, TransactionBody } from '../records';

export type TransactionForm = Draft<typeof transactionFormDefaults>;

export const classTypes = [
  { value: 'regular', label: 'Regular subject (1 hour)', minutes: 60 },
  { value: 'techpro', label: 'TechPro (2 hours)', minutes: 120 },
  { value: 'tvl', label: 'TVL subject (2 hours)', minutes: 120 },
];

/** The armchairs of one room look like those of the next: such items are told apart by their places. */
export function itemChoices(items: InventoryOptions['items']): Choice[] {
  const namesakes = groupedBy(items, ({ name }) => name);
  return items.map(({ id, name, available_qty, location_name }) => {
    const place = namesakes.get(name)?.[1] && location_name;
    const label = [name, place, `available ${available_qty}`].filter(Boolean).join(' · ');
    return { value: String(id), label };
  });
}

/** A list of thousands is slow on a phone, and nobody reads it: one more letter narrows it. */
export const mostOffered = 120;

export function studentChoices(
  students: readonly InventoryStudent[],
  { student_search, grade_filter, section_filter }: TransactionForm,
): Choice[] {
  const matches = finderOf(student_search);
  return students
    .filter(
      ({ lrn, full_name, grade_name, section_name }) =>
        (!grade_filter || grade_name === grade_filter) &&
        (!section_filter || section_name === section_filter) &&
        matches(lrn, full_name, grade_name, section_name),
    )
    .slice(0, mostOffered)
    .map((student) => ({ value: String(student.id), label: studentLabel(student) }));
}

export function studentLabel({ lrn, full_name, grade_name, section_name }: InventoryStudent): string {
  const place = [grade_name, section_name].filter(Boolean).join(' / ');
  return [lrn, full_name, place].filter(Boolean).join(' · ');
}

const numberOrNone = (value: string | number | null) => Number(value) || null;

/** What is sent of the form: only who works here names the times, a learner borrows from now on. */
export function transactionBody(form: TransactionForm, location: SentLocation): TransactionBody {
  const isStudent = form.borrower_type === 'student';
  return {
    ...form,
    item_id: Number(form.item_id),
    quantity: Number(form.quantity) || 1,
    borrower_user_id: isStudent ? null : numberOrNone(form.borrower_user_id),
    borrower_student_id: isStudent ? numberOrNone(form.borrower_student_id) : null,
    lender_user_id: numberOrNone(form.lender_user_id),
    duration_allowed_mins: Number(form.duration_allowed_mins) || 60,
    borrow_time: isStudent ? null : form.borrow_time || null,
    due_time: isStudent ? null : form.due_time || null,
    location,
  };
}
