import { ArrowRight } from 'lucide-react';
import { Link } from 'react-router';
import { momentText } from '@/app/dates/clock';
import { Card } from '@/app/ui/Card';
import { OpenableRow } from '@/app/ui/table/OpenableRow';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import type { DashboardDrilldown } from '../drilldown';
import type { RecentActivity } from '../records';

type Props = { activities: readonly RecentActivity[]; onOpen: (drilldown: DashboardDrilldown) => void };

/** What the account itself has changed lately. */
export function RecentActivityPanel({ activities, onOpen }: Props) {
  const allChanges = (
    <Link className="dashboard__more" to="/audit-logs">
      View audit trail <ArrowRight size={15} aria-hidden />
    </Link>
  );
  return (
    <Card eyebrow="My account" title="Recent Tavrel activity" actions={allChanges}>
      <ResponsiveRecordTable aria-label="Recent Tavrel activity">
        <thead>
          <tr>
            <th>Time</th>
            <th>Action</th>
            <th>Details</th>
            <th>Source</th>
          </tr>
        </thead>
        <tbody>
          {activities.map((activity) => {
            const action = activity.action.replaceAll('_', ' ');
            return (
              <OpenableRow
                key={activity.id}
                onOpen={() => onOpen({ kind: 'activity', label: action, activity })}
              >
                <td>{momentText(activity.created_at)}</td>
                <td>{action}</td>
                <td>{activity.details || '—'}</td>
                <td>{activity.client_source || 'api'}</td>
              </OpenableRow>
            );
          })}
        </tbody>
      </ResponsiveRecordTable>
      {activities.length === 0 && <p>No recent Tavrel changes are recorded for this account.</p>}
    </Card>
  );
}
