/*
 * Tells a learner how a check-in ended: recorded by the school, or kept on the device until it can
 * be synchronized. One flag of the result picks both the wording and the icon, and the server's or
 * queue's own message is shown below. The dialog has no open state: it is there as long as its
 * parent renders it, and closing it is left to the parent.
 */
import { CircleCheck, CloudUpload } from 'lucide-react';
import { useNavigate } from 'react-router';
import { fullDateLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { formatTimeRange } from '@/app/dates/clockText';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { CheckInResult } from './submitSelfAttendance';
import './CheckInResultDialog.css';

/**
 * The two wordings have the same keys, so the dialog can take either apart in one way. A queued
 * check-in is deliberately not called recorded.
 */
const texts = {
  queued: {
    eyebrow: 'Protected offline attendance',
    title: 'Attendance saved for synchronization',
    note: 'Location proof is encrypted on this device and will be recorded after synchronization.',
  },
  recorded: {
    eyebrow: 'School location verified',
    title: 'Attendance successfully recorded',
    note: 'Precise school location passed. No camera or reviewer approval is required.',
  },
};

export function CheckInResultDialog({ result, onClose }: { result: CheckInResult; onClose: () => void }) {
  const navigate = useNavigate();
  const { period, status, queued, message } = result;
  // The icon below follows the same flag: a queued result must not get the check mark of a
  // recorded one.
  const { eyebrow, title, note } = queued ? texts.queued : texts.recorded;
  const Icon = queued ? CloudUpload : CircleCheck;

  // Closes the dialog as well, since changing the page doesn't by itself clear the result that the
  // parent holds.
  function openAttendance() {
    navigate('/attendance');
    onClose();
  }

  // A period without a date, or with an empty one, is shown under today's date in Manila. The
  // message has the status role, so that screen readers announce it.
  return (
    <ModalDialog
      open
      eyebrow={eyebrow}
      title={title}
      onClose={onClose}
      footer={
        <>
          <Button onClick={openAttendance}>Open attendance</Button>
          <Button variant="primary" onClick={onClose}>
            Done
          </Button>
        </>
      }
    >
      <div className="check-in-result">
        <Icon size={40} strokeWidth={1.5} aria-hidden />
        <div>
          <h3>{period.subject}</h3>
          <p>
            {fullDateLabel(period.attendance_date || manilaDate())} ·{' '}
            {formatTimeRange(period.time_start, period.time_end)}
          </p>
        </div>
      </div>
      <p>
        <strong>{status}</strong> · {note}
      </p>
      <p role="status">{message}</p>
    </ModalDialog>
  );
}
