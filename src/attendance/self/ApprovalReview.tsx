import { UserCheck } from 'lucide-react';
import { useEffect, useState } from 'react';
import { monthDayLabel } from '@/app/dates/calendarDates';
import { manilaDate, manilaTime } from '@/app/dates/clock';
import { formatClockTime, formatTimeRange } from '@/app/dates/clockText';
import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { useRest } from '@/app/ui/useRest';
import { useSelfOpening } from '@/app/ui/whenQuiet';
import type { AttendanceApproval } from './api';
import { useApprovals } from './useApprovals';
import './ApprovalReview.css';

const seenBy = (userId: number) => `nimbra.attendance.approvals.seen.${userId}`;

/** The class whose learners have checked in. */
const lessonOf = ({ section, period, requested_at }: AttendanceApproval) =>
  `${section.name} ${manilaDate(new Date(requested_at))} ${period.time_start}`;

/** A request left from another day says which. */
function requestTime(requestedAt: string): string {
  const moment = new Date(requestedAt);
  const date = manilaDate(moment);
  const time = formatClockTime(manilaTime(moment));
  return date === manilaDate() ? time : `${time}, ${monthDayLabel(date)}`;
}

function titleOf(count: number): string {
  if (count === 0) return 'No learner confirmation left';
  return count === 1 ? 'Review learner confirmation' : `${count} learner confirmations`;
}

/** Shows reviewers the learners whose check-in waits for them. */
export function ApprovalReview({ userId, every }: { userId: number; every: number }) {
  const seenKey = seenBy(userId);
  const { approvals, busy, outcome, review, clearOutcome } = useApprovals(every);
  /** It comes up once for each class: forty learners check in one after the other. */
  const [seen, setSeen] = useState<string[]>(() => readJson(pageStorage('session'), seenKey) ?? []);
  const count = approvals.length;
  const unseen = [...new Set(approvals.map(lessonOf))].filter((lesson) => !seen.includes(lesson));
  // On a phone the dialog would cover all that one is doing: there it waits to be asked for.
  const comesByItself = !useMediaQuery('phone');
  // What the last review brought can still be read when it has emptied the list.
  const isPossible = count > 0 || outcome !== null;
  const [open, setOpen] = useSelfOpening(unseen.length > 0 && comesByItself, isPossible, 'later');

  useEffect(() => {
    if (!open || unseen.length === 0) return;
    const all = [...seen, ...unseen];
    setSeen(all);
    // A reload is no reason to ask again.
    writeStorageSafely(pageStorage('session'), seenKey, JSON.stringify(all));
  }, [open, seen, unseen, seenKey]);

  // The next learner moves up under the hand, and "Approve all" with them.
  useRest(open && count);

  function close() {
    setOpen(false);
    clearOutcome();
  }

  return (
    <>
      {count > 0 && (
        <Button size="sm" icon={UserCheck} className="approval-chip" onClick={() => setOpen(true)}>
          <span>
            <strong>{count}</strong>
            <span className="approval-chip__subject"> attendance</span>
            <span className="approval-chip__words"> approval{count !== 1 && 's'}</span>
          </span>
        </Button>
      )}
      <ModalDialog
        open={open}
        size="lg"
        eyebrow="Attendance approval"
        title={titleOf(count)}
        onClose={close}
        footer={
          <>
            {count > 1 && (
              <Button disabled={busy} onClick={() => void review(approvals, 'approve')}>
                Approve all
              </Button>
            )}
            <Button onClick={close}>Close</Button>
          </>
        }
      >
        {outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
        {count > 0 && (
          <ul className="approvals">
            {approvals.map((request) => (
              <Approval
                key={request.id}
                request={request}
                busy={busy}
                onReview={(decision) => void review([request], decision)}
              />
            ))}
          </ul>
        )}
      </ModalDialog>
    </>
  );
}

type ApprovalProps = {
  request: AttendanceApproval;
  busy: boolean;
  onReview: (decision: 'approve' | 'reject') => void;
};

function Approval({ request, busy, onReview }: ApprovalProps) {
  const { student, section, period, requested_status, submission_source, requested_at } = request;
  const sent = submission_source === 'offline' ? 'offline at' : 'submitted';
  return (
    <li className="approvals__request">
      <div className="approvals__text">
        <h3>{student.name}</h3>
        <p>
          {section.name} · {formatTimeRange(period.time_start, period.time_end)}
        </p>
        <p>
          {period.subject} · <strong>{requested_status.replaceAll('_', ' ')}</strong> · {sent}{' '}
          {requestTime(requested_at)}
        </p>
      </div>
      <div className="approvals__actions">
        <Button disabled={busy} aria-label={`Reject ${student.name}`} onClick={() => onReview('reject')}>
          Reject
        </Button>
        <Button
          variant="primary"
          disabled={busy}
          aria-label={`Approve ${student.name}`}
          onClick={() => onReview('approve')}
        >
          Approve
        </Button>
      </div>
    </li>
  );
}
