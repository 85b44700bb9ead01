import type { ProgramGrid, ProgramGroup } from '../programGrid';
import { isSpecializedEntry } from '../subjectKinds';

type Layout = { teacherView?: boolean; compact?: boolean };

/** All classes of the stack start and end together. */
export function hasEqualTimes({ entries }: ProgramGroup): boolean {
  return new Set(entries.map(({ time_start, time_end }) => `${time_start} ${time_end}`)).size === 1;
}

/** How many cards stand one above the other. */
function splitSize(group: ProgramGroup): number {
  return group.entries.some(isSpecializedEntry) && hasEqualTimes(group) ? group.entries.length : 1;
}

/** The height of every row in pixels, at the usual text size. The fullest split stack stretches all of them, so that an hour stays an hour. */
export function programRowHeights(
  { groups, slots }: ProgramGrid,
  { teacherView = false, compact = true }: Layout = {},
): number[] {
  const sizes = compact
    ? { hour: 156, row: 48, card: 126, gap: 7 }
    : { hour: 198, row: 58, card: 158, gap: 9 };
  const cards = teacherView ? 1 : Math.max(1, ...groups.map(splitSize));
  const split = cards > 1 ? cards * sizes.card + (cards - 1) * sizes.gap : 0;
  const hour = Math.max(sizes.hour, split);
  return slots.map(({ start, end }) => Math.max(sizes.row, Math.round(((end - start) / 60) * hour)));
}
