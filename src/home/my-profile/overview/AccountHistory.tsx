/*
 * Shows one page of the activity that came with the profile. It keeps no state: turning a page
 * only calls onPage, and the rows change when the parent passes a newer profile.
 */
import { momentText } from '@/app/dates/clock';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { titleCaseText } from '@/directory/recordRules';
import { activityPageSize } from '../api';
import type { OwnProfile, ProfileActivity } from '../records';

/**
 * An empty text is replaced like null in the last two columns, so no cell of theirs stays blank.
 */
const columns: RecordColumn<ProfileActivity>[] = [
  { label: 'Time', cell: ({ created_at }) => momentText(created_at) },
  { label: 'Action', cell: ({ action }) => titleCaseText(action.replace(/^tavrel_/, '')) },
  { label: 'Details', cell: ({ details }) => details || '—' },
  { label: 'Source', cell: ({ client_source }) => client_source || 'api' },
];

/**
 * The page given to onPage is for the parent to load; nothing is fetched here.
 */
type Props = { profile: OwnProfile; busy: boolean; onPage: (page: number) => void };

/** What this person has done to the school's records. */
export function AccountHistory({ profile, busy, onPage }: Props) {
  // Both fields are optional in the record, and without them the table gets no rows on page 1 of a
  // total of 0.
  const { recent_activity = [], activity_pagination } = profile;
  const { page = 1, total = 0, per_page = activityPageSize } = activity_pagination ?? {};
  return (
    <section>
      <p className="eyebrow">Account history</p>
      <h3>Recent school-record activity</h3>
      <RecordTable
        label="Recent school-record activity"
        columns={columns}
        rows={recent_activity}
        keyOf={({ id }) => id}
        page={page}
        total={total}
        pageSize={per_page}
        busy={busy}
        onPage={onPage}
        empty="No recent school-record changes are recorded."
      />
    </section>
  );
}
