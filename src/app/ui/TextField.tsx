import type { ComponentProps } from 'react';
import { Field } from './Field';
import { TextInput } from './TextInput';

type Props = Omit<ComponentProps<typeof Field>, 'children'> &
  Omit<ComponentProps<'input'>, 'id' | 'onChange'> & { onChange?: (value: string) => void };

/** A labelled line of text, a number, a date or a time. */
export function TextField({ label, hint, error, required, className, onChange, ...input }: Props) {
  return (
    <Field label={label} hint={hint} error={error} required={required} className={className}>
      {(id) => (
        <TextInput
          {...input}
          id={id}
          required={required}
          onChange={onChange && (({ target }) => onChange(target.value))}
        />
      )}
    </Field>
  );
}
