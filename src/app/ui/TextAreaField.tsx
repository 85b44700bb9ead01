import type { ComponentProps } from 'react';
import { Field, useFieldAttributes } from './Field';
import './TextInput.css';

type Props = Omit<ComponentProps<typeof Field>, 'children'> &
  Omit<ComponentProps<'textarea'>, 'id' | 'onChange'> & { onChange: (value: string) => void };

function TextArea(attributes: ComponentProps<'textarea'>) {
  return <textarea rows={3} {...useFieldAttributes()} {...attributes} className="text-input" />;
}

/** A labelled text of several lines. */
export function TextAreaField({ label, hint, error, required, className, onChange, ...area }: Props) {
  return (
    <Field label={label} hint={hint} error={error} required={required} className={className}>
      {(id) => (
        <TextArea {...area} id={id} required={required} onChange={({ target }) => onChange(target.value)} />
      )}
    </Field>
  );
}
