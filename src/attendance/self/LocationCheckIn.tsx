/*
 * Shows the state of a learner's check-in for one period and lets them make it from the device's
 * position. The loaded status drives the card: it supplies the heading and text and decides
 * whether the action is a badge, a check-in button or a reload button. A check-in finds the
 * position, posts it with the period's id, remembers the submission on this device and then
 * announces the change. Nothing here edits the loaded status, so the card moves on only when a
 * status is loaded again.
 */
import { MapPinCheck, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { isDayKnown, wrongClockText } from '@/app/dates/clock';
import { useToday } from '@/app/dates/useToday';
import { noteFailure } from '@/app/http/lostAnswers';
import { describeRequestError, ShownError } from '@/app/http/reply';
import { deviceIsOffline } from '@/app/http/retryable';
import { noteSearch } from '@/app/http/underWay';
import { useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';
import { useAuth } from '@/app/session/useAuth';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { type Message, MessageModal } from '@/app/ui/MessageModal';
import { Notice } from '@/app/ui/Notice';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { captureDeviceLocation } from '../deviceLocation';
import { getSelfAttendance, postSelfAttendance } from './api';
import { cardHeading, cardText, settledLabel } from './checkInCard';
import { rememberSubmitted } from './checkInPeriods';

type Props = {
  isBeadle?: boolean;
  /** The period selected on the page, for a beadle to check in for; undefined until the page knows it. */
  selectedClassScheduleId?: number | null;
};

/** A learner's own check-in, proved by the device's location. */
export function LocationCheckIn({ isBeadle = false, selectedClassScheduleId }: Props) {
  const userId = useAuth().user?.id ?? 0;
  // Three states count here. Undefined means a beadle's page has not settled on a period, and
  // loading stays disabled. Null, which an ordinary learner has, loads without an id. A number
  // asks for that very period.
  const scheduleId = isBeadle ? selectedClassScheduleId : null;
  const [today] = useToday();
  const current = useLoad(
    async () => {
      // Thrown before the request is made, so the learner gets a sentence written for this case,
      // and a device whose day is not known gets the clock text instead.
      if (deviceIsOffline())
        throw new ShownError(
          isDayKnown() ? 'Connect to the internet to confirm your attendance.' : wrongClockText,
        );
      return getSelfAttendance(scheduleId ? { class_schedule_id: scheduleId } : {});
    },
    // On a page left open over night, yesterday's check-in would stand there as done for as long as no reply comes.
    [scheduleId, today],
    { enabled: scheduleId !== undefined },
  );
  usePoll(current, { every: 30_000, events: ['nimbra:attendance:changed'], alsoOffline: true });
  const [busy, setBusy] = useState(false);
  const [message, setMessage] = useState<Message | null>(null);
  const { data: status, loading, error } = current;
  const settled = settledLabel(status);

  async function checkIn() {
    // Taken once at the start: a poll may bring another status while the position is being found,
    // and the same period must be both posted and remembered.
    const period = status?.period;
    if (!period || busy) return;
    setBusy(true);
    try {
      // Awaited before the post, so a failed position search goes to the catch and nothing is
      // sent.
      const location = await noteSearch(captureDeviceLocation({ force: true }));
      const { data: reply } = await postSelfAttendance({
        class_schedule_id: period.class_schedule_id,
        location,
      });
      // Reached only after the post has succeeded, so a failed check-in leaves no trace that would
      // keep the learner from being asked again.
      rememberSubmitted(userId, period);
      const text = reply?.message || 'Verified attendance recorded.';
      setMessage({ text, type: 'success', title: 'Attendance recorded' });
      broadcastAttendanceChanged();
    } catch (failure) {
      noteFailure('check-in', failure);
      const text = describeRequestError(failure);
      setMessage({ text, type: 'error', title: 'Attendance could not be recorded' });
    } finally {
      setBusy(false);
    }
  }

  function action() {
    // Checked before `eligible`, because both can hold at once: an eligible period with a pending
    // request shows "Finishing verification" and offers no second check-in.
    if (settled) return <Badge tone="info">{settled}</Badge>;
    if (status?.eligible) {
      return (
        <Button
          variant="primary"
          icon={MapPinCheck}
          busy={busy}
          disabled={deviceIsOffline()}
          onClick={() => void checkIn()}
        >
          {busy ? 'Verifying location…' : 'Take attendance using location'}
        </Button>
      );
    }
    return (
      <Button icon={RefreshCw} busy={loading} onClick={() => void current.reload()}>
        {loading ? 'Checking…' : isBeadle ? 'Check selected period' : 'Check current period'}
      </Button>
    );
  }

  // A load error is shown only while no settled label applies; beside "Already recorded" it would
  // give the learner nothing to act on.
  return (
    <Card
      className="location-check-in"
      eyebrow="Location-verified student attendance"
      title={cardHeading(status, isBeadle)}
      actions={action()}
    >
      <p>{cardText(status)}</p>
      {error && !settled && <Notice tone="warning">{error}</Notice>}
      <MessageModal message={message} eyebrow="My Attendance" onClose={() => setMessage(null)} />
    </Card>
  );
}
