import { useState } from 'react';
import { settleUnsavedWork } from '@/app/saving/unsavedWork';
import { useAuth } from '@/app/session/useAuth';

/** Ends the session, after the last changes have been saved; `leaving` while that takes its time. */
export function useSignOut(): { signOut: () => Promise<void>; leaving: boolean } {
  const { logout } = useAuth();
  const [leaving, setLeaving] = useState(false);

  async function signOut() {
    if (leaving) return;
    setLeaving(true);
    try {
      if (await settleUnsavedWork()) await logout();
    } finally {
      setLeaving(false);
    }
  }
  return { signOut, leaving };
}
