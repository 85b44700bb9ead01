/*
 * Shows the account's recent changes in a table, with a link to the full audit trail. The columns
 * are fixed, the rows keep the order they come in, and opening one passes the whole activity to
 * the caller.
 */
import { ArrowRight } from 'lucide-react';
import { Link } from 'react-router';
import { momentText } from '@/app/dates/clock';
import { Card } from '@/app/ui/Card';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import type { DashboardDrilldown } from '../drilldown';
import type { RecentActivity } from '../records';

type Props = { activities: readonly RecentActivity[]; onOpen: (drilldown: DashboardDrilldown) => void };

/**
 * Serves both the column and the drilldown label, so the two read alike: grade_sheet_updated
 * becomes grade sheet updated.
 */
const actionOf = ({ action }: RecentActivity) => action.replaceAll('_', ' ');

/**
 * The fallbacks replace empty texts as well as null ones: missing details become a dash, a missing
 * source becomes api.
 */
const columns: RecordColumn<RecentActivity>[] = [
  { label: 'Time', cell: ({ created_at }) => momentText(created_at) },
  { label: 'Action', cell: actionOf },
  { label: 'Details', cell: ({ details }) => details || '—' },
  { label: 'Source', cell: ({ client_source }) => client_source || 'api' },
];

/** What the account itself has changed lately. */
export function RecentActivityPanel({ activities, onOpen }: Props) {
  const allChanges = (
    <Link className="dashboard__more" to="/audit-logs">
      View audit trail <ArrowRight size={15} aria-hidden />
    </Link>
  );
  return (
    <Card eyebrow="My account" title="Recent Tavrel activity" actions={allChanges}>
      <RecordTable
        label="Recent Tavrel activity"
        columns={columns}
        rows={activities}
        keyOf={({ id }) => id}
        onOpen={(activity) => onOpen({ kind: 'activity', label: actionOf(activity), activity })}
        empty={{ title: 'No recent Tavrel changes are recorded for this account.' }}
      />
    </Card>
  );
}
