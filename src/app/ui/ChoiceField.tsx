import type { ComponentProps } from 'react';
import { Field } from './Field';
import { Select } from './Select';

export type Choice<Value extends string = string> = { value: Value; label: string };

type Props<Value extends string> = Omit<ComponentProps<typeof Field>, 'children'> & {
  /** The first option, which chooses nothing: the empty text. */
  blank?: string;
  choices: readonly Choice<Value>[];
  value: Value;
  disabled?: boolean;
  onChange: (value: Value) => void;
};

/** A labelled choice among a few values. */
export function ChoiceField<Value extends string>({
  blank,
  choices,
  value,
  disabled,
  onChange,
  ...field
}: Props<Value>) {
  return (
    <Field {...field}>
      {(id) => (
        <Select
          id={id}
          required={field.required}
          value={value}
          disabled={disabled}
          onChange={({ target }) => onChange(target.value as Value)}
        >
          {blank && <option value="">{blank}</option>}
          {choices.map((choice) => (
            <option key={choice.value} value={choice.value}>
              {choice.label}
            </option>
          ))}
        </Select>
      )}
    </Field>
  );
}
