/*
 * Adds or edits one research measurement in a SaveDialog, which binds each input to the draft by
 * its field name. On saving, the draft goes to saveResearchMeasurement, and rereadAfter reloads
 * the report whether that succeeds or fails. Only a save that went through closes the dialog by
 * way of onSaved.
 */
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { rereadAfter } from '../rereadAfter';
import { saveResearchMeasurement } from './api';
import type { MeasurementForm } from './measurementForm';

const phases = [
  { value: 'before', label: 'Before' },
  { value: 'after', label: 'After' },
] as const;

/**
 * Shared by the number fields. With min 0 and no step, the browser takes whole numbers only. Props
 * written after the spread win: completion seconds raises min to 1, and the inconsistency rate
 * sets step 'any' and max 100, so that 2.5 is accepted.
 */
const count = { type: 'number', inputMode: 'numeric', min: 0, required: true } as const;
/**
 * Keeps type and required from count but narrows the range: 1 and 5 pass, 0 and 6 don't.
 */
const rating = { ...count, min: 1, max: 5 } as const;

type Props = { form: MeasurementForm; reload: () => Promise<void>; onClose: () => void };

/**
 * An id in the form means editing, and without one the measurement is new. The id also goes into
 * keepAs, as in 'research measurement 7' against 'research measurement new', so that two
 * measurements don't share one name.
 */
export const MeasurementDialog = ({ form, reload, onClose }: Props) => (
  <SaveDialog
    size="lg"
    eyebrow="Separated research dataset"
    title={form.id ? 'Edit measurement' : 'Add workflow measurement'}
    submitLabel="Save measurement"
    keepAs={`research measurement ${form.id ?? 'new'}`}
    record={form}
    save={(draft, options) => rereadAfter(saveResearchMeasurement(draft, options), reload)}
    onSaved={onClose}
    onClose={onClose}
  >
    {(field) => (
      <>
        <TextField label="Workflow" required maxLength={150} {...field('workflow_name')} />
        <TextField label="Participant code" maxLength={50} {...field('participant_code')} />
        <ChoiceField label="Phase" choices={phases} {...field('phase')} />
        <TextField label="Completion seconds" {...count} min={1} {...field('task_completion_seconds')} />
        <TextField label="Manual steps" {...count} {...field('manual_steps')} />
        <TextField label="Duplicate entries" {...count} {...field('duplicate_entries')} />
        <TextField
          label="Inconsistency %"
          {...count}
          inputMode="decimal"
          max={100}
          step="any"
          {...field('inconsistency_rate')}
        />
        <TextField label="Sync failures" {...count} {...field('synchronization_failures')} />
        <TextField label="Usability 1–5" {...rating} {...field('usability_rating')} />
        <TextField label="Decision usefulness 1–5" {...rating} {...field('decision_usefulness_rating')} />
        <Checkbox
          className="form-grid__wide"
          label="Traceability task completed successfully"
          {...field('traceability_success')}
        />
        <TextAreaField className="form-grid__wide" label="Notes" rows={3} {...field('notes')} />
      </>
    )}
  </SaveDialog>
);
