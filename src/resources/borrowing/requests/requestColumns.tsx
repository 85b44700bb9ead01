/*
 * Builds the columns of the requests table, in display order. Number, items and location come from
 * the shared definitions in requestIdentity; the others are specific to this table. It is a
 * function because the names of people are links that need the page's openPerson.
 */
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { borrowerOf } from '../../borrower';
import { InventoryStatusPill } from '../../inventory/InventoryStatusPill';
import { ListDate } from '../../inventory/ListDate';
import { PersonLink } from '../../inventory/PersonLink';
import type { RecordOpeners } from '../../inventory/records/openers';
import type { BorrowingRequest } from '../records';
import { requestBorrower, requestItems, requestLocation, requestNumber } from '../requestIdentity';

export const requestColumns = (openPerson: RecordOpeners['openPerson']): RecordColumn<BorrowingRequest>[] => [
  requestNumber,
  {
    label: 'Borrower',
    className: requestBorrower,
    // An empty name falls back to the LRN as well as a missing one. The small line prefers the LRN
    // and shows the section without it.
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
  requestItems,
  {
    label: 'Teacher during use',
    // A name without a user id is still shown, but with no person to open. Without a name the cell
    // says so, even if an id exists.
    cell: ({ supervising_teacher_user_id: id, supervising_teacher_name: name }) =>
      name ? (
        <PersonLink name={name} person={id ? { type: 'user', id } : null} onOpen={openPerson} />
      ) : (
        'Not resolved'
      ),
  },
  requestLocation,
  {
    label: 'Requested',
    // Requests without a borrow date show when they were created.
    cell: ({ borrow_date, created_at }) => <ListDate of={borrow_date || created_at} />,
  },
  { label: 'Approval', cell: ({ approval_status }) => <InventoryStatusPill value={approval_status} /> },
];
