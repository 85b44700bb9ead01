import { manilaDate, manilaTime } from '@/app/dates/clock';
import type { ScheduleEntry } from './programEntries';
import { findScheduleOverlaps, hasLessonAfter, type ScheduleOverlap } from './scheduleOverlaps';

/** What can still be corrected: a change that is made on the day of a class begins with its next lesson. */
export const openOverlaps = <Entry extends ScheduleEntry>(
  entries: readonly Entry[] = [],
): ScheduleOverlap<Entry>[] =>
  findScheduleOverlaps(entries.filter(hasLessonAfter({ date: manilaDate(), time: manilaTime() })));
