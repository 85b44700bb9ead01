import { NameButton } from '@/app/ui/NameButton';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { borrowerOf } from '../../borrower';
import type { InventoryPerson } from '../../inventory/api';
import { BorrowerCell } from '../../inventory/BorrowerCell';
import { formatInventoryDate } from '../../inventory/formats';
import { InventoryStatusPill } from '../../inventory/InventoryStatusPill';
import { PersonLink } from '../../inventory/PersonLink';
import type { BorrowingRequest } from '../api';
import { requestNumber } from '../requestNumber';
import type { useUnsentActions } from '../useUnsentActions';
import type { Desk } from './desks';

export function requestColumns(
  desk: Desk,
  openPerson: (person: InventoryPerson | null) => void,
  unsent: ReturnType<typeof useUnsentActions>,
): RecordColumn<BorrowingRequest>[] {
  const due: RecordColumn<BorrowingRequest> = {
    label: 'Due',
    className: 'desk-request__due',
    cell: ({ return_due_date }) => formatInventoryDate(return_due_date),
  };
  const status: RecordColumn<BorrowingRequest> = {
    label: 'Status',
    cell: (request) => {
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
    { label: 'Items', cell: ({ items_summary }) => items_summary || '—' },
    {
      label: 'Borrower',
      className: 'desk-request__person',
      cell: (request) => (
        <NameButton onClick={() => openPerson(borrowerOf(request))}>
          <BorrowerCell item={request} />
        </NameButton>
      ),
    },
    {
      label: 'Teacher',
      cell: ({ supervising_teacher_user_id: id, supervising_teacher_name: name }) => (
        <PersonLink
          name={name || (id ? 'Teacher' : null)}
          person={id ? { type: 'user', id } : null}
          onOpen={openPerson}
        />
      ),
    },
    { label: 'Location', cell: ({ location_name }) => location_name || '—' },
    ...(desk.mode === 'returns' ? [status, due] : [due, status]),
  ];
}
