import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { Field } from '@/app/ui/Field';
import { TextInput } from '@/app/ui/TextInput';

/** A past day or today. What is half typed stays in the field and is not passed on. */
export function DateField({ value, onChange }: { value: string; onChange: (date: string) => void }) {
  const [typed, setTyped] = useState({ from: value, text: value });
  return (
    <Field label="Date">
      {(id) => (
        <TextInput
          id={id}
          type="date"
          min="2000-01-01"
          max={manilaDate()}
          value={typed.from === value ? typed.text : value}
          onChange={({ target }) => {
            setTyped({ from: value, text: target.value });
            if (target.value && target.validity.valid) onChange(target.value);
          }}
        />
      )}
    </Field>
  );
}
