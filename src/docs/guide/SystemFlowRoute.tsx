import { isAdministrator } from '@/app/access/roles';
import { ProtectedRoute } from '@/app/session/ProtectedRoute';
import { useAuth } from '@/app/session/useAuth';
import { AppShell } from '@/app/shell/AppShell';
import { StatePanel } from '@/app/ui/StatePanel';
import { SystemFlowPage } from './SystemFlowPage';

export function SystemFlowRoute() {
  const { user } = useAuth();
  return (
    <ProtectedRoute loading="Loading the Tavrel system flow">
      <AppShell
        content={
          isAdministrator(user) ? (
            <SystemFlowPage />
          ) : (
            <StatePanel
              type="forbidden"
              wholePage
              title="System flow access is restricted"
              message="The interactive development and module flow is available to Tavrel administrators and superadministrators."
            />
          )
        }
      />
    </ProtectedRoute>
  );
}
