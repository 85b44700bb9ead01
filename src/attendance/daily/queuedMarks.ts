import {
  listOfflineOperations,
  removeOfflineOperation,
  updateOfflineOperation,
} from '@/app/offline/operations';
import type { OfflineOperation } from '@/app/offline/types';
import type { QueueCount } from '@/app/offline/useQueuedWrites';
import {
  type DailyAttendanceSave,
  type DayPatternSave,
  dailyPath,
  dayPatternPath,
  type MarkRecord,
} from '../api';
import type { RosterPeriod } from '../dailyRoster';
import { type PeriodKey, periodKeyOf } from '../periodKey';
import { patternMarks } from './rosterMarks';

/** Where marks belong: one period of one date and term, or the day itself when nothing is scheduled. */
export type MarksPlace = { section_id: number; date: string; term: number; period: PeriodKey };

/** The writes that wait on this device for the server and concern a section's day, oldest first. */
async function writesOfDay(actorId: number, { section_id, date }: MarksPlace): Promise<OfflineOperation[]> {
  const writes = await listOfflineOperations(actorId).catch(() => []);
  return writes.filter(({ endpoint, payload }) => {
    if (endpoint !== dailyPath && endpoint !== dayPatternPath) return false;
    const save = payload as DailyAttendanceSave | DayPatternSave;
    return save.section_id === section_id && save.date === date;
  });
}

function isFor(place: MarksPlace, { endpoint, payload }: OfflineOperation): boolean {
  if (endpoint === dayPatternPath) return true;
  const save = payload as DailyAttendanceSave;
  return save.term === place.term && periodKeyOf(save) === place.period;
}

/** A learner's mark counts once, in however many writes it stands: a write that replaces another delivers nothing. */
export async function countQueued(actorId: number, place: MarksPlace): Promise<QueueCount> {
  const writes = (await writesOfDay(actorId, place)).filter((write) => isFor(place, write));
  const waiting = writes
    .filter(({ status }) => status === 'pending')
    .flatMap(({ id, endpoint, payload }) =>
      endpoint === dailyPath
        ? (payload as DailyAttendanceSave).records.map(({ student_id }) => String(student_id))
        : [id],
    );
  const refused = writes.filter(({ status }) => status === 'failed').length;
  return { waiting: new Set(waiting).size, refused };
}

/** The marks of a period that the server has yet to receive, in the order in which they were made. */
export async function queuedMarks(
  actorId: number,
  place: MarksPlace,
  period: RosterPeriod | null | undefined,
): Promise<MarkRecord[]> {
  const writes = await writesOfDay(actorId, place);
  return writes
    .filter((write) => write.status === 'pending' && isFor(place, write))
    .flatMap(({ endpoint, payload }) => {
      if (endpoint === dailyPath) return (payload as DailyAttendanceSave).records;
      const { pattern, student_ids } = payload as DayPatternSave;
      return patternMarks(pattern, student_ids, period);
    });
}

/** Takes out of the waiting writes what a newer one has replaced, so that each mark goes to the server once. */
export async function dropReplacedMarks(
  actorId: number,
  place: MarksPlace,
  newest: { id: string; records: readonly MarkRecord[] },
): Promise<void> {
  const replaced = new Set(newest.records.map(({ student_id }) => student_id));
  for (const write of await writesOfDay(actorId, place)) {
    if (write.id === newest.id || write.endpoint !== dailyPath || !isFor(place, write)) continue;
    const save = write.payload as DailyAttendanceSave;
    const records = save.records.filter(({ student_id }) => !replaced.has(student_id));
    if (records.length === 0) await removeOfflineOperation(actorId, write.id);
    else if (records.length < save.records.length) {
      await updateOfflineOperation(actorId, write.id, () => ({ payload: { ...save, records } }));
    }
  }
}
