import { useState } from 'react';
import { isDayKnown } from '@/app/dates/clock';
import { announce } from '@/app/events';
import { noteFailure } from '@/app/http/lostAnswers';
import { describeRequestError } from '@/app/http/reply';
import { deviceIsOffline } from '@/app/http/retryable';
import { useAfterStart } from '@/app/http/useAfterStart';
import { useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';
import { readOutboxInTime } from '@/app/saving/outbox';
import { getSelfAttendance, type SelfAttendancePeriod, type SelfAttendanceStatus } from './api';
import { isDismissed, isOver, periodToOffer, rememberDismissed } from './checkInPeriods';
import { createPromptKeeper, readAttendancePrompts } from './keptPeriods';
import { type CheckInResult, submitSelfAttendance } from './submitSelfAttendance';

/** What the learner is asked about; nothing when there is no period. */
type Offer = Pick<SelfAttendanceStatus, 'periods'> & {
  period: SelfAttendancePeriod | null;
  offline: boolean;
};

const nothing: Offer = { period: null, offline: false };

type Keep = ReturnType<typeof createPromptKeeper>;

/** Fails when it can't be known what is open; then the present offer stays. */
async function findOffer(userId: number, keep: Keep): Promise<Offer> {
  const offline = deviceIsOffline();
  // The period kept for another day must not be taken for today's.
  if (offline && !isDayKnown()) return nothing;
  const status = offline ? await readAttendancePrompts(userId) : await getSelfAttendance();
  if (!status) throw new Error('No periods are kept for today.');
  if (!offline) void keep(status);
  // A check-in that waits there is not asked for again.
  await readOutboxInTime();
  return { period: periodToOffer(userId, status, { offline }), offline, periods: status.periods };
}

export function useCheckInPrompt(userId: number) {
  const [keep] = useState(() => createPromptKeeper(userId));
  const found = useLoad(() => findOffer(userId, keep), [userId], { enabled: useAfterStart() });
  usePoll(found, { every: 15_000, events: ['nimbra:attendance:changed'], alsoOffline: true });
  /** The offer that is being answered: it stays as it is until that is done. */
  const [sending, setSending] = useState<Offer | null>(null);
  const [failure, setFailure] = useState<{ scheduleId: number; text: string } | null>(null);
  const [result, setResult] = useState<CheckInResult | null>(null);
  const last = found.data ?? nothing;
  // While the school can't be asked, the last offer stays; for a class that is over, it would refuse the check-in.
  const offer = sending ?? (!failure && last.period && isOver(last.period, last.periods) ? nothing : last);
  const { period } = offer;

  async function submit() {
    if (!period || sending) return;
    // A failed try has stayed open to be read.
    if (failure && isOver(period, offer.periods)) return dismiss();
    setSending(offer);
    setFailure(null);
    try {
      setResult(await submitSelfAttendance(userId, period));
      found.setData(nothing);
      announce('nimbra:attendance:changed');
    } catch (error) {
      noteFailure('check-in', error);
      if (isDismissed(userId, period)) return;
      found.setData(offer);
      setFailure({ scheduleId: period.class_schedule_id, text: describeRequestError(error) });
    } finally {
      setSending(null);
    }
  }

  function dismiss() {
    if (period) rememberDismissed(userId, period);
    setFailure(null);
    setSending(null);
    found.setData(nothing);
  }

  return {
    offer,
    busy: sending !== null,
    problem: failure && failure.scheduleId === period?.class_schedule_id ? failure.text : '',
    result,
    submit,
    dismiss,
    closeResult: () => setResult(null),
  };
}
