import type { RecordColumn } from '@/app/ui/table/RecordTable';
import type { BorrowingRequest } from './records';
import './requestIdentity.css';

/** By it a request is found again from its slip. */
export const requestNumber: RecordColumn<BorrowingRequest> = {
  label: 'Request',
  className: 'request-number',
  cell: ({ id }) => `#${id}`,
};

export const requestItems: RecordColumn<BorrowingRequest> = {
  label: 'Items',
  className: 'request-items',
  leadsCard: true,
  cell: ({ items_summary }) => items_summary || '—',
};

export const requestLocation: RecordColumn<BorrowingRequest> = {
  label: 'Location',
  className: 'request-location',
  cell: ({ location_name }) => location_name || '—',
};

/** The class of the column that names the borrower. */
export const requestBorrower = 'request-borrower';
