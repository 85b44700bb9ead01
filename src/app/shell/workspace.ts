import { useOutletContext } from 'react-router';
import type { AccessFlags, SchoolContext } from '@/app/access/types';

/** What the shell hands every routed page. */
export type WorkspaceContext = { nimbraContext: SchoolContext; access: AccessFlags };

export function useWorkspace(): WorkspaceContext {
  return useOutletContext<WorkspaceContext>();
}
