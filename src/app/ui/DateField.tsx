import { type ComponentProps, useState } from 'react';
import { lastDate } from '@/app/dates/calendarDates';
import { Field, theirsOf } from './Field';
import { TextInput } from './TextInput';

type Props = Omit<ComponentProps<typeof Field>, 'children' | 'theirs'> & {
  type: 'date' | 'month';
  name?: string;
  /** As the field writes them: YYYY-MM-DD, or YYYY-MM for a month. */
  value: string | null;
  theirs?: unknown;
  min?: string | null;
  max?: string | null;
  /** It may be emptied, as a date in a form may. */
  optional?: boolean;
  onChange: (value: string) => void;
};

/**
 * Chooses the day or the month that a screen shows or a record has. What is half typed, such as the year 0002, stays in
 * the field and is not passed on; on leaving, the field shows again what the screen does.
 */
export function DateField({
  type,
  name,
  value: given,
  theirs,
  min,
  max,
  optional = false,
  onChange,
  ...field
}: Props) {
  const value = given ?? '';
  const [typed, setTyped] = useState({ from: value, text: value });
  const written = (date: string) => date.slice(0, type === 'date' ? 10 : 7);
  return (
    <Field {...field} theirs={theirsOf(theirs, onChange)}>
      {(id) => (
        <TextInput
          id={id}
          name={name}
          type={type}
          required={field.required}
          min={min || written('2000-01-01')}
          max={max || written(lastDate)}
          value={typed.from === value ? typed.text : value}
          onBlur={() => setTyped({ from: value, text: value })}
          onChange={({ target }) => {
            setTyped({ from: value, text: target.value });
            const isWhole = target.value ? target.validity.valid : optional && !target.validity.badInput;
            if (isWhole) onChange(target.value);
          }}
        />
      )}
    </Field>
  );
}
