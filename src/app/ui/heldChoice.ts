import type { Choice } from './ChoiceField';

type Option = { id: number; name: string };

/** Records to choose from, by their ids. */
export const choicesOf = (options: readonly Option[]): Choice[] =>
  options.map(({ id, name }) => ({ value: String(id), label: name }));

/**
 * The choices with what the record holds among them: what is no longer offered would otherwise show as another value than
 * the one that stays.
 */
export function withHeld<Value extends string>(
  choices: readonly Choice<Value>[],
  held: Value | number | null | undefined,
  label?: string | null,
): readonly Choice<Value>[] {
  const value = String(held ?? '') as Value;
  if (!value || choices.some((choice) => choice.value === value)) return choices;
  return [...choices, { value, label: label || value }];
}
