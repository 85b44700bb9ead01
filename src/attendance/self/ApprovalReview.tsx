/*
 * Shows reviewers a button with the number of waiting check-ins and a dialog in which to approve
 * or reject them. The requests, their busy state and the outcomes come from one hook; the dialog
 * passes decisions back to it, one request at a time or all that wait. Which classes have already
 * brought the dialog up is kept in session storage for each user. The list holds its rows still
 * while it is open, so the count in the title can be lower than the number of rows.
 */
import { UserCheck } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { monthDayLabel } from '@/app/dates/calendarDates';
import { manilaDate, manilaTime } from '@/app/dates/clock';
import { formatClockTime, formatTimeRange } from '@/app/dates/clockText';
import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { useHeldRows } from '@/app/ui/table/useHeldRows';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { useSelfOpening } from '@/app/ui/whenQuiet';
import type { AttendanceApproval, ReviewDecision } from './api';
import { useApprovals } from './useApprovals';
import './ApprovalReview.css';

/**
 * The user id keeps accounts that share a browser tab from hiding each other's classes.
 */
const seenBy = (userId: number) => `nimbra.attendance.approvals.seen.${userId}`;

/** The class whose learners have checked in. */
const lessonOf = ({ section, period, requested_at }: AttendanceApproval) =>
  `${section.name} ${manilaDate(new Date(requested_at))} ${period.time_start}`;

/** A request left from another day says which. */
function requestTime(requestedAt: string): string {
  // Both the day and the time are taken in Manila, whatever zone the device is in. A request of 5
  // October, 07:31, shows only its time on that day; on 6 October the label of its date follows
  // after a comma.
  const moment = new Date(requestedAt);
  const date = manilaDate(moment);
  const time = formatClockTime(manilaTime(moment));
  return date === manilaDate() ? time : `${time}, ${monthDayLabel(date)}`;
}

/**
 * Zero is a real case: the dialog stays open after the last request is decided, with its held rows
 * still in view.
 */
function titleOf(count: number): string {
  if (count === 0) return 'No learner confirmation left';
  return count === 1 ? 'Review learner confirmation' : `${count} learner confirmations`;
}

/** Shows reviewers the learners whose check-in waits for them. */
export function ApprovalReview({ userId, every }: { userId: number; every: number }) {
  const seenKey = seenBy(userId);
  const { approvals, busy, outcomes, review, clearOutcomes } = useApprovals(every);
  /** It comes up once for each class: forty learners check in one after the other. */
  const [seen, setSeen] = useState<string[]>(() => readJson(pageStorage('session'), seenKey) ?? []);
  // Counts what the server still lists, not the held rows; at zero the button disappears, but an
  // open dialog doesn't.
  const count = approvals.length;
  // Leaves out requests whose decision is under way, so that “Approve all” doesn't send them a
  // second time. The button needs at least two, since a single one has its own.
  const waiting = approvals.filter(({ id }) => !busy.has(id));
  // The set folds learners of one class into one entry: forty check-ins for Narra on one date at
  // 07:30 give one key. A different section, date or starting time counts as a new class.
  const unseen = [...new Set(approvals.map(lessonOf))].filter((lesson) => !seen.includes(lesson));
  // On a phone the dialog would cover all that one is doing: there it waits to be asked for.
  const comesByItself = !useMediaQuery('phone');
  // The hook is told to open only for an unseen class and not on a phone. The button opens the
  // dialog in either case through setOpen.
  const [open, setOpen] = useSelfOpening(unseen.length > 0 && comesByItself, true, 'later');

  // Marks classes as seen once the dialog is open, no matter whether it opened by itself or by the
  // button; a class that turns up while it is open is marked too. The list of unseen classes is a
  // new array on each render, so the effect runs often: storing them in seen empties that list,
  // and the early return then ends the cycle.
  useEffect(() => {
    if (!open || unseen.length === 0) return;
    const all = [...seen, ...unseen];
    setSeen(all);
    // A reload is no reason to ask again.
    writeStorageSafely(pageStorage('session'), seenKey, JSON.stringify(all));
  }, [open, seen, unseen, seenKey]);

  // Outcomes are dropped on closing, or the next opening would begin with messages about earlier
  // decisions.
  function close() {
    setOpen(false);
    clearOutcomes();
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
        className="approvals-dialog"
        eyebrow="Attendance approval"
        title={titleOf(count)}
        onClose={close}
        footer={
          <>
            <div className="approvals-dialog__outcomes">
              {outcomes.map(({ press, text, failed }) => (
                <Notice key={press} tone={failed ? 'danger' : 'success'}>
                  {text}
                </Notice>
              ))}
            </div>
            <Button disabled={waiting.length < 2} onClick={() => void review(waiting, 'approve')}>
              Approve all
            </Button>
            <Button onClick={close}>Close</Button>
          </>
        }
      >
        <Approvals approvals={approvals} busy={busy} onReview={review} />
      </ModalDialog>
    </>
  );
}

/**
 * Taken from the hook's own return type, so that the list follows when the shape of its requests
 * or busy ids changes.
 */
type Props = Pick<ReturnType<typeof useApprovals>, 'approvals' | 'busy'> & {
  onReview: (requests: AttendanceApproval[], decision: ReviewDecision) => void;
};

/** While the dialog is open, nobody moves in it. */
function Approvals({ approvals, busy, onReview }: Props) {
  // Rows are matched by request id. One that has left the approvals stays in its place and comes
  // back with a gone text, which keeps the buttons below it from sliding under the pointer.
  const { rows } = useHeldRows(
    { data: approvals, isUnasked: true },
    { rows: approvals, keyOf: ({ id }) => id },
  );
  return (
    <ul className="approvals">
      {rows.map(({ row, gone }) => (
        <Approval
          key={row.id}
          request={row}
          gone={gone}
          busy={busy.has(row.id)}
          onReview={(decision) => onReview([row], decision)}
        />
      ))}
    </ul>
  );
}

/**
 * The gone text is set only for a row that is no longer among the approvals; it ends up in a data
 * attribute on the actions.
 */
type ApprovalProps = {
  request: AttendanceApproval;
  gone?: string;
  busy: boolean;
  onReview: (decision: ReviewDecision) => void;
};

function Approval({ request, gone, busy, onReview }: ApprovalProps) {
  const { student, section, period, requested_status, submission_source, requested_at } = request;
  // Only an offline submission is named as such; a missing or other source reads “submitted”.
  const sent = submission_source === 'offline' ? 'offline at' : 'submitted';
  const item = useRef<HTMLLIElement>(null);
  // Focus moves to the list item before the decision goes out, because a disabled or removed
  // button would lose it. The item's tabIndex of -1 lets it take focus from code without becoming
  // a tab stop.
  function decide(decision: ReviewDecision) {
    // Its buttons go: the keyboard goes on from here.
    item.current?.focus({ preventScroll: true });
    onReview(decision);
  }
  // The learner's name is in the label of each button, since “Approve” alone would sound the same
  // in all rows.
  return (
    <li className="approvals__request" ref={item} tabIndex={-1}>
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
      <div className="approvals__actions" data-gone={gone}>
        <Button disabled={busy} aria-label={`Reject ${student.name}`} onClick={() => decide('reject')}>
          Reject
        </Button>
        <Button
          variant="primary"
          disabled={busy}
          aria-label={`Approve ${student.name}`}
          onClick={() => decide('approve')}
        >
          Approve
        </Button>
      </div>
    </li>
  );
}
