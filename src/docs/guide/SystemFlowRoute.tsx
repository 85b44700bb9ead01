/*
 * Shows the system flow guide to administrators and a full-page refusal to any other user, judged
 * by the session's user on each render.
 */
import { isAdministrator } from '@/app/access/roles';
import { useAuth } from '@/app/session/useAuth';
import { StatePanel } from '@/app/ui/StatePanel';
import { SystemFlowPage } from './SystemFlowPage';

export function SystemFlowRoute() {
  if (isAdministrator(useAuth().user)) return <SystemFlowPage />;
  return (
    <StatePanel
      type="forbidden"
      wholePage
      title="System flow access is restricted"
      message="The interactive development and module flow is available to Tavrel administrators and superadministrators."
    />
  );
}
