/*
 * Turns the standing of the attendance entries into an icon, a sentence and, at times, a button to
 * send them again.
 */
import { useOnline } from '@/app/http/useOnline';
import type { EditsState } from '@/app/saving/placeEdits';
import { SavingIcon } from '@/app/saving/SavingIcon';
import { useStoredSoon } from '@/app/store';
import { Button } from '@/app/ui/Button';
import type { Attendance } from './useAttendance';

/**
 * Typed as a full record, so a new state without a text fails to compile. The server's own message
 * is added after the refused text alone.
 */
const texts: Record<EditsState, string> = {
  saved: 'All attendance is saved.',
  waiting: 'Saving…',
  saving: 'Saving…',
  queued: 'Kept on this device. It is sent as soon as there is a signal.',
  refused: 'The server did not accept the last entries.',
  unkept: 'This device could not keep the last entries. Keep this page open until they are saved.',
};

/** Whether what was entered has reached the school. */
export function AttendanceState({ attendance }: { attendance: Attendance }) {
  const { state, error } = useStoredSoon(attendance.standing, (standing) => standing);
  // Sending again is offered only with a connection, and only for queued or refused entries; the
  // other states show no button.
  const online = useOnline();
  return (
    <div className="pta-attendance__state">
      <SavingIcon state={state} size={16} />
      <span role="status">
        {texts[state]} {state === 'refused' && error}
      </span>
      {online && (state === 'queued' || state === 'refused') && (
        <Button size="sm" onClick={() => void attendance.sendNow()}>
          Send again
        </Button>
      )}
    </div>
  );
}
