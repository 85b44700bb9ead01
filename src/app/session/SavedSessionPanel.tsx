import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { useAuth } from './useAuth';
import { useLeaving } from './useLeaving';

type Props = {
  /** What is said while the session is restored. */
  loading?: string;
  failed: string;
};

/** Stands in for a page until the saved session is taken up again. Whoever can't wait for that signs in anew. */
export function SavedSessionPanel({ loading, failed }: Props) {
  const { initializationError, retryInitialization } = useAuth();
  const { signOut, leaving, question } = useLeaving();
  if (!initializationError) return <StatePanel title={loading} />;
  return (
    <StatePanel type="error" title={failed} message={initializationError} onRetry={retryInitialization}>
      <Button variant="quiet" busy={leaving} onClick={signOut}>
        Sign in again
      </Button>
      {question}
    </StatePanel>
  );
}
