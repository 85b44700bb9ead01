/*
 * Splits its props between `Field`, which gets label, hint, error and `theirs`, and the textarea
 * within it, linked by the id that `Field` hands down.
 */
import type { ComponentProps } from 'react';
import { Field, theirsOf, useFieldAttributes } from './Field';
import './TextInput.css';

type Props = Omit<ComponentProps<typeof Field>, 'children' | 'theirs'> &
  Omit<ComponentProps<'textarea'>, 'id' | 'value' | 'onChange'> & {
    /**
     * Null shows as empty text, but a cleared field reports an empty string, not null.
     */
    value: string | null;
    theirs?: unknown;
    onChange: (value: string) => void;
  };

/**
 * A component of its own, so that the hook runs inside the `Field` and not above it.
 */
function TextArea(attributes: ComponentProps<'textarea'>) {
  return <textarea rows={3} {...useFieldAttributes()} {...attributes} className="text-input" />;
}

/** A labelled text of several lines. */
export function TextAreaField({
  label,
  hint,
  error,
  theirs,
  required,
  className,
  value,
  onChange,
  ...area
}: Props) {
  const field = { label, hint, error, required, className, theirs: theirsOf(theirs, onChange) };
  return (
    <Field {...field} name={area.name}>
      {(id) => (
        <TextArea
          {...area}
          id={id}
          required={required}
          value={value ?? ''}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
    </Field>
  );
}
