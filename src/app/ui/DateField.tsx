import { type ComponentProps, useState } from 'react';
import { lastDate } from '@/app/dates/calendarDates';
import { Field, theirsOf } from './Field';
import { MonthField } from './MonthField';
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

/** Chooses the day or the month that a screen shows or a record has. */
export function DateField({ type, ...field }: Props) {
  return type === 'month' ? <MonthField {...field} /> : <DayField {...field} />;
}

/**
 * What is half typed, such as the year 0002, stays in the field and is not passed on. On leaving, the field shows again what
 * the screen does. A form has the date that it shows, even one beyond the limits: the browser then refuses to save it.
 */
function DayField({
  name,
  value: given,
  theirs,
  min,
  max,
  optional = false,
  onChange,
  ...field
}: Omit<Props, 'type'>) {
  const value = given ?? '';
  const [typed, setTyped] = useState({ from: value, text: value });
  if (typed.from !== value) setTyped({ from: value, text: value });
  return (
    <Field {...field} theirs={theirsOf(theirs, onChange)}>
      {(id) => (
        <TextInput
          id={id}
          name={name}
          type="date"
          required={field.required}
          min={min || '2000-01-01'}
          max={max || lastDate}
          value={typed.text}
          onBlur={({ target }) => {
            if (!target.form) setTyped({ from: value, text: value });
            else if (target.value && target.value !== value) onChange(target.value);
          }}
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
