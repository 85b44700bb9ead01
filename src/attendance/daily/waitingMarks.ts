import { entriesOf, placeOf } from '@/app/saving/edits';
import { outboxOf } from '@/app/saving/outbox';
import { type DayPatternSave, dayPatternPath, type MarkRecord, type MarksPlace, marksTarget } from '../api';
import type { RosterPeriod } from '../dailyRoster';
import { patternMarks } from './rosterMarks';

/** The marks of a period that the server has yet to receive, in the order in which they were made. */
export function waitingMarks(
  actorId: number,
  place: MarksPlace,
  period: RosterPeriod | null | undefined,
): MarkRecord[] {
  const own = placeOf(marksTarget(place));
  const marks = outboxOf(actorId).flatMap((record) => {
    if (record.place === own) return entriesOf(record) as MarkRecord[];
    if (record.endpoint !== dayPatternPath || record.status === 'failed') return [];
    const { section_id, date, pattern, student_ids, recorded_at } = record.payload as DayPatternSave;
    const isSameDay = section_id === place.section_id && date === place.date;
    const ofPeriod = isSameDay ? patternMarks(pattern, student_ids, period) : [];
    return ofPeriod.map((mark) => ({ ...mark, recorded_at }));
  });
  // Marks that have been tried stand behind a pattern that was chosen after them.
  return marks.sort((one, other) => (one.recorded_at ?? '').localeCompare(other.recorded_at ?? ''));
}
