import type { DailyRoster, RosterPeriod } from '../dailyRoster';
import { periodKeyOf } from '../periodKey';
import { periodAt, periodTimeWindows, recordingOpensAt } from '../timeWindows';
import { withoutMarks } from './rosterMarks';
import type { Selection } from './selection';

/** Now, by the school's clock: YYYY-MM-DD and HH:MM. */
type Moment = { date: string; time: string };

/**
 * What a roster that the device has kept can tell without the server about the period asked for. Its marks are those
 * of one period of one term; for any other, the learners stand there without marks.
 */
export function storedRosterFor(
  kept: DailyRoster,
  asked: Pick<Selection, 'date' | 'term' | 'period'>,
  now: Moment,
): DailyRoster {
  // It may have been kept for a day that has come since.
  const stored = { ...kept, future_date: asked.date > now.date };
  const term = stored.selected_schedule?.term ?? stored.term;
  // A roster that names its day is of the day's own term, whatever the address says.
  if (!stored.date && term && Number(term) !== asked.term) {
    // Another term has other periods, and this device doesn't know them.
    return { ...withoutMarks(stored), schedules: [], selected_schedule: null, can_edit: false };
  }
  const own = stored.selected_schedule;
  const chosen =
    asked.period || (asked.date === now.date && periodKeyOf(periodNow(stored.schedules, now.time)));
  const period = stored.schedules.find((entry) => periodKeyOf(entry) === chosen);
  if (!period || periodKeyOf(own) === chosen) {
    return { ...stored, ...recordable(stored, own, asked.date, now) };
  }
  return {
    ...withoutMarks(stored),
    selected_schedule: period,
    time_windows: periodTimeWindows(period.time_start),
    // A beadle must first have checked in for the period, which only the server knows.
    ...(stored.geofence?.required ? { can_edit: false } : recordable(stored, period, asked.date, now)),
  };
}

/** The period with which the server would open the day now; those who teach get their own. */
export function periodNow(schedules: readonly RosterPeriod[], time: string): RosterPeriod | null {
  const open = schedules.filter(({ closed }) => !closed);
  const own = open.filter(({ can_record }) => can_record);
  return periodAt(own.length > 0 ? own : open, time);
}

export const isOver = ({ selected_schedule: shown }: Pick<DailyRoster, 'selected_schedule'>, time: string) =>
  Boolean(shown?.time_end) && time >= (shown?.time_end ?? '');

/** From the minute in which it can be marked. */
export const isOn = ({ time_start, time_end }: RosterPeriod, time: string): boolean =>
  Boolean(time_start && time_end) && time >= recordingOpensAt(time_start ?? '') && time < (time_end ?? '');

type DayOfClass = Pick<DailyRoster, 'schedules'>;

/** Which of the day's rosters has such a class at this moment; the one that runs goes before the one that has opened. */
function rosterWith<R extends DayOfClass>(
  rosters: readonly R[],
  time: string,
  isMeant: (period: RosterPeriod) => boolean,
): R | undefined {
  const present = rosters.flatMap((roster) => {
    const period = roster.schedules.find((entry) => isMeant(entry) && !entry.closed && isOn(entry, time));
    return period ? [{ roster, end: period.time_end ?? '' }] : [];
  });
  return present.sort((one, other) => one.end.localeCompare(other.end))[0]?.roster;
}

/** Where the teacher has a class. */
export const rosterTaughtNow = <R extends DayOfClass>(
  rosters: readonly R[],
  time: string,
  teacher: number | undefined,
): R | undefined => rosterWith(rosters, time, ({ teacher_id }) => Boolean(teacher) && teacher_id === teacher);

/** Where the user marks now; a class that one teaches goes before the advisory one. */
export const rosterNow = <R extends DayOfClass>(
  rosters: readonly R[],
  time: string,
  teacher: number | undefined,
): R | undefined =>
  rosterTaughtNow(rosters, time, teacher) ??
  rosterWith(rosters, time, ({ can_record }) => Boolean(can_record));

/** The roster may have been kept before the period opened, for someone who may record it now. */
function recordable(
  stored: DailyRoster,
  period: RosterPeriod | null | undefined,
  date: string,
  now: Moment,
): Pick<DailyRoster, 'can_edit' | 'recording_opens_at'> {
  if (!stored.can_edit && !stored.recording_opens_at) return { can_edit: false };
  if (period?.closed) return { can_edit: false, recording_opens_at: null };
  const opensAt = period?.time_start ? recordingOpensAt(period.time_start) : '';
  const open = date < now.date || (date === now.date && now.time >= opensAt);
  return { can_edit: open, recording_opens_at: open ? null : `${date} ${opensAt}` };
}
