import { type ReactNode, useState } from 'react';
import { serverIsReached } from '@/app/saving/reached';
import { sendBeforeLeaving } from '@/app/saving/sendBeforeLeaving';
import { useAuth } from '@/app/session/useAuth';
import { mayLeavePage } from '@/app/ui/unsavedPages';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';

const noWayBack = {
  title: 'Sign out without a connection?',
  text:
    'You can only sign in again when the connection is back. Until then nothing can be recorded on this device, ' +
    'attendance included: signing out removes the copies of school records from it.',
  confirmLabel: 'Sign out anyway',
  danger: true,
};

type SignOut = {
  signOut: () => Promise<void>;
  /** The last changes are given a moment to leave. */
  leaving: boolean;
  /** What it asks without a connection; whoever offers the sign-out renders it. */
  question: ReactNode;
};

export function useSignOut(): SignOut {
  const { user, logout } = useAuth();
  const [leaving, setLeaving] = useState(false);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Account' });

  async function signOut() {
    if (leaving || !(await mayLeavePage())) return;
    if (!serverIsReached() && !(await confirmAction(noWayBack))) return;
    setLeaving(true);
    try {
      if (user) await sendBeforeLeaving(user.id);
      await logout();
    } finally {
      setLeaving(false);
    }
  }
  return { signOut, leaving, question: confirmationModal };
}
