/*
 * Builds the columns of the borrowers table: three fixed ones, then the counts that the desk names
 * in groupCounts, in their order, then the latest activity.
 */
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import type { BorrowerGroup } from '../../inventory/api';
import { BorrowerCell } from '../../inventory/BorrowerCell';
import { ListDate } from '../../inventory/ListDate';
import { ListCount } from '../../ListCount';
import type { Desk } from './desks';

export const groupColumns = (desk: Desk): RecordColumn<BorrowerGroup>[] => [
  { label: 'Borrower', cell: (group) => <BorrowerCell item={group} /> },
  { label: 'Requests', cell: ({ record_count }) => record_count ?? 0 },
  { label: 'Locations', cell: ({ latest_location }) => latest_location || '—' },
  ...desk.groupCounts.map(({ label, field }) => ({
    label,
    // Lateness goes by the field, not the label, so renaming a column doesn't change it.
    cell: (group: BorrowerGroup) => <ListCount of={group[field]} isLate={field === 'overdue_count'} />,
  })),
  { label: 'Latest activity', cell: ({ latest_at }) => <ListDate of={latest_at} /> },
];
