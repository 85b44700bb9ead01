/*
 * Offers a learner the current period in a dialog and, on consent, sends the check-in with the
 * device's location. The hook holds the offer, the progress, the problem and the result; this
 * component only decides which dialog they lead to. A result takes precedence over the offer, and
 * without an open period nothing is rendered.
 */
import { MapPinCheck } from 'lucide-react';
import { formatTimeRange } from '@/app/dates/clockText';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { useSelfOpening } from '@/app/ui/whenQuiet';
import { CheckInResultDialog } from './CheckInResultDialog';
import { selfCheckInStatus } from './checkInPeriods';
import { useCheckInPrompt } from './useCheckInPrompt';

/** Asks a learner to check in while a period is open for it. */
export function CheckInPrompt({ userId }: { userId: number }) {
  // Kept whole as well as taken apart, because its actions are called on it below.
  const prompt = useCheckInPrompt(userId);
  const { offer, busy, problem, result } = prompt;
  const { period, offline } = offer;
  // Asks to open as soon as there is a period. Like the other hooks it stands before the early
  // returns, as React needs the same hooks in each render.
  const [open] = useSelfOpening(period !== null);
  // Checked before the period: the outcome must still be shown when the offer has none left after
  // the check-in.
  if (result) return <CheckInResultDialog result={result} onClose={prompt.closeResult} />;
  // A period alone isn't enough, since the opening may come later than the offer. Past this line
  // the period is known not to be null.
  if (!period || !open) return null;
  const { time_start, time_end, subject, teacher, room } = period;
  // Closing the dialog and “Not now” do the same. A problem is shown inside the open dialog, so
  // the learner can press again from there.
  return (
    <ModalDialog
      open
      eyebrow={offline ? 'Offline scheduled period' : 'Current scheduled period'}
      title="Take attendance using location"
      onClose={prompt.dismiss}
      footer={
        <>
          <Button onClick={prompt.dismiss}>Not now</Button>
          <Button variant="primary" icon={MapPinCheck} busy={busy} onClick={() => void prompt.submit()}>
            {busy ? 'Verifying location…' : 'Verify school location'}
          </Button>
        </>
      }
    >
      <div>
        <h3>
          {formatTimeRange(time_start, time_end)} · {subject}
        </h3>
        <p>
          Subject teacher: {teacher || 'Assigned teacher'}
          {room && ` · ${room}`}
        </p>
      </div>
      <p>
        Current result: <strong>{selfCheckInStatus(period)}</strong>. Present is from 5 minutes before through
        10 minutes after; 11–19 minutes is Late; 20 minutes onward is Absent. Precise school-location
        verification records attendance immediately without camera verification or reviewer approval.
      </p>
      {problem && <Notice tone="danger">{problem}</Notice>}
    </ModalDialog>
  );
}
