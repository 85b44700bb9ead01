import { groupedBy } from '@/app/groupedBy';
import { cleanText } from '@/app/http/cleanText';
import { normalizeClockText } from '../programClock';
import {
  type ClassDates,
  entrySectionName,
  entrySubject,
  entrySubjectKey,
  entryTeacherKey,
  type ProgramSubject,
  type ScheduleEntry,
} from '../programEntries';
import { arePlannedApart, cardDates } from './cardDates';

/** One card of the grid: the occurrences of a subject that one teacher gives to several sections at once. */
export type MergedScheduleEntry = ScheduleEntry & {
  subject: ProgramSubject;
  section_names: string[];
  schedule_ids: number[];
  /** The days on which it meets: more than one stretch where each was planned by itself. */
  dates: ClassDates[];
  /** The occurrences that differ in section, room or mode, or were planned by themselves. */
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
const placeOf = (entry: ScheduleEntry) =>
  [entrySectionName(entry) ?? '', roomOf(entry), modeOf(entry)].join('|');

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

function asCard(occurrences: ScheduleEntry[], order: SourceOrder): MergedScheduleEntry {
  const [first] = occurrences as [ScheduleEntry];
  const sources: ScheduleEntry[] = [];
  for (const entry of occurrences) {
    const isKnown = (other: ScheduleEntry) =>
      placeOf(other) === placeOf(entry) && !arePlannedApart(other, entry);
    if (!sources.some(isKnown)) sources.push(entry);
  }
  const source_entries = sources.sort(order.compareEntries);
  const rooms = new Set(source_entries.map(roomOf));
  const dates = cardDates(occurrences.filter((entry) => entrySectionName(entry) === entrySectionName(first)));
  return {
    ...first,
    ...dates[0],
    dates,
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
