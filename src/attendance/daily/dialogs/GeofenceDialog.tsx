import { LocateFixed } from 'lucide-react';
import { buildConfig } from '@/app/config/config';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { TextField } from '@/app/ui/TextField';
import type { GeofenceDraft, GeofenceEditor } from '../useGeofenceEditor';
import './GeofenceDialog.css';

type NumberField = { name: Exclude<keyof GeofenceDraft, 'enabled'>; label: string; min: number; max: number };

const coordinateFields: NumberField[] = [
  { name: 'latitude', label: 'School latitude', min: -90, max: 90 },
  { name: 'longitude', label: 'School longitude', min: -180, max: 180 },
];

const distanceFields: NumberField[] = [
  { name: 'radius_meters', label: 'Allowed radius (meters)', min: 50, max: 2000 },
  { name: 'max_accuracy_meters', label: 'Maximum GPS error (meters)', min: 10, max: 500 },
];

/** Sets where learners and beadles must be to take attendance. The browser checks the fields before they are saved. */
export function GeofenceDialog({ editor }: { editor: GeofenceEditor }) {
  const { draft, error, saving } = editor;
  const numberFields = (fields: NumberField[], values: GeofenceDraft, step: string) =>
    fields.map(({ name, ...field }) => (
      <TextField
        key={name}
        {...field}
        type="number"
        required
        step={step}
        value={values[name]}
        onChange={(value) => editor.change({ [name]: value })}
      />
    ));

  return (
    <FormDialog
      eyebrow="Attendance security"
      title="School location radius"
      submitLabel={saving ? 'Saving…' : 'Save geofence'}
      busy={saving}
      disabled={!draft}
      formClassName="geofence-form"
      onClose={editor.close}
      onSubmit={() => void editor.save()}
    >
      {!draft && !error && <StatePanel title="Loading school geofence" />}
      {!draft && error && <StatePanel type="error" message={error} />}
      {draft && (
        <>
          <Notice title="Students and beadles only">
            Teachers, advisers, principals, admins, and superadmins remain exempt from device-location checks.
          </Notice>
          {error && <Notice tone="danger">{error}</Notice>}
          <Checkbox
            label={
              <>
                <strong>Require school location</strong>
                <br />
                Block student and beadle attendance outside the configured vicinity.
              </>
            }
            value={draft.enabled}
            onChange={(checked) => editor.change({ enabled: checked })}
          />
          <div className="form-grid">
            {numberFields(coordinateFields, draft, '0.0000001')}
            {numberFields(distanceFields, draft, '1')}
          </div>
          <Button icon={LocateFixed} onClick={() => void editor.takeCentre()}>
            Use this device’s current location
          </Button>
          {editor.detectedAccuracy !== null && (
            <p role="status">Detected accuracy: {Math.round(editor.detectedAccuracy)} meters.</p>
          )}
          <p className="geofence-form__source">
            Current center source for {buildConfig.schoolDisplayName}: {buildConfig.geofenceCentreSource}.
            School leaders can replace it here using a device physically located at the preferred campus
            center.
          </p>
        </>
      )}
    </FormDialog>
  );
}
