import { groupedBy } from '@/app/groupedBy';
import { cleanText } from '@/app/http/cleanText';
import { normalizeClockText } from '../programClock';
import {
  entrySectionName,
  entrySubject,
  entrySubjectKey,
  entryTeacherKey,
  type ProgramSubject,
  type ScheduleEntry,
} from '../programEntries';

/** One card of the grid: the occurrences of a subject that one teacher gives to several sections at once. */
export type MergedScheduleEntry = ScheduleEntry & {
  subject: ProgramSubject;
  section_names: string[];
  schedule_ids: number[];
  /** The occurrences that differ in section, room or mode. */
  source_entries: ScheduleEntry[];
  can_update_location: boolean;
  /** The room that all occurrences share. */
  room: string | null;
  has_multiple_locations: boolean;
};

/** The order in which sections first appear in the program, then that of names and subjects. */
export type SourceOrder = {
  compareSections: (a: string | null, b: string | null) => number;
  compareEntries: (a: ScheduleEntry, b: ScheduleEntry) => number;
};

const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

export function sourceOrderOf(entries: readonly ScheduleEntry[]): SourceOrder {
  const names = new Set(entries.map(entrySectionName).filter((name) => name !== null));
  const positions = new Map([...names].map((name, index) => [name, index]));
  const compareSections: SourceOrder['compareSections'] = (a, b) =>
    (positions.get(a ?? '') ?? names.size) - (positions.get(b ?? '') ?? names.size) ||
    collator.compare(a ?? '', b ?? '');
  return {
    compareSections,
    compareEntries: (a, b) =>
      compareSections(entrySectionName(a), entrySectionName(b)) ||
      collator.compare(String(entrySubjectKey(a)), String(entrySubjectKey(b))),
  };
}

/** Occurrences with the same time, subject, teacher and mode become one card. */
export function mergeOccurrences(
  entries: readonly ScheduleEntry[],
  order: SourceOrder,
): MergedScheduleEntry[] {
  return [...groupedBy(entries, mergeKey).values()].map((occurrences) => asCard(occurrences, order));
}

const modeOf = ({ is_async }: ScheduleEntry) => (is_async ? 'async' : 'physical');
const roomOf = ({ room }: ScheduleEntry) => cleanText(room, 120) ?? '';

function mergeKey(entry: ScheduleEntry): string {
  return [
    entry.day,
    normalizeClockText(entry.time_start),
    normalizeClockText(entry.time_end),
    entrySubjectKey(entry),
    entryTeacherKey(entry),
    modeOf(entry),
  ].join('|');
}

/** A class that a substitute interrupts has two occurrences in its section, and goes on from the first to the last day. */
function datesOf(occurrences: ScheduleEntry[]): Pick<ScheduleEntry, 'effective_start' | 'effective_end'> {
  const starts = occurrences.map(({ effective_start }) => effective_start || '').sort();
  const ends = occurrences.map(({ effective_end }) => effective_end || '').sort();
  return { effective_start: starts[0] || null, effective_end: (ends[0] && ends.at(-1)) || null };
}

function asCard(occurrences: ScheduleEntry[], order: SourceOrder): MergedScheduleEntry {
  const [first] = occurrences as [ScheduleEntry];
  const sources = new Map<string, ScheduleEntry>();
  for (const entry of occurrences) {
    const key = [entrySectionName(entry) ?? '', roomOf(entry), modeOf(entry)].join('|');
    if (!sources.has(key)) sources.set(key, entry);
  }
  const source_entries = [...sources.values()].sort(order.compareEntries);
  const rooms = new Set(source_entries.map(roomOf));
  return {
    ...first,
    ...datesOf(occurrences.filter((entry) => entrySectionName(entry) === entrySectionName(first))),
    subject: entrySubject(first),
    section_names: [...new Set(occurrences.map(entrySectionName))]
      .filter((name) => name !== null)
      .sort(order.compareSections),
    schedule_ids: [...new Set(occurrences.map(({ id }) => id))].filter(
      (id): id is number => typeof id === 'number' && Number.isFinite(id),
    ),
    source_entries,
    can_update_location: source_entries.some((entry) => entry.can_update_location),
    room: rooms.size === 1 ? [...rooms][0] || null : null,
    has_multiple_locations: rooms.size > 1,
  };
}
