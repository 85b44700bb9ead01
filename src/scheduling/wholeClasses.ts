import type { ScheduleEntry } from './programEntries';

/** The classes of a week. One has an entry for each stretch of days without a change: here it stands once, with the first. */
export function wholeClasses<Entry extends ScheduleEntry>(entries: readonly Entry[]): Entry[] {
  const first = new Map<unknown, Entry>();
  for (const entry of entries) {
    const known = first.get(classOf(entry));
    if (!known || firstDay(entry) < firstDay(known)) first.set(classOf(entry), entry);
  }
  return entries.filter((entry) => first.get(classOf(entry)) === entry);
}

/** What is still to be published has entries alone. */
const classOf = (entry: ScheduleEntry) => entry.class_id ?? entry;
const firstDay = ({ effective_start }: ScheduleEntry) => effective_start ?? '';
