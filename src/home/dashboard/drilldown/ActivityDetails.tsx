/*
 * Shows when an activity took place, where it came from and its details; an empty source reads
 * "api", and empty details get a note.
 */
import { momentText } from '@/app/dates/clock';
import { FactList } from '@/app/ui/FactList';
import type { RecentActivity } from '../records';

export function ActivityDetails({ activity }: { activity: RecentActivity }) {
  return (
    <>
      <FactList
        facts={[
          ['Date and time', momentText(activity.created_at)],
          ['Source', activity.client_source || 'api'],
        ]}
      />
      <FactList facts={[['Details', activity.details || 'No additional details']]} />
    </>
  );
}
