import { type ReactNode, useState } from 'react';
import { mayPass } from '@/app/http/retryable';
import { RequestError } from '@/app/http/send';
import { withTimeout } from '@/app/push/withTimeout';
import { serverIsReached } from '@/app/saving/reached';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { getAccount } from './api';
import { useAuth } from './useAuth';

const noWayBack = {
  title: 'Sign out without a connection?',
  text:
    'You can only sign in again when the connection is back. Until then nothing can be recorded on this device, ' +
    'attendance included: signing out removes the copies of school records from it.',
  confirmLabel: 'Sign out anyway',
  danger: true,
};

/** Wi-Fi without internet looks like a connection until something is asked for. */
async function serverAnswers(): Promise<boolean> {
  if (!serverIsReached()) return false;
  try {
    await withTimeout(getAccount(), 'The server does not answer.', 4_000);
    return true;
  } catch (failure) {
    return failure instanceof RequestError && !mayPass(failure);
  }
}

export type Leaving = {
  signOut: () => Promise<void>;
  leaving: boolean;
  /** What it asks without a connection; whoever offers the sign-out renders it. */
  question: ReactNode;
};

/** Ends the session, after `finish`. Without a connection, which is the only way back in, it asks first. */
export function useLeaving(finish?: () => Promise<void>): Leaving {
  const { logout } = useAuth();
  const [leaving, setLeaving] = useState(false);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Account' });

  async function signOut() {
    if (leaving) return;
    setLeaving(true);
    try {
      if (!(await serverAnswers()) && !(await confirmAction(noWayBack))) return;
      await finish?.();
      await logout();
    } finally {
      setLeaving(false);
    }
  }
  return { signOut, leaving, question: confirmationModal };
}
