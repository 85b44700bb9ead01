/*
 * Turns a self-attendance status into the heading, text and label of the check-in card. The
 * functions keep no state; a null status, before anything is loaded, gets the general wording. The
 * text also depends on the clock and the connection at the moment of the call.
 */
import { formatTimeRange } from '@/app/dates/clockText';
import { deviceIsOffline } from '@/app/http/retryable';
import type { SelfAttendanceStatus } from './api';
import { selfCheckInStatus } from './checkInPeriods';

type Status = SelfAttendanceStatus | null;

export function cardHeading(status: Status, isBeadle: boolean): string {
  const period = status?.period;
  if (period) return `${formatTimeRange(period.time_start, period.time_end)} · ${period.subject}`;
  return isBeadle ? 'Verify a selected period' : 'Check in for the current period';
}

export function cardText(status: Status): string {
  if (status?.period) {
    // A missing radius and a radius of 0 both become 300.
    const radius = status.geofence?.radius_meters || 300;
    // Without a signal, a check-in may wait on this device already, with the mark of its own time.
    const result =
      status.eligible && !deviceIsOffline() ? `Current result: ${selfCheckInStatus(status.period)}. ` : '';
    // The foretold mark leads the sentence only when there is one, as in "Current result: Late.
    // Confirm your…".
    return `${result}Confirm your precise location inside the ${radius} m school geofence. Your P, L, or A mark is then recorded immediately—no camera or approval queue.`;
  }
  if (status?.reason === 'no_class_day') {
    const day = status.school_day?.event_title || 'this no-class day';
    return `Attendance is closed for ${day}. No location check-in or PALC mark is required.`;
  }
  if (status?.beadle_anytime) {
    return 'Select an authorized subject and time slot below. A beadle may verify and record its attendance at any time during the selected school day.';
  }
  // These minutes are plain text, apart from the calculation of the mark: a change to the limits
  // must be made in both places.
  return 'Location attendance opens five minutes before class and remains available until the scheduled period ends. P applies through minute 10, L during minutes 11–19, and A from minute 20 onward.';
}

/** Why there is nothing to do for the learner now; empty when there is or may be. */
export function settledLabel(status: Status): string {
  // The order matters, as a status can match several lines: on a day without classes, a pending
  // request still reads "No class today".
  if (status?.reason === 'no_class_day') return 'No class today';
  if (status?.request?.status === 'pending') return 'Finishing verification';
  if (status?.reason === 'already_recorded' || status?.already_recorded) return 'Already recorded';
  return '';
}
