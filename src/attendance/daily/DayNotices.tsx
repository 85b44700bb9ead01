import { formatTimeRange } from '@/app/dates/clockText';
import { Notice } from '@/app/ui/Notice';
import type { DailyRoster } from '../dailyRoster';

const openingTime = new Intl.DateTimeFormat('en-PH', { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' });

/** "2026-10-06 09:55:00" as 9:55 AM, whatever the time zone of the device. */
function clockOf(moment: string): string {
  const time = new Date(`${moment.slice(0, 10)}T${moment.slice(11, 16)}Z`);
  return Number.isNaN(time.getTime()) ? moment : openingTime.format(time);
}

/** Which period the roster is for, and what stands in the way of marking it. */
export function DayNotices({ roster, canEdit }: { roster: DailyRoster; canEdit: boolean }) {
  const { selected_schedule: period, geofence, school_day, recording_opens_at } = roster;
  const title = school_day?.event_title;
  const session = school_day?.class_session;
  const closed = roster.is_class_day === false;
  return (
    <>
      {period && (
        <div className="period-heading">
          <h2>{period.subject_name}</h2>
          <p>
            {[
              `Term ${period.term ?? roster.term}`,
              period.day,
              formatTimeRange(period.time_start, period.time_end),
              period.teacher || 'Teacher not assigned',
              period.room || 'Room not assigned',
            ]
              .filter(Boolean)
              .join(' · ')}
          </p>
        </div>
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
          Attendance for this period opens at {clockOf(recording_opens_at)}, five minutes before class starts.
        </Notice>
      )}
    </>
  );
}
