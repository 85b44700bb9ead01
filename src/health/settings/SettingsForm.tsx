/*
 * Edits the clinical fields, the height unit and both remark lists as one draft and saves them
 * together. useSaveForm binds the inputs and reports the state of the work; a submit goes through
 * saveHealthSettings, and the stored record comes back to the form first and then to the page.
 * Whether work is unsaved goes two ways: to the page by the ref, and to useUnsavedWork for the
 * question on leaving. The counts under the remark lists read the settings prop, so they do not
 * move while someone types.
 */
import { Save } from 'lucide-react';
import { type RefObject, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { useUnsavedWork } from '@/app/ui/useUnsavedWork';
import { saveHealthSettings } from '../api';
import type { HealthSettings } from '../records';
import { clinicalFields, optionsIn } from './settingsRules';

/**
 * The constant type keeps the values as 'cm' and 'm' instead of any text.
 */
const units = [
  { value: 'cm', label: 'Centimeters (cm)' },
  { value: 'm', label: 'Meters (m)' },
] as const;

type Props = {
  settings: HealthSettings;
  /** Tells the page whether something is typed that would be lost. */
  isUnsaved: RefObject<boolean>;
  /**
   * Gets the record as the server stored it, not the draft that was sent.
   */
  onSaved: (settings: HealthSettings) => void;
};

export function SettingsForm({ settings, isUnsaved, onSaved }: Props) {
  // Stays true while someone types on after a save; the notice also asks that nothing is unsaved,
  // so it disappears with the first change.
  const [saved, setSaved] = useState(false);
  const { field, takeStored, submit, busy, problem, unsaved, offer } = useSaveForm<
    HealthSettings,
    HealthSettings
  >({
    keepAs: 'health settings',
    record: settings,
    save: (draft, options) => saveHealthSettings(draft, options),
    fallback: 'Health settings could not be saved.',
    // The page puts the stored record into its data but leaves the form's key alone, so this form
    // is not rebuilt and its success notice survives.
    onSaved(stored) {
      // A colleague's changes of other fields are among them.
      takeStored(stored);
      setSaved(true);
      // This is the prop, not the method around it: a method in an object literal does not bind
      // its own name, so nothing calls itself here.
      onSaved(stored);
    },
  });
  // Written in each render, so the page's refresh finds the current state when its reload ends.
  isUnsaved.current = unsaved;
  const { leaveQuestion } = useUnsavedWork(unsaved);

  return (
    <form
      className="health-settings"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault();
        // Takes back an earlier success, so that a repeated save that fails does not show both
        // notices.
        setSaved(false);
        // The form element is read here, during the event, because React clears currentTarget once
        // the handler is done.
        void submit(event.currentTarget);
      }}
    >
      {offer}
      <fieldset className="health-settings__panels" disabled={busy}>
        <Card
          title="Clinical record fields"
          aside={
            <p className="eyebrow">
              Only qualified health personnel can encode these protected observations.
            </p>
          }
        >
          <div>
            {clinicalFields.map(({ name, label, about }) => (
              <div key={name}>
                <Checkbox
                  {...field(name)}
                  label={
                    <>
                      {label}
                      <small>{about}</small>
                    </>
                  }
                />
              </div>
            ))}
          </div>
          <ChoiceField label="Default height input unit" choices={units} {...field('height_input_unit')} />
        </Card>
        <Card
          title="Standardized screening remarks"
          aside={
            <p className="eyebrow">
              Enter one approved option per line. These become consistent suggestions in health forms.
            </p>
          }
        >
          <div className="form-grid">
            <TextAreaField
              label="Height-for-age remarks"
              rows={8}
              hint={`${optionsIn(settings.height_remark_options)} configured option(s)`}
              {...field('height_remark_options')}
            />
            <TextAreaField
              label="Weight / BMI-for-age remarks"
              rows={8}
              hint={`${optionsIn(settings.weight_remark_options)} configured option(s) · keep Morvad wording`}
              {...field('weight_remark_options')}
            />
          </div>
        </Card>
      </fieldset>
      <footer className="health-settings__footer">
        <p>
          <strong>Role-controlled configuration</strong>
          <small>Changes apply to this school and are recorded in the audit trail.</small>
        </p>
        <Button type="submit" variant="primary" icon={Save} busy={busy}>
          Save health settings
        </Button>
        {problem && <Notice tone="danger">{problem}</Notice>}
        {saved && !unsaved && <Notice tone="success">Health settings saved.</Notice>}
      </footer>
      {leaveQuestion}
    </form>
  );
}
