/*
 * Builds the columns of the table of single requests for either desk. Cells read the request
 * itself, except that the status cell also looks into unsent to show why an action was refused.
 */
import { NameButton } from '@/app/ui/NameButton';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { borrowerOf } from '../../borrower';
import type { InventoryPerson } from '../../inventory/api';
import { BorrowerCell } from '../../inventory/BorrowerCell';
import { InventoryStatusPill } from '../../inventory/InventoryStatusPill';
import { ListDate } from '../../inventory/ListDate';
import { PersonLink } from '../../inventory/PersonLink';
import type { BorrowingRequest } from '../api';
import { requestBorrower, requestItems, requestLocation, requestNumber } from '../requestIdentity';
import type { useUnsentActions } from '../useUnsentActions';
import type { Desk } from './desks';

export function requestColumns(
  desk: Desk,
  openPerson: (person: InventoryPerson | null) => void,
  unsent: ReturnType<typeof useUnsentActions>,
): RecordColumn<BorrowingRequest>[] {
  // Due and status are built ahead of the list because their order depends on the desk: status
  // comes first for returns, due first for releases.
  const due: RecordColumn<BorrowingRequest> = {
    label: 'Due',
    cell: ({ return_due_date }) => <ListDate of={return_due_date} />,
  };
  const status: RecordColumn<BorrowingRequest> = {
    label: 'Status',
    cell: (request) => {
      // Empty while the action still waits and undefined when there is none; both are falsy, so
      // the error line appears just for a refusal with a reason.
      const refusal = unsent.get(request.id)?.refusal;
      return (
        <>
          <InventoryStatusPill value={desk.statusOf(request)} />
          {refusal && <small className="field__error">Not accepted: {refusal}</small>}
        </>
      );
    },
  };
  return [
    requestNumber,
    requestItems,
    {
      label: 'Borrower',
      className: requestBorrower,
      cell: (request) => (
        <NameButton onClick={() => openPerson(borrowerOf(request))}>
          <BorrowerCell item={request} />
        </NameButton>
      ),
    },
    {
      label: 'Teacher',
      // A teacher known by id alone is shown as Teacher and can still be opened. A name without an
      // id is shown with no person to open, and with neither both are null.
      cell: ({ supervising_teacher_user_id: id, supervising_teacher_name: name }) => (
        <PersonLink
          name={name || (id ? 'Teacher' : null)}
          person={id ? { type: 'user', id } : null}
          onOpen={openPerson}
        />
      ),
    },
    requestLocation,
    ...(desk.mode === 'returns' ? [status, due] : [due, status]),
  ];
}
