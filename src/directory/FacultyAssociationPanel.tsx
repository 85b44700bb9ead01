import { StatePanel } from '@/app/ui/StatePanel';

type Props = { schoolYearId?: number };

/** The officers of the teachers' association; none can be published yet. */
export function FacultyAssociationPanel(_: Props) {
  return <StatePanel type="empty" compact title="No organization chart published yet" />;
}
