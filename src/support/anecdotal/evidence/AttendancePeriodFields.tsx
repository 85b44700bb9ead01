/*
 * Shows the date fields that belong to the chosen kind of period. It keeps no state: values come
 * from the selection, and each edit goes up through `change` as the fields that differ. A new kind
 * of period also empties end_date, so the end of an earlier period isn't carried into a custom
 * range.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import type { EvidenceSelection } from '../records';

const periods = [
  { value: 'year', label: 'School-year beginning to today' },
  { value: 'month', label: 'Whole month' },
  { value: 'week', label: 'Whole week (Monday–Sunday)' },
  { value: 'consecutive', label: '3–5 consecutive calendar days' },
  { value: 'custom', label: 'Custom date range' },
] as const;

/**
 * A choice holds text while the selection holds a number, so days are converted both ways: 4 is
 * shown as '4', and a chosen '4' is stored as 4.
 */
const lengths = ['3', '4', '5'].map((days) => ({ value: days, label: `${days} days` }));

type Props = { selection: EvidenceSelection; change: (fields: Partial<EvidenceSelection>) => void };

/** From when to when a learner's attendance is shown. */
export function AttendancePeriodFields({ selection, change }: Props) {
  // Month, week and consecutive days share anchor_date, so a date entered for one is still there
  // after a switch to another. A custom range uses start_date and end_date instead, and start_date
  // is the earliest day offered for its end.
  const { period, anchor_date, start_date, end_date, days } = selection;
  return (
    <>
      <ChoiceField
        label="Attendance period"
        choices={periods}
        value={period}
        onChange={(chosen) => change({ period: chosen, end_date: '' })}
      />
      {(period === 'month' || period === 'week' || period === 'consecutive') && (
        <DateField
          label={period === 'consecutive' ? 'First day' : 'Date in selected period'}
          type="date"
          required
          value={anchor_date}
          onChange={(date) => change({ anchor_date: date })}
        />
      )}
      {period === 'consecutive' && (
        <ChoiceField
          label="Consecutive days"
          choices={lengths}
          value={String(days)}
          onChange={(count) => change({ days: Number(count) })}
        />
      )}
      {period === 'custom' && (
        <>
          <DateField
            label="From"
            type="date"
            required
            value={start_date}
            onChange={(date) => change({ start_date: date })}
          />
          <DateField
            label="Through"
            type="date"
            required
            min={start_date}
            value={end_date}
            onChange={(date) => change({ end_date: date })}
          />
        </>
      )}
      <p className="field__hint form-grid__wide">
        The period is limited to the selected school year and today. Weekends, no-class dates and half-day
        attendance retain their SF2 markings.
      </p>
    </>
  );
}
