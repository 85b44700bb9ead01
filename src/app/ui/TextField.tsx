/*
 * Joins a `Field` to one input, which reports its text through `onChange`; a number, too, comes
 * back as a string.
 */
import type { ComponentProps } from 'react';
import { Field, theirsOf } from './Field';
import { PasswordInput } from './PasswordInput';
import { TextInput } from './TextInput';

type Props = Omit<ComponentProps<typeof Field>, 'children' | 'theirs'> &
  Omit<ComponentProps<'input'>, 'id' | 'value' | 'onChange'> & {
    /**
     * Null shows as empty text; undefined is passed on, which leaves the input uncontrolled.
     */
    value?: string | number | null;
    theirs?: unknown;
    onChange?: (value: string) => void;
  };

/** A labelled line of text, a number, a date, a time or a password. */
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
  const field = { label, hint, error, required, className, theirs: theirsOf(theirs, onChange) };
  // A change of `type` to or from password swaps the component, so React mounts a new input.
  const Input = input.type === 'password' ? PasswordInput : TextInput;
  return (
    <Field {...field} name={input.name}>
      {(id) => (
        <Input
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
