import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { borrowerOf } from '../../borrower';
import { formatInventoryDate } from '../../inventory/formats';
import { InventoryStatusPill } from '../../inventory/InventoryStatusPill';
import { PersonLink } from '../../inventory/PersonLink';
import type { RecordOpeners } from '../../inventory/records/openers';
import type { BorrowingRequest } from '../records';
import { requestNumber } from '../requestNumber';

export const requestColumns = (openPerson: RecordOpeners['openPerson']): RecordColumn<BorrowingRequest>[] => [
  requestNumber,
  {
    label: 'Borrower',
    cell: (request) => (
      <>
        <PersonLink
          name={request.borrower_name || request.borrower_lrn}
          person={borrowerOf(request)}
          onOpen={openPerson}
        />
        <small>{request.borrower_lrn || request.section_name}</small>
      </>
    ),
  },
  { label: 'Items', cell: ({ items_summary }) => items_summary || '—' },
  {
    label: 'Teacher during use',
    cell: ({ supervising_teacher_user_id: id, supervising_teacher_name: name }) =>
      name ? (
        <PersonLink name={name} person={id ? { type: 'user', id } : null} onOpen={openPerson} />
      ) : (
        'Not resolved'
      ),
  },
  { label: 'Location', cell: ({ location_name }) => location_name || '—' },
  {
    label: 'Requested',
    cell: ({ borrow_date, created_at }) => formatInventoryDate(borrow_date || created_at),
  },
  { label: 'Approval', cell: ({ approval_status }) => <InventoryStatusPill value={approval_status} /> },
];
