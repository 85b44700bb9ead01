import type { ReactNode } from 'react';
import { useLocation } from 'react-router';
import { ProtectedRoute } from '@/app/session/ProtectedRoute';
import { useAuth } from '@/app/session/useAuth';
import { useLate } from '@/app/ui/useLate';
import { lazyScreen } from './lazyScreen';

export const loadShell = () => import('@/app/shell/AppShell').then((file) => file.AppShell);
const AppShell = lazyScreen(loadShell);

type Props = {
  /** What is said while the session is restored. */
  loading?: string;
  /** In place of the routed page. */
  content?: ReactNode;
  /** The same for everyone who can't have the workspace around it, or not soon. */
  alone?: ReactNode;
};

/** The element of all routes with the workspace around them: from one to another, the workspace stays as it is. */
export function WorkspaceRoute({ loading, content, alone }: Props) {
  const { ready, authenticated, user, initializationError } = useAuth();
  const isLate = useLate(!ready, useLocation().pathname);
  const isMember = authenticated && user?.access_state !== 'pending_approval';
  if (alone && (isLate || (!isMember && (ready || initializationError)))) return alone;
  return (
    <ProtectedRoute loading={loading}>
      <AppShell content={content} withoutContext={alone} />
    </ProtectedRoute>
  );
}
