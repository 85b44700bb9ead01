/*
 * Turns the grade levels or names that occur in records into choices for a field, without blanks
 * or repeats.
 */
import type { Choice } from '@/app/ui/ChoiceField';

type Level = number | string | null | undefined;

/** The grade levels that occur, lowest first. */
export function gradeChoices(levels: readonly Level[]): Choice[] {
  // As text, 7 and '7' become one choice; null turns into '' and is dropped.
  const known = new Set(levels.map((level) => String(level ?? '')).filter(Boolean));
  return [...known]
    .sort((a, b) => Number(a) - Number(b))
    .map((level) => ({ value: level, label: `Grade ${level}` }));
}

/** The names that occur, in order. */
export function nameChoices(names: readonly (string | null | undefined)[]): Choice[] {
  const known = new Set(names.map((name) => name ?? '').filter(Boolean));
  return [...known].sort((a, b) => a.localeCompare(b)).map((name) => ({ value: name, label: name }));
}
