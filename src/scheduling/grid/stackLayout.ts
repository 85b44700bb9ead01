import type { CSSProperties } from 'react';
import { clockMinutes } from '../programClock';
import type { MergedScheduleEntry, ProgramGroup } from '../programGrid';
import { isSpecializedProgramSubject } from '../subjectKinds';
import { hasEqualTimes } from './rowHeights';

/**
 * How the cards of a stack stand to each other: `minutes` gives each a column and its own minutes, `tower` puts them one
 * above the other, `shares` places each by its share of the time; `columns` lays them side by side.
 */
export type StackLayout = 'single' | 'minutes' | 'tower' | 'shares' | 'columns';

export function stackLayout(group: ProgramGroup, teacherView: boolean): StackLayout {
  const { entries } = group;
  if (entries.length < 2) return 'single';
  if (!teacherView && isSplitBySubject(group)) return hasEqualTimes(group) ? 'tower' : 'minutes';
  if (teacherView && entries.some(({ is_async }) => is_async) && !hasEqualTimes(group)) return 'shares';
  return 'columns';
}

/** Part of the class has one subject while the others have another. */
export function isSplitBySubject({ entries }: ProgramGroup): boolean {
  return entries.length > 1 && entries.some(({ subject }) => isSpecializedProgramSubject(subject));
}

export function stackStyle({ entries, start, end }: ProgramGroup): CSSProperties {
  return {
    '--stack-columns': Math.min(entries.length, 3),
    '--stack-cards': entries.length,
    '--stack-minutes': Math.max(1, end - start),
  };
}

/** Where a card stands in its stack; the stack's layout picks what it needs. */
export function cardStyle(group: ProgramGroup, entry: MergedScheduleEntry, index: number): CSSProperties {
  const start = clockMinutes(entry.time_start) ?? group.start;
  const length = Math.max(1, (clockMinutes(entry.time_end) ?? group.end) - start);
  const whole = Math.max(1, group.end - group.start);
  const percent = (share: number) => `${share * 100}%`;
  return {
    '--card-column': index + 1,
    '--card-minute': Math.max(1, start - group.start + 1),
    '--card-minutes': length,
    '--card-left': percent(index / group.entries.length),
    '--card-width': percent(1 / group.entries.length),
    '--card-top': percent((start - group.start) / whole),
    '--card-height': percent(length / whole),
  };
}
