/*
 * Supplies the texts around the daily roster: which period it belongs to, whether the class or day
 * may be a surprise, and what limits marking. The period line and the day notices are drawn purely
 * from the roster they are given. The notice on place and date works from the whole page object
 * and remembers the last known right to edit, so it can stay put between rosters.
 */
import { useRef } from 'react';
import { longDateLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { formatClockTime, formatTimeRange } from '@/app/dates/clockText';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { useRest } from '@/app/ui/useRest';
import { strayLinkText } from '@/directory/useStrayLink';
import type { DailyRoster } from '../dailyRoster';
import type { DailyAttendance } from './dailyAttendance';

/**
 * Leaves the learners out, so these notices can't come to depend on single marks.
 */
type Roster = Omit<DailyRoster, 'students'>;

/** Which period the roster is for. */
export function PeriodLine({ roster }: { roster: Roster }) {
  const { selected_schedule: period } = roster;
  if (!period) return null;
  // Term falls back to the roster's only when the period has none (null or undefined), whereas an
  // empty teacher or room text also gets its "not assigned" wording. An empty day or time is
  // dropped by the filter, so no stray dot is left between the parts.
  const details = [
    `Term ${period.term ?? roster.term}`,
    period.day,
    formatTimeRange(period.time_start, period.time_end),
    period.teacher || 'Teacher not assigned',
    period.room || 'Room not assigned',
  ];
  return (
    <>
      <h2>{period.subject_name}</h2> {details.filter(Boolean).join(' · ')}
    </>
  );
}

/** That this is another class or day than a link or an old page makes one think; in one line, as the list needs the room. */
export function PlaceNotice({ page }: { page: DailyAttendance }) {
  const { selection, isStray, choose } = page;
  const { school_year } = useWorkspace().nimbraContext;
  // While the next roster loads, the line stays: nothing moves under the hand.
  const mayMark = useRef(false);
  // Updated only when a roster is there. Without the ref, canEdit could change during loading and
  // the line would vanish and return, shifting the list below.
  if (page.roster.data) mayMark.current = page.canEdit;
  // Compares the dates as text, which works because year, month and day stand in that order with
  // leading zeros: "2025-03-09" sorts before "2025-03-10". A past day is pointed out only to
  // someone who could mark it by mistake.
  const isPast = selection.view === 'day' && mayMark.current && selection.date < manilaDate();
  // A hook, so it has to run before the early return below, also when there is nothing to show.
  useRest(isPast);
  if (!isStray && !isPast) return null;
  return (
    <Notice tone="warning" screenOnly>
      {isStray && strayLinkText}{' '}
      {isPast && (
        <>
          This is {longDateLabel(selection.date)}, not today.{' '}
          {/* The classes of an earlier year don't meet today. */}
          {school_year?.is_current !== false && (
            <Button size="sm" onClick={() => void choose({ date: manilaDate() })}>
              Show today
            </Button>
          )}
        </>
      )}
    </Notice>
  );
}

/** What stands in the way of marking, or must be known for it. */
export function DayNotices({ roster, canEdit }: { roster: Roster; canEdit: boolean }) {
  const { selected_schedule: period, geofence, school_day, recording_opens_at } = roster;
  const title = school_day?.event_title;
  const session = school_day?.class_session;
  // Only an explicit false closes the day; a roster without the field counts as open.
  const closed = roster.is_class_day === false;
  // The notices are independent and several can show together, except the opening time: it gives
  // way on a closed day, for a future date and once marking is allowed. Its time is cut from
  // characters 11 to 15 of the timestamp, so "2025-03-10T07:25:00" gives "07:25", with no change
  // of time zone.
  return (
    <>
      {roster.taken_in_other_function && (
        <Notice>
          Another of your functions may take attendance. To switch, press your picture or initials at the top
          right.
        </Notice>
      )}
      {geofence?.required && (
        <Notice title="Location verification required for beadle attendance">
          GPS must place this device within {geofence.radius_meters} m of {geofence.school_name}, with
          accuracy of {geofence.max_accuracy_meters} m or better.
        </Notice>
      )}
      {closed && (
        <Notice tone="warning">
          Attendance is closed
          {title ? ` for ${title}` : ' because the School Calendar marks this as a no-class day'}. No PALC
          mark or selfie check-in is required.
        </Notice>
      )}
      {(session === 'morning' || session === 'afternoon') && (
        <Notice title={session === 'morning' ? 'Morning classes only' : 'Afternoon classes only'}>
          {title || 'School calendar adjustment'}. Attendance is available only for the scheduled session.
        </Notice>
      )}
      {!closed && period && !canEdit && !roster.future_date && recording_opens_at && (
        <Notice>
          Attendance for this period opens at {formatClockTime(recording_opens_at.slice(11, 16))}, five
          minutes before class starts.
        </Notice>
      )}
      {roster.future_date && (
        <Notice tone="warning">
          Future attendance cannot be taken. Select today or an earlier school day.
        </Notice>
      )}
    </>
  );
}
