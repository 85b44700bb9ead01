import type { RecordColumn } from '@/app/ui/table/RecordTable';
import './requestNumber.css';

/** By it a request is found again from its slip. */
export const requestNumber: RecordColumn<{ id: number }> = {
  label: 'Request',
  className: 'request-number',
  cell: ({ id }) => `#${id}`,
};
