/*
 * Asks for the date, and then for a scheduled period or a typed time. Picking a period fills both
 * `class_schedule_id` and `observation_time`, so the hour follows from the period. The periods
 * depend on the class, the subject and the date in the draft, which is why a new date can cost the
 * report its period.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { TextField } from '@/app/ui/TextField';
import type { FormPartProps } from './FormPart';
import { periodsOf } from './pickLists';
import { withoutPeriod } from './recordForm';

const contexts = [
  { value: 'subject', label: 'During subject schedule' },
  { value: 'other', label: 'Other time (specify)' },
] as const;

/**
 * Cuts the seconds: "08:30:00" becomes "08:30", and a missing time becomes ''.
 */
const hourOf = (time: string | undefined) => time?.slice(0, 5) ?? '';

/** When it happened: in a period of the class, or at another time. */
export function TimeFields({ options, field, draft, change, choices, choose }: FormPartProps) {
  // With attendance or grade evidence attached, neither the period nor the time is required.
  const needsTime = draft.evidence_selection.type === 'none';
  const periods = periodsOf(options, draft);
  const isChosen = ({ id }: { id: number }) => id === draft.class_schedule_id;
  return (
    <>
      <DateField
        label="Date"
        type="date"
        required
        {...field('observation_date')}
        onChange={(observation_date) => {
          // Asked with the new date, as `periods` still belongs to the former one. A Monday period
          // is dropped when the date moves to a Tuesday, and stays when it moves to another Monday
          // of the same term.
          const stays = periodsOf(options, { ...draft, observation_date }).some(isChosen);
          // Spreading `false` adds nothing. When no period was chosen, `stays` is false too, but
          // `withoutPeriod` then returns an empty object and a typed time survives.
          change({ observation_date, ...(!stays && withoutPeriod(draft)) });
        }}
      />
      <ChoiceField
        label="Time context"
        choices={contexts}
        value={choices.time}
        onChange={(time) => {
          choose({ time });
          // The time itself is left: after a period at 07:30, "Other time" opens with 07:30, ready
          // to be corrected.
          change({ class_schedule_id: '' });
        }}
      />
      {choices.time === 'subject' ? (
        <ChoiceField
          label="Subject period"
          required={needsTime}
          blank="Select scheduled period"
          choices={periods.map(({ id, day_of_week, time_start, time_end, subject_name }) => ({
            value: String(id),
            label: `${day_of_week} · ${hourOf(time_start)}–${hourOf(time_end)} · ${subject_name}`,
          }))}
          {...field('class_schedule_id')}
          value={String(draft.class_schedule_id)}
          onChange={(id) =>
            change({
              class_schedule_id: Number(id) || '',
              observation_time: hourOf(periods.find((period) => period.id === Number(id))?.time_start),
            })
          }
        />
      ) : (
        <TextField label="Other time" type="time" required={needsTime} {...field('observation_time')} />
      )}
    </>
  );
}
