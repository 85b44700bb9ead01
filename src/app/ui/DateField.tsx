import { useState } from 'react';
import { lastDate } from '@/app/dates/calendarDates';
import { Field } from './Field';
import { TextInput } from './TextInput';

type Props = {
  label: string;
  type: 'date' | 'month';
  /** As the field writes them: YYYY-MM-DD, or YYYY-MM for a month. */
  value: string;
  min?: string | null;
  max?: string | null;
  onChange: (value: string) => void;
};

/**
 * Chooses the day or the month that a screen shows. What is half typed, such as the year 0002, stays in the field and is
 * not passed on; on leaving, the field shows again what the screen does.
 */
export function DateField({ label, type, value, min, max, onChange }: Props) {
  const [typed, setTyped] = useState({ from: value, text: value });
  const written = (date: string) => date.slice(0, type === 'date' ? 10 : 7);
  return (
    <Field label={label}>
      {(id) => (
        <TextInput
          id={id}
          type={type}
          min={min || written('2000-01-01')}
          max={max || written(lastDate)}
          value={typed.from === value ? typed.text : value}
          onBlur={() => setTyped({ from: value, text: value })}
          onChange={({ target }) => {
            setTyped({ from: value, text: target.value });
            if (target.value && target.validity.valid) onChange(target.value);
          }}
        />
      )}
    </Field>
  );
}
