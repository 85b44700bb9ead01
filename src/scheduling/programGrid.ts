import {
  type MergedScheduleEntry,
  mergeOccurrences,
  type SourceOrder,
  sourceOrderOf,
} from './grid/mergeOccurrences';
import { clockMinutes } from './programClock';
import { compareProgramEntries, type ScheduleEntry, weekdayNames } from './programEntries';

export type { MergedScheduleEntry };

/** A fixed part of the school day, in minutes after midnight. */
export type InstitutionalBlock = {
  start: number;
  end: number;
  kind: 'opening' | 'recess' | 'lunch' | 'cleaning';
  /** The opening is named by the day. */
  label: string | null;
};

/** One row of the timetable; `institutional` is the block that fills it. */
export type ProgramSlot = { start: number; end: number; institutional: InstitutionalBlock | null };

/** Classes of one day that overlap, drawn as one stack. */
export type ProgramGroup = {
  key: string;
  day: string;
  start: number;
  end: number;
  entries: MergedScheduleEntry[];
  /** Set when the class is split over several subjects or teachers. */
  label: string | null;
  startRow: number;
  span: number;
};

export type ProgramGrid = {
  activeDays: string[];
  slots: ProgramSlot[];
  groups: ProgramGroup[];
  entries: MergedScheduleEntry[];
  institutional: InstitutionalBlock[];
  /** Some class is of Senior High School. */
  isShs: boolean;
};

const blocks: readonly InstitutionalBlock[] = [
  { start: 420, end: 450, kind: 'opening', label: null },
  { start: 570, end: 600, kind: 'recess', label: 'Recess' },
  { start: 720, end: 780, kind: 'lunch', label: 'Lunch Break' },
  { start: 960, end: 990, kind: 'cleaning', label: 'Cleaning Time' },
];

type Timed<Entry> = { entry: Entry; start: number; end: number };

/** The entry with its times, unless it has none that a timetable can show. */
function timed<Entry extends ScheduleEntry>(entry: Entry): Timed<Entry>[] {
  const start = clockMinutes(entry.time_start);
  const end = clockMinutes(entry.time_end);
  return start !== null && end !== null && end > start ? [{ entry, start, end }] : [];
}

const overlap = (a: { start: number; end: number }, b: { start: number; end: number }) =>
  a.start < b.end && a.end > b.start;

/** Lays a weekly program out as a timetable. */
export function buildProgramGrid(
  entries: readonly ScheduleEntry[] | null = [],
  days: readonly string[] = weekdayNames,
): ProgramGrid {
  const valid = (Array.isArray(entries) ? entries : []).filter(
    (entry) => days.includes(entry.day) && timed(entry).length > 0,
  );
  const order = sourceOrderOf(valid);
  const merged = mergeOccurrences(valid, order).sort(compareProgramEntries);
  const classes = merged.flatMap(timed);
  const activeDays = days.filter((day, index) => index < 5 || valid.some((entry) => entry.day === day));
  const isShs = merged.some((entry) => gradeOf(entry) >= 11);
  const institutional = blocks.filter(({ kind }) => isShs || kind !== 'recess');
  const slots = slotsOf(classes, institutional);
  return {
    activeDays,
    slots,
    groups: activeDays.flatMap((day) =>
      groupsOf(
        classes.filter(({ entry }) => entry.day === day),
        slots,
        order,
      ),
    ),
    entries: merged,
    institutional,
    isShs,
  };
}

function gradeOf({ grade_level, subject, subject_grade_level }: MergedScheduleEntry): number {
  return Number(grade_level ?? subject.grade_level ?? subject_grade_level);
}

/** The day is cut where a block or class starts or ends, and at every full hour of a class. */
function slotsOf(classes: Timed<MergedScheduleEntry>[], institutional: InstitutionalBlock[]): ProgramSlot[] {
  const cuts = new Set(institutional.flatMap(({ start, end }) => [start, end]));
  for (const { start, end } of classes) {
    for (let cut = start; cut < end; cut += 60) cuts.add(cut);
    cuts.add(end);
  }
  const times = [...cuts].sort((a, b) => a - b);
  return times
    .slice(1)
    .map((end, index) => ({ start: times[index] ?? end, end }))
    .map((slot) => ({
      ...slot,
      institutional: institutional.find(({ start, end }) => start === slot.start && end === slot.end) ?? null,
    }))
    .filter((slot) => slot.institutional || classes.some((entry) => overlap(entry, slot)));
}

/** The stacks of one day, whose classes come in the order of the clock. */
function groupsOf(
  classes: Timed<MergedScheduleEntry>[],
  slots: ProgramSlot[],
  order: SourceOrder,
): ProgramGroup[] {
  const stacks: { start: number; end: number; key: string; entries: MergedScheduleEntry[] }[] = [];
  for (const { entry, start, end } of classes) {
    const stack = stacks.find((other) => overlap(other, { start, end }));
    if (stack) {
      stack.end = Math.max(stack.end, end);
      stack.entries.push(entry);
    } else {
      stacks.push({ start, end, key: [entry.day, start, end].join('|'), entries: [entry] });
    }
  }
  return stacks.map(({ entries, ...stack }) => {
    const startRow = slots.findIndex(({ start }) => start === stack.start);
    const lastRow = slots.findIndex(({ end }) => end === stack.end);
    return {
      ...stack,
      day: entries[0]?.day ?? '',
      entries: entries.sort(order.compareEntries),
      label: splitProgramLabel(entries),
      startRow,
      span: lastRow - startRow + 1,
    };
  });
}

/** What to call a class that is split over several subjects or teachers; null for one that isn't. */
export function splitProgramLabel(entries: readonly ScheduleEntry[]): string | null {
  if (entries.length < 2) return null;
  const grades = new Set(
    entries.map((entry) => Number(entry.grade_level ?? entry.section?.grade?.level ?? Number.NaN)),
  );
  grades.delete(Number.NaN);
  const [grade] = grades.size === 1 ? grades : [];
  if (grade === 12) return 'TVL program';
  return grade === 11 ? 'TechPro program' : 'Split program';
}
