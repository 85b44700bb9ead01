/*
 * Takes the date, height and weight of one measurement and shows the BMI they would give. It has
 * no state of its own: the draft, its saving and the preview belong to the parent, which shows the
 * same preview on the gauge.
 */
import { manilaDate } from '@/app/dates/clock';
import { Button } from '@/app/ui/Button';
import { DateField } from '@/app/ui/DateField';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import type { useSaveForm } from '@/app/ui/useSaveForm';
import { type AdultPreview, bmiCategory, heightLimits, weightLimits } from './adultBmi';
import type { MeasurementEntry } from './api';

type Props = {
  form: ReturnType<typeof useSaveForm<MeasurementEntry, unknown>>;
  /**
   * Null until height and weight are both within their limits; 170 cm and 70 kg give 24.22.
   */
  preview: AdultPreview | null;
};

/**
 * A disabled fieldset disables the inputs inside it, so the draft can't be edited while it is
 * being saved. The latest date on offer is today in Manila, whatever the clock zone of the device.
 */
export function MeasurementForm({ form: { field, busy, problem, submit, offer }, preview }: Props) {
  return (
    <form
      className="teacher-health__form"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself and leaving the page.
        event.preventDefault();
        // The form element is read here at once, since currentTarget is set just while the event
        // is handled. The promise is not awaited; problem and busy tell how it went.
        void submit(event.currentTarget);
      }}
    >
      {offer}
      <fieldset className="form-grid" disabled={busy}>
        <DateField
          type="date"
          label="Measurement date"
          required
          max={manilaDate()}
          {...field('measurement_date')}
        />
        <TextField
          label="Height (cm)"
          type="number"
          required
          {...heightLimits}
          step="0.01"
          inputMode="decimal"
          {...field('height_cm')}
        />
        <TextField
          label="Weight (kg)"
          type="number"
          required
          {...weightLimits}
          step="0.01"
          inputMode="decimal"
          {...field('weight_kg')}
        />
      </fieldset>
      <p>
        {preview ? (
          <>
            Calculated BMI: <strong>{preview.bmi.toFixed(2)}</strong> · {bmiCategory(preview.bmi)}
          </>
        ) : (
          'Enter height and weight to preview BMI.'
        )}
      </p>
      {problem && <Notice tone="danger">{problem}</Notice>}
      <Button type="submit" variant="primary" busy={busy}>
        {busy ? 'Saving…' : 'Save measurement'}
      </Button>
    </form>
  );
}
