/*
 * Shows a submission that waits for the server and lets the learner send it again through the run.
 * Progress and errors come from the run's state, the connection from the device, and being offline
 * blocks sending. A way back to the list is drawn only for a refused submission.
 */
import { RefreshCw, Wifi, WifiOff } from 'lucide-react';
import { useOnline } from '@/app/http/useOnline';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { PageHeader } from '@/app/ui/PageHeader';
import type { ExamRun } from './examRun';
import type { Synchronizing } from './examState';

/** The answers are safe on the device, and on their way. */
export function SynchronizationPanel({ run, state }: { run: ExamRun; state: Synchronizing }) {
  // An `error` alone is a warning, as sending may yet succeed; together with `submission.refusal`
  // it is shown as danger.
  const { submission, sending, message, error } = state;
  // One reading decides the icon, its label and whether the button works, so the three agree.
  const isOffline = !useOnline();
  const Sign = isOffline ? WifiOff : Wifi;
  return (
    <div className="exam">
      <PageHeader eyebrow="Tavrel · secure Quillet exam" title={submission.exam.title} />
      <section className="exam__panel" aria-busy={sending}>
        <Sign size={32} role="img" aria-label={isOffline ? 'Offline' : 'Online'} />
        <h2>Score synchronization required</h2>
        {message && <p role="status">{message}</p>}
        {error && <Notice tone={submission.refusal ? 'danger' : 'warning'}>{error}</Notice>}
        <Button
          variant="primary"
          icon={RefreshCw}
          busy={sending}
          disabled={isOffline}
          onClick={() => run.synchronize(submission)}
        >
          {sending ? 'Synchronizing…' : 'Synchronize now'}
        </Button>
        {submission.refusal && (
          <Button disabled={sending} onClick={run.returnToCatalogue}>
            Return to Quillet Courses & Assessments
          </Button>
        )}
        <small>
          Keep Tavrel installed and do not clear its app or browser data until you see the confirmed score.
        </small>
      </section>
    </div>
  );
}
