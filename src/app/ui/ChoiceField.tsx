import { type ComponentProps, useMemo } from 'react';
import { Field, theirsOf } from './Field';
import { Select } from './Select';

export type Choice<Value extends string = string> = { value: Value; label: string };

type Props<Value extends string> = Omit<ComponentProps<typeof Field>, 'children' | 'theirs'> & {
  /** The first option, which chooses nothing: the empty text. */
  blank?: string;
  choices: readonly Choice<Value>[];
  name?: string;
  /** A record may have the number that a choice stands for. */
  value: Value | number | null;
  theirs?: unknown;
  disabled?: boolean;
  onChange: (value: Value) => void;
};

/** A labelled choice among a few values. */
export function ChoiceField<Value extends string>({
  blank,
  choices,
  name,
  value,
  theirs,
  disabled,
  onChange,
  ...field
}: Props<Value>) {
  // A list of all learners isn't compared anew with each letter typed beside it.
  const options = useMemo(
    () =>
      choices.map((choice) => (
        <option key={choice.value} value={choice.value}>
          {choice.label}
        </option>
      )),
    [choices],
  );
  const labelOf = (text: string) => choices.find((choice) => choice.value === text)?.label ?? text;
  return (
    <Field {...field} name={name} theirs={theirsOf(theirs, (text) => onChange(text as Value), labelOf)}>
      {(id) => (
        <Select
          id={id}
          name={name}
          required={field.required}
          value={value ?? ''}
          disabled={disabled}
          onChange={({ target }) => onChange(target.value as Value)}
        >
          {blank && <option value="">{blank}</option>}
          {options}
        </Select>
      )}
    </Field>
  );
}
