/*
 * Shows the waiting account and asks for its approval, both on a press and by a timer that repeats
 * for as long as the page is mounted. Both ways go through the same check, whose busy flag also
 * holds the timer back. The page never navigates: ProtectedRoute replaces it once the user's
 * access_state is no longer pending.
 */
import { Hourglass, LogOut, RefreshCw, ShieldCheck } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import { useSignOut } from '@/app/shell/useSignOut';
import { Badge } from '@/app/ui/Badge';
import { BrandMark } from '@/app/ui/BrandMark';
import { Button } from '@/app/ui/Button';
import { useAuth } from './useAuth';
import './PendingApprovalPage.css';

/**
 * In milliseconds, counted from the end of one check to the start of the next: a check that takes
 * 2 seconds makes the next one start 32 seconds after it did.
 */
const interval = 30_000;

/** All that a Google account sees until the adviser has said whose it is. */
export function PendingApprovalPage() {
  const { user, refreshPendingApproval } = useAuth();
  const { signOut, leaving, question } = useSignOut();
  const [checking, setChecking] = useState(false);
  const [message, setMessage] = useState('');

  const check = useCallback(async () => {
    setChecking(true);
    setMessage('');
    const result = await refreshPendingApproval();
    // A failed check shows its own message; an unapproved answer, or a failure with an empty
    // message, falls back to the waiting text.
    if (result.ok && result.approved) setMessage('Approved. Opening your student account…');
    else setMessage((!result.ok && result.message) || 'Still awaiting adviser approval.');
    setChecking(false);
  }, [refreshPendingApproval]);

  useEffect(() => {
    // No timer runs during a check or while signing out. When checking turns false the effect runs
    // again and starts a full interval, so a press also puts off the next automatic check.
    if (checking || leaving) return;
    const timer = setTimeout(check, interval);
    return () => clearTimeout(timer);
  }, [checking, leaving, check]);

  return (
    <main className="pending-approval">
      <BrandMark />
      <section className="pending-approval__card">
        <Hourglass className="pending-approval__icon" size={32} aria-hidden />
        <Badge tone="success">Google SSO verified</Badge>
        <h1>Waiting for adviser approval</h1>
        <p>
          You are signed in as a Google account, but no learner information or school functionality is
          available yet.
        </p>
        <p className="pending-approval__account">
          <strong>{user?.name || 'Google account'}</strong>
          <span>{user?.email}</span>
        </p>
        <div className="pending-approval__note">
          <ShieldCheck size={20} aria-hidden />
          <div>
            <h2>Your request is protected</h2>
            <p>
              Your assigned adviser will compare the live selfie with the learner identity linked to the LRN.
              Approval automatically changes this session into a Student account.
            </p>
          </div>
        </div>
        <p className="pending-approval__message" role="status">
          {message}
        </p>
        <div className="pending-approval__actions">
          <Button variant="primary" icon={RefreshCw} busy={checking} onClick={check}>
            {checking ? 'Checking…' : 'Check approval status'}
          </Button>
          <Button icon={LogOut} busy={leaving} onClick={signOut}>
            Sign out
          </Button>
        </div>
      </section>
      {question}
    </main>
  );
}
