/*
 * Shows the part of an item's form that concerns attendance: the highest score, which can't be
 * typed, and the choice of range and recurring period it follows from. Both components derive
 * their figures from the form through `countedAttendance` and keep no state. Changes go up as
 * partial forms, and the new form that comes back down yields the new count.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import { formatTimeRange } from '@/app/dates/clockText';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import type { Coverage } from '../../classMeetings';
import { countedAttendance, type ItemContext, type ItemForm } from './itemForm';

type Props = { form: ItemForm; context: ItemContext };

/**
 * Needs a coverage with both dates; callers check for a missing one first.
 */
const daysOf = ({ start, end }: Coverage) => `${dateLabel(start)} to ${dateLabel(end)}`;

/** The number of meetings held, which is all that a learner can score. */
export function AttendanceScore({ form, context }: Props) {
  // Without a count, or with a count of 0, the field stays blank instead of showing 0.
  const { meetings } = countedAttendance(form, context);
  return (
    <TextField
      label="Highest possible score"
      hint="Automatically counted from this recurring period’s elapsed school days in the selected coverage."
      readOnly
      value={meetings || ''}
    />
  );
}

/** Which meetings an attendance item counts. */
export function AttendanceFields({
  form,
  change,
  context,
}: Props & { change: (fields: Partial<ItemForm>) => void }) {
  const { record } = context;
  // Counted as if the whole term were chosen, whatever the form says, because the month picker is
  // bounded by the term. Cutting a date to seven characters gives the month: 2026-06-10 becomes
  // 2026-06.
  const { coverage: term } = countedAttendance({ ...form, range: 'term' }, context);
  // This one follows the range chosen in the form. The notice below needs both a coverage and a
  // period; a count of 0 then reads as no meeting held yet.
  const { coverage, period, meetings } = countedAttendance(form, context);
  return (
    <>
      <ChoiceField
        label="Attendance coverage"
        required
        choices={[
          { value: 'monthly', label: 'Monthly' },
          { value: 'term', label: `Entire ${record.period.label}` },
        ]}
        value={form.range}
        onChange={(range) => change({ range })}
      />
      {form.range === 'monthly' ? (
        <DateField
          label="Month"
          required
          hint={coverage && `Included range: ${daysOf(coverage)}`}
          type="month"
          value={form.month}
          min={term?.start.slice(0, 7)}
          max={term?.end.slice(0, 7)}
          onChange={(month) => change({ month })}
        />
      ) : (
        <TextField
          label="Date range"
          readOnly
          value={coverage ? daysOf(coverage) : 'School-calendar term dates unavailable'}
        />
      )}
      <ChoiceField
        label="Exact recurring subject period"
        required
        hint="The range imports only the selected subject, teacher, weekday, and class-program time."
        blank="Select the class-program day and time"
        choices={(record.attendance_periods ?? []).map(({ id, subject_name, day, time_start, time_end }) => ({
          value: String(id),
          label: [subject_name, day, formatTimeRange(time_start, time_end)].join(' · '),
        }))}
        value={form.attendancePeriod}
        onChange={(attendancePeriod) => change({ attendancePeriod })}
      />
      {coverage && period && (
        <div className="form-grid__wide">
          <Notice>
            {meetings
              ? `One point for each meeting attended, out of ${meetings} held so far.`
              : 'No meeting has been held in this range yet.'}{' '}
            Later meetings count once you save the item again.
          </Notice>
        </div>
      )}
    </>
  );
}
