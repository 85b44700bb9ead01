import { calendarDate } from './calendarModel';
import { clockMinutes } from './programClock';
import { entryTeacherId, type ScheduleEntry } from './programEntries';

type OverlapKind = 'teacher' | 'class' | 'room';

type ScheduleOverlap = { a: ScheduleEntry; b: ScheduleEntry; kinds: OverlapKind[] };

type Timed = { entry: ScheduleEntry; start: number; end: number };

/** Every pair of classes that needs the same teacher, class or room at the same time. */
export function findScheduleOverlaps(entries: readonly ScheduleEntry[] = []): ScheduleOverlap[] {
  const timed = entries.flatMap((entry): Timed[] => {
    const start = clockMinutes(entry?.time_start);
    const end = clockMinutes(entry?.time_end);
    if (!entry?.day || entry.is_async || start === null || end === null) return [];
    return [{ entry, start, end }];
  });
  return timed.flatMap((a, index) =>
    timed
      .slice(index + 1)
      .filter((b) => meetTogether(a, b))
      .map((b) => ({ a: a.entry, b: b.entry, kinds: sharedNeeds(a.entry, b.entry) }))
      .filter(({ kinds }) => kinds.length > 0),
  );
}

function meetTogether(a: Timed, b: Timed): boolean {
  return (
    a.entry.day === b.entry.day &&
    String(a.entry.id) !== String(b.entry.id) &&
    a.start < b.end &&
    b.start < a.end &&
    firstDate(a.entry) <= lastDate(b.entry) &&
    firstDate(b.entry) <= lastDate(a.entry)
  );
}

const firstDate = ({ effective_start }: ScheduleEntry) => calendarDate(effective_start) || '0001-01-01';
const lastDate = ({ effective_end }: ScheduleEntry) => calendarDate(effective_end) || '9999-12-31';

function sharedNeeds(a: ScheduleEntry, b: ScheduleEntry): OverlapKind[] {
  const same = (one: unknown, other: unknown) => Boolean(one) && String(one) === String(other);
  const kinds: OverlapKind[] = [];
  if (same(entryTeacherId(a), entryTeacherId(b))) kinds.push('teacher');
  if (same(a.section_id, b.section_id)) kinds.push('class');
  if (same(a.room, b.room)) kinds.push('room');
  return kinds;
}
