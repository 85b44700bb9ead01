/*
 * Turns the library's status and condition words into tones for display and choices for forms.
 */
import type { Choice } from '@/app/ui/ChoiceField';
import { titleCaseText } from '@/directory/recordRules';
import type { Condition, ReturnCondition } from '../conditions';

const toneWords = {
  success: ['approved', 'returned', 'available'],
  warning: ['pending', 'requested', 'return_requested', 'borrowed', 'assigned', 'overdue', 'all_out'],
};

/**
 * A word in neither list, and a missing status too, comes out as 'danger': 'approved' gives
 * 'success', 'overdue' gives 'warning' and 'lost' gives 'danger'. A new harmless status therefore
 * has to be entered in `toneWords`.
 */
export function libraryStatusTone(status: string | null | undefined): 'success' | 'warning' | 'danger' {
  if (toneWords.success.includes(status ?? '')) return 'success';
  return toneWords.warning.includes(status ?? '') ? 'warning' : 'danger';
}

/**
 * The type parameter keeps the literal words, so a choice's value stays a `Condition` and doesn't
 * widen to string.
 */
const choicesOf = <Value extends string>(words: readonly Value[]): Choice<Value>[] =>
  words.map((value) => ({ value, label: titleCaseText(value) }));

/** What the library gives out is not damaged. */
export const releaseConditions = choicesOf<Condition>(['new', 'good', 'fair', 'poor']);
export const returnConditions = choicesOf<ReturnCondition>([
  'new',
  'good',
  'fair',
  'poor',
  'damaged',
  'lost',
]);
export const bookConditions = (words: readonly Condition[]) => choicesOf(words);
