/*
 * Turns the loaded accountability of an item into a printable document. The item's own details
 * become the sections, and the rows are the borrowing requests followed by the transactions, past
 * ones included.
 */
import { recordDetailsSections } from '../../slips/recordDetails';
import type { SlipDocument } from '../../slips/slipDocument';
import type { AccountabilityRow, ItemAccountability } from '../api';
import { formatInventoryDate } from '../formats';

/** Everyone who has had an item, on paper. */
export function itemAccountabilityDocument(
  { item, accountability }: ItemAccountability,
  school: SlipDocument['school'],
): SlipDocument<AccountabilityRow> {
  return {
    title: `${item.name || 'Inventory item'} accountability`,
    subtitle: item.code || item.property_number || '',
    school,
    sections: recordDetailsSections(item),
    columns: [
      { label: 'Record', value: ({ id }) => `#${id}` },
      { label: 'Borrower', value: 'borrower_name' },
      {
        label: 'Teacher / Lender',
        // The lender stands in where no teacher is named; empty text falls through as well, down
        // to the dash.
        value: ({ supervising_teacher_name, lender_name }) => supervising_teacher_name || lender_name || '—',
      },
      { label: 'Status', value: ({ return_status, status }) => return_status || status },
      {
        label: 'Due',
        // Uses the same fallback as the dialog, so screen and paper agree on the due date.
        value: ({ return_due_date, due_time }) => formatInventoryDate(return_due_date || due_time),
      },
    ],
    rows: [...accountability.borrowing, ...accountability.transactions],
  };
}
