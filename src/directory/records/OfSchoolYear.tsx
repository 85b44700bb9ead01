import { Outlet } from 'react-router';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useWorkspace } from '@/app/shell/workspace';

/** With another school or year the page starts anew: nothing that is open or typed belongs to it. */
export function OfSchoolYear() {
  const workspace = useWorkspace();
  return <Outlet key={scopeIdentity(workspace.nimbraContext)} context={workspace} />;
}
