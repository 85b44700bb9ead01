/*
 * Chooses what stands in a protected page's place from the session that useAuth gives: the
 * restoring panel, the sign-in, the approval page or the page itself.
 */
import type { ReactNode } from 'react';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { SavedSessionPanel } from './SavedSessionPanel';
import { ToSignIn } from './ToSignIn';
import { useAuth } from './useAuth';
import './ProtectedRoute.css';

const PendingApprovalPage = lazyScreen(() =>
  import('./PendingApprovalPage').then((file) => file.PendingApprovalPage),
);

type Props = {
  /** What is said while the session is restored. */
  loading?: string;
  children: ReactNode;
};

/** Stands before every page that needs a signed-in user. */
export function ProtectedRoute({ loading, children }: Props) {
  const { ready, authenticated, user } = useAuth();

  // Must come before the test of authenticated: during restoration there may be no user yet, and a
  // reload would lead to the sign-in despite a saved session.
  if (!ready) {
    return (
      <main className="session-panel">
        <SavedSessionPanel loading={loading} failed="Your saved session could not be restored" />
      </main>
    );
  }
  if (!authenticated) return <ToSignIn />;
  if (user?.access_state === 'pending_approval') return <PendingApprovalPage />;
  return children;
}
