import { useState } from 'react';
import { sendBeforeLeaving } from '@/app/saving/sendBeforeLeaving';
import { useAuth } from '@/app/session/useAuth';
import { mayLeavePage } from '@/app/ui/unsavedPages';

/** Ends the session, after the last changes have had a moment to leave; `leaving` while that takes its time. */
export function useSignOut(): { signOut: () => Promise<void>; leaving: boolean } {
  const { user, logout } = useAuth();
  const [leaving, setLeaving] = useState(false);

  async function signOut() {
    if (leaving || !(await mayLeavePage())) return;
    setLeaving(true);
    try {
      if (user) await sendBeforeLeaving(user.id);
      await logout();
    } finally {
      setLeaving(false);
    }
  }
  return { signOut, leaving };
}
