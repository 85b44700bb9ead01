import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { madeAt, manilaDate } from './clock.ts';
import { earliest, latest } from './dates.ts';
import { RequestError } from './errors.ts';
import type { Call } from './request.ts';

/**
 * Only a device knows when something was entered on it. Staff are taken at their word. Learners and families could name the
 * time that suits them: theirs counts for what has waited on the device, and for a week.
 */

const minute = 60_000;
const daysToArrive = 7;
const before = (now: Date, time: number) => new Date(now.getTime() - time).toISOString();
const weekBefore = (now: Date) => before(now, daysToArrive * 24 * 60 * minute);

/** When a request was made, by its header. */
export const enteredAt = ({ now, viewer, replayKey }: Call, named: string): string =>
  viewer.viewerMode === 'staff' || replayKey ? madeAt(named, now) : now.toISOString();

/** When one of its edits was made, if that has a time of its own. */
export function editedAt({ now, viewer, replayKey, recordedAt }: Call, named: string | null): string {
  if (!named) return recordedAt;
  const made = madeAt(named, now);
  if (viewer.viewerMode === 'staff') return made;
  // What leaves at once may take a moment, and the order of two edits counts.
  return latest(made, replayKey ? earliest(weekBefore(now), recordedAt) : before(now, minute));
}

/** For what learners and families send of the past. */
export function requireInTime({ now, recordedAt }: Call, isStillTaken = () => false): void {
  if (recordedAt >= weekBefore(now) || isStillTaken()) return;
  const day = dateLabel(manilaDate(new Date(recordedAt)));
  throw new RequestError(
    422,
    `This was entered on ${day} and arrived more than ${daysToArrive} days later. Ask the school to record it.`,
  );
}
