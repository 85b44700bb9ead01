import type { ComponentProps } from 'react';
import { currentManilaMonth, isMonth, monthTitle, shiftMonth } from '@/app/dates/calendarDates';
import { ChoiceField } from './ChoiceField';

type Props = Omit<ComponentProps<typeof ChoiceField>, 'choices' | 'blank' | 'value'> & {
  /** YYYY-MM, as are its limits. */
  value: string | null;
  min?: string | null;
  max?: string | null;
  optional?: boolean;
};

/** Without limits, a year before and after the month shown: each choice leads further. */
function monthsToChoose(value: string, min?: string | null, max?: string | null): string[] {
  const near = isMonth(value) ? value : currentManilaMonth();
  const last = max || shiftMonth(near, 12);
  const months: string[] = [];
  for (let month = min || shiftMonth(near, -12); month <= last; month = shiftMonth(month, 1))
    months.push(month);
  // An address may name a month outside of the limits.
  return isMonth(value) && !months.includes(value) ? [...months, value].sort() : months;
}

/** Chooses a month from a list, since several browsers have no picker for months. */
export function MonthField({ value, min, max, optional = false, ...field }: Props) {
  const month = value ?? '';
  return (
    <ChoiceField
      {...field}
      blank={optional || !month ? 'Choose a month' : undefined}
      choices={monthsToChoose(month, min, max).map((each) => ({ value: each, label: monthTitle(each) }))}
      value={month}
    />
  );
}
