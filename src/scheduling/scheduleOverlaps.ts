import { addDays, weekdayOf } from '@/app/dates/calendarDates';
import { groupedBy } from '@/app/groupedBy';
import { sectionFamilyKey } from '@/directory/recordRules';
import { calendarDate } from './calendarModel';
import { clockMinutes } from './programClock';
import {
  type ClassDates,
  entrySectionName,
  entrySubjectKey,
  entryTeacherId,
  type ScheduleEntry,
  weekdayNames,
} from './programEntries';

export type OverlapKind = 'teacher' | 'class' | 'room';

export type ScheduleOverlap<Entry extends ScheduleEntry = ScheduleEntry> = {
  a: Entry;
  b: Entry;
  kinds: OverlapKind[];
};

type Timed<Entry> = { entry: Entry; index: number; start: number; end: number };

/**
 * Every pair of classes that needs the same teacher, class or room at the same time. Subsections that a teacher has
 * together in one subject are one class.
 */
export function findScheduleOverlaps<Entry extends ScheduleEntry>(
  entries: readonly Entry[] = [],
): ScheduleOverlap<Entry>[] {
  const timed = entries.flatMap((entry, index): Timed<Entry>[] => {
    const start = clockMinutes(entry?.time_start);
    const end = clockMinutes(entry?.time_end);
    if (!entry?.day || entry.is_async || start === null || end === null) return [];
    return [{ entry, index, start, end }];
  });
  // A school has thousands of classes, and only those that share something can be in each other's way.
  const found = new Map<string, ScheduleOverlap<Entry> & { order: [number, number] }>();
  for (const { kind, of } of needs) {
    const needing = timed.filter(({ entry }) => of(entry));
    for (const group of groupedBy(needing, ({ entry }) => `${entry.day} ${of(entry)}`).values()) {
      for (const [position, a] of group.entries()) {
        for (const b of group.slice(position + 1)) {
          if (!meetTogether(a, b) || isOneClass(a.entry, b.entry)) continue;
          const key = `${a.index} ${b.index}`;
          const pair = found.get(key) ?? { a: a.entry, b: b.entry, kinds: [], order: [a.index, b.index] };
          pair.kinds.push(kind);
          found.set(key, pair);
        }
      }
    }
  }
  return [...found.values()]
    .sort((one, other) => one.order[0] - other.order[0] || one.order[1] - other.order[1])
    .map(({ a, b, kinds }) => ({ a, b, kinds }));
}

const needs: { kind: OverlapKind; of: (entry: ScheduleEntry) => unknown }[] = [
  { kind: 'teacher', of: entryTeacherId },
  { kind: 'class', of: ({ section_id }) => section_id },
  { kind: 'room', of: ({ room }) => room },
];

function meetTogether(a: Timed<ScheduleEntry>, b: Timed<ScheduleEntry>): boolean {
  return (
    a.start < b.end &&
    b.start < a.end &&
    String(a.entry.id) !== String(b.entry.id) &&
    shareLesson(a.entry, b.entry)
  );
}

/** Of two classes on Thursdays, one may end on the Tuesday on which the other begins. */
function shareLesson(a: ScheduleEntry, b: ScheduleEntry): boolean {
  const [, first = ''] = [firstDate(a), firstDate(b)].sort();
  const [last = ''] = [lastDate(a), lastDate(b)].sort();
  return lessonFrom(a, first) <= last;
}

/** The first day from a date on that is the weekday of a class. */
export const lessonFrom = ({ day }: Pick<ScheduleEntry, 'day'>, date: string): string =>
  addDays(date, (weekdayNames.indexOf(day) + 8 - weekdayOf(date)) % 7);

/** Whether a class has a lesson that begins after a moment. */
export const hasLessonAfter =
  ({ date, time }: { date: string; time: string }) =>
  (entry: ScheduleEntry): boolean => {
    const isOver = (clockMinutes(entry.time_start) ?? 0) <= (clockMinutes(time) ?? 0);
    const from = isOver && lessonFrom(entry, date) === date ? addDays(date, 1) : date;
    const [, first = ''] = [firstDate(entry), from].sort();
    return lessonFrom(entry, first) <= lastDate(entry);
  };

export const shareDays = (a: ClassDates, b: ClassDates): boolean =>
  firstDate(a) <= lastDate(b) && firstDate(b) <= lastDate(a);

const firstDate = ({ effective_start }: ClassDates) => calendarDate(effective_start) || '0001-01-01';
const lastDate = ({ effective_end }: ClassDates) => calendarDate(effective_end) || '9999-12-31';

const same = (one: unknown, other: unknown) => Boolean(one) && String(one) === String(other);

/** Sections that a teacher has together. While a room is open, only subsections of one section are known to be. */
export const isOneClass = (a: ScheduleEntry, b: ScheduleEntry): boolean =>
  mayBeOneClass(a, b) && (Boolean(a.room && b.room) || same(familyOf(a), familyOf(b)));

function familyOf(entry: ScheduleEntry): string | null {
  const section_name = entrySectionName(entry);
  const grade_level = Number(entry.grade_level ?? entry.section?.grade?.level);
  return section_name && sectionFamilyKey({ section_name, grade_level });
}

/** The same lesson in two sections. Nobody is in two rooms at once. */
export function mayBeOneClass(a: ScheduleEntry, b: ScheduleEntry): boolean {
  return (
    a.day === b.day &&
    same(entrySubjectKey(a), entrySubjectKey(b)) &&
    same(entryTeacherId(a), entryTeacherId(b)) &&
    clockMinutes(a.time_start) === clockMinutes(b.time_start) &&
    clockMinutes(a.time_end) === clockMinutes(b.time_end) &&
    !same(a.section_id, b.section_id) &&
    (!a.room || !b.room || a.room === b.room)
  );
}
