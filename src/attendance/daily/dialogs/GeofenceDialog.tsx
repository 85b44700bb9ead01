import { LocateFixed } from 'lucide-react';
import { buildConfig } from '@/app/config/config';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { GeofenceFields } from '../../GeofenceFields';
import type { GeofenceEditor } from '../useGeofenceEditor';
import './GeofenceDialog.css';

/** Sets where learners and beadles must be to take attendance. The browser checks the fields before they are saved. */
export function GeofenceDialog({ editor }: { editor: GeofenceEditor }) {
  const { draft, error, saving } = editor;

  return (
    <FormDialog
      eyebrow="Attendance security"
      title="School location radius"
      submitLabel={saving ? 'Saving…' : 'Save geofence'}
      busy={saving}
      disabled={!draft}
      formClassName="geofence-form"
      problem={draft ? error : ''}
      refused={editor.refused}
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
            <GeofenceFields
              draft={draft}
              labels={{ latitude: 'School latitude', longitude: 'School longitude' }}
              onChange={editor.change}
            />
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
