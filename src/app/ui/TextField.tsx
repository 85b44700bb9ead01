import type { ComponentProps } from 'react';
import { Field, theirsOf } from './Field';
import { TextInput } from './TextInput';

type Props = Omit<ComponentProps<typeof Field>, 'children' | 'theirs'> &
  Omit<ComponentProps<'input'>, 'id' | 'value' | 'onChange'> & {
    value?: string | number | null;
    theirs?: unknown;
    onChange?: (value: string) => void;
  };

/** A labelled line of text, a number, a date or a time. */
export function TextField({
  label,
  hint,
  error,
  theirs,
  required,
  className,
  value,
  onChange,
  ...input
}: Props) {
  const field = {
    name: input.name,
    label,
    hint,
    error,
    required,
    className,
    theirs: theirsOf(theirs, onChange),
  };
  return (
    <Field {...field}>
      {(id) => (
        <TextInput
          {...input}
          id={id}
          required={required}
          value={value === null ? '' : value}
          onChange={onChange && (({ target }) => onChange(target.value))}
        />
      )}
    </Field>
  );
}
