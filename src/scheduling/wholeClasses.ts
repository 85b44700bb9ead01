import type { ScheduleEntry } from './programEntries';

/** A class that a substitute interrupts has an entry before these days and one after: among those of a week, it stands once. */
export function wholeClasses<Entry extends ScheduleEntry>(entries: readonly Entry[]): Entry[] {
  const places = new Set<string>();
  return entries.filter((entry) => {
    const { section_id, subject, subject_id, teacher_id, day, time_start, time_end, room } = entry;
    const place = [section_id, subject?.id ?? subject_id, teacher_id, day, time_start, time_end, room].join(
      '|',
    );
    const isNew = !places.has(place);
    places.add(place);
    return isNew;
  });
}
