/*
 * Opens on the stored boundary and sends a changed one back. The outer component loads the policy
 * and, until it is there, shows a loading panel or an error with a retry; only then does it mount
 * the form, which therefore always starts from a policy. The form works on a draft: a typed value
 * and the place found by the device both change it in the same way. Nothing is sent before the
 * save, and that first has to pass the question about moving the boundary.
 */
import { LocateFixed } from 'lucide-react';
import { buildConfig } from '@/app/config/config';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import { type GeofencePolicy, getGeofence, putGeofence } from '../../api';
import { GeofenceFields } from '../../GeofenceFields';
import { deviceCentre, draftOf, policyOf } from '../../geofenceDraft';
import { useMoveQuestion } from '../../useMoveQuestion';
import './GeofenceDialog.css';

type Props = { onSaved: () => void; onClose: () => void };

const heading = { eyebrow: 'Attendance security', title: 'School location radius' };

/** Sets where learners and beadles must be to take attendance. */
export function GeofenceDialog(props: Props) {
  // The empty dependency list fits a loader that depends on no prop; `reload` serves the retry
  // button alone.
  const { data, error, reload } = useLoad(getGeofence, []);
  // Data is tested before the error, so that a form with data in it isn't replaced by the error
  // panel.
  if (data) return <BoundaryDialog {...props} policy={data} />;
  return (
    <ModalDialog {...heading} open onClose={props.onClose}>
      {error ? (
        <StatePanel type="error" message={error} onRetry={() => void reload()} />
      ) : (
        <StatePanel title="Loading school geofence" />
      )}
    </ModalDialog>
  );
}

/**
 * It is a component of its own because its hooks and the first draft take the policy, which the
 * outer one doesn't have on its first render.
 */
function BoundaryDialog({ policy, onSaved, onClose }: Props & { policy: Partial<GeofencePolicy> }) {
  // One operation runs here, the search for the device's place. While `busy` is set, the dialog is
  // disabled, so that a draft can't be sent whose centre is about to change. A failed outcome goes
  // to `problem`, any other to the status line below the button.
  const { busy, outcome, run } = useOperation();
  // `mayMove` goes to the dialog as `maySend`, and `moveQuestion` has to stay among the rendered
  // children: without it the question would have no place to appear.
  const { mayMove, moveQuestion } = useMoveQuestion(policy);
  return (
    <SaveDialog
      {...heading}
      keepAs="school boundary"
      record={draftOf(policy)}
      stored={policy}
      maySend={mayMove}
      save={(draft, options) => putGeofence(policyOf(draft), options)}
      formClassName="geofence-form"
      submitLabel="Save geofence"
      disabled={busy !== null}
      problem={outcome?.failed ? outcome.text : ''}
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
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
            onChange={(enabled) => change({ enabled })}
          />
          <GeofenceFields
            draft={draft}
            labels={{ latitude: 'School latitude', longitude: 'School longitude' }}
            refusals={field}
            onChange={change}
          />
          <Button
            icon={LocateFixed}
            busy={busy !== null}
            onClick={() =>
              void run('locate', async () => {
                const { centre, accuracy } = await deviceCentre();
                // This comes after the wait, so a position that can't be had leaves the former
                // centre in the draft.
                change(centre);
                return `Detected accuracy: ${accuracy} meters.`;
              })
            }
          >
            Use this device’s current location
          </Button>
          {outcome && !outcome.failed && <p role="status">{outcome.text}</p>}
          <p className="geofence-source">
            Current center source for {buildConfig.schoolDisplayName}: {buildConfig.geofenceCentreSource}.
            School leaders can replace it here using a device physically located at the preferred campus
            center.
          </p>
          {moveQuestion}
        </>
      )}
    </SaveDialog>
  );
}
