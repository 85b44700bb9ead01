import { addDays, fullDateLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { ShownError } from '@/app/http/reply';
import { entriesOf, placeOf } from '@/app/saving/edits';
import { isForFutureDay } from '@/app/saving/futureDay';
import { type OfflineOperation, untried } from '@/app/saving/offlineOperation';
import { restamped } from '@/app/saving/words';
import { newUuid } from '@/app/uuid';
import { getPeriods, type Period, type PeriodIds, periodIds } from './api';

/**
 * Marks that were made while the device's clock was ahead stand under a day that had yet to come. Once it is known by how
 * much it was, they can be entered for the day on which they were made.
 */

/** What attendance says of its day. */
type Marks = PeriodIds & { section_id: number; date: string; recorded_at?: string };

const day = 86_400_000;

/** That day; null for any other write, and where nobody knows. */
export function ownDayOf(write: OfflineOperation): string | null {
  const { clock_ahead = 0, created_at, payload } = write;
  if (!isForFutureDay(write)) return null;
  const dayAt = (time: number) => Date.parse(manilaDate(new Date(time))) / day;
  const named = Date.parse(created_at);
  const tooMany = dayAt(named) - dayAt(named - clock_ahead);
  return tooMany > 0 ? addDays((payload as Marks).date, -tooMany) : null;
}

/** The same marks as a new write for that day. */
export async function forOwnDay(write: OfflineOperation, date: string): Promise<OfflineOperation> {
  const { clock_ahead = 0, last_code: _code, place: _place, ...kept } = write;
  const { target, words } = write;
  const at = (named = write.created_at) => new Date(Date.parse(named) - clock_ahead).toISOString();
  const marks = write.payload as Marks;
  const own = { date, ...(await periodOn(date, write)) };
  const anew: OfflineOperation = {
    ...kept,
    ...untried,
    id: newUuid(),
    created_at: at(),
    description: write.description.replace(marks.date, date),
    payload: { ...marks, ...own, recorded_at: at(marks.recorded_at) },
  };
  if (!target) return anew;
  const { description } = anew;
  const moved = { ...target, body: { ...target.body, ...own }, description };
  const entries = entriesOf(write).map((entry) => ({ ...entry, recorded_at: at(entry.recorded_at) }));
  return {
    ...anew,
    target: moved,
    place: placeOf(moved),
    payload: { ...marks, ...own, [target.list]: entries },
    words: words && restamped(words, at),
  };
}

/** Another weekday has other periods: the one that the user may record and that is nearest to the hour of the marks. */
async function periodOn(date: string, { payload, scope }: OfflineOperation): Promise<PeriodIds> {
  const marks = payload as Marks;
  const name = periodIds.find((id) => marks[id]);
  if (!name) return {};
  const asked = { [name]: marks[name] };
  const { selected_schedule } = await getPeriods(scope, marks.section_id, marks.date, asked);
  const { schedules = [] } = await getPeriods(scope, marks.section_id, date, asked);
  const startOf = (period?: Period | null) => Date.parse(`1970-01-01T${period?.time_start}Z`) || 0;
  const [nearest] = schedules
    .filter(({ closed, can_record }) => !closed && can_record !== false)
    .map((period) => ({ id: period[name], distance: Math.abs(startOf(period) - startOf(selected_schedule)) }))
    .sort((one, other) => one.distance - other.distance);
  if (!nearest) throw new ShownError(`You have no class there on ${fullDateLabel(date)}.`);
  return { [name]: nearest.id };
}
