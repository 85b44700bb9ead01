import { StatePanel } from '@/app/ui/StatePanel';

type Props = { schoolId?: number; schoolYearId?: number };

/** The signed-in learner's family; no family record can be linked yet. */
export function OwnFamilyTree(_: Props) {
  return <StatePanel type="empty" compact title="No linked family record" />;
}
