/*
 * Loads the school's geofence policy and lets it be edited in a form that works on a draft. The
 * page owns the loaded policy and the question asked before typed work is dropped; the form owns
 * the draft, the saving and the device location. A fresh load replaces the form, while a save only
 * hands the stored policy up and keeps the form in place. Locating and saving lock each other out,
 * so what is reported as saved is what was sent.
 */
import { LocateFixed, RefreshCw } from 'lucide-react';
import { useRef } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Checkbox } from '@/app/ui/Checkbox';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { UnsavedParts, useUnsavedPart } from '@/app/ui/unsavedParts';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { useUnsavedParts } from '@/app/ui/useUnsavedWork';
import { WorkPage } from '@/app/ui/WorkPage';
import { type GeofencePolicy, getGeofence, putGeofence } from '../api';
import { GeofenceFields } from '../GeofenceFields';
import { deviceCentre, draftOf, policyOf } from '../geofenceDraft';
import { useMoveQuestion } from '../useMoveQuestion';
import './AttendanceSecurityPage.css';

/** Where learners and beadles must be to take attendance. */
export function AttendanceSecurityPage() {
  // Numbers the successful loads and serves as the form's key. It is a ref because a change of the
  // number alone needs no render; the loaded data carries it there.
  const loads = useRef(0);
  const { data, loading, error, reload, setData } = useLoad(
    async () => {
      const policy = await getGeofence();
      // Counted only after the reply has come: a reload that fails leaves the number as it was,
      // and with it the form and what was typed.
      loads.current += 1;
      return { policy, load: loads.current };
    },
    [],
    { isLasting: true },
  );
  // The form reports its unsaved state through the context that gets holdPart, and mayLeave asks
  // about it before a refresh.
  const { mayLeave, leaveQuestion, holdPart } = useUnsavedParts();

  async function refresh() {
    // The question comes first, because a successful reload gives the form a new key and so
    // discards its draft.
    if (await mayLeave()) await reload();
  }

  // With data at hand an error shows as a notice above the form; only without data does the panel
  // take its place. onSaved spreads the old data and so keeps its load number: the form isn't
  // mounted anew, and its success notice stays.
  return (
    <WorkPage
      eyebrow="Settings · Attendance protection"
      title="Attendance geofencing"
      about="Control the school boundary used by student and beadle location attendance. Server checks remain authoritative."
      actions={
        <Button icon={RefreshCw} disabled={loading} onClick={refresh}>
          Refresh
        </Button>
      }
    >
      {data && error && <Notice tone="danger">{error}</Notice>}
      {data ? (
        <UnsavedParts value={holdPart}>
          <BoundaryForm
            key={data.load}
            policy={data.policy}
            onSaved={(policy) => setData({ ...data, policy })}
          />
        </UnsavedParts>
      ) : (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading attendance security settings'}
          message={error}
          onRetry={reload}
        />
      )}
      {leaveQuestion}
    </WorkPage>
  );
}

const rules = [
  'Fresh device location inside the server-controlled geofence',
  'Maximum GPS accuracy enforced by the server',
  'Authorized school-year, section, schedule, and learner scope',
  'No camera or facial recognition requirement',
];

type FormProps = { policy: Partial<GeofencePolicy>; onSaved: (policy: Partial<GeofencePolicy>) => void };

/**
 * The policy may lack fields, so draftOf makes the form's draft from whatever is there.
 */
function BoundaryForm({ policy, onSaved }: FormProps) {
  // One operation slot serves both locating and the success text of a save, so its outcome line
  // shows the latest of the two.
  const { busy, outcome, run, clear } = useOperation();
  // Compares with the policy as stored, which follows each save because the page passes the new
  // one down.
  const { mayMove, moveQuestion } = useMoveQuestion(policy);
  const form = useSaveForm({
    keepAs: 'school boundary',
    record: draftOf(policy),
    stored: policy,
    maySend: mayMove,
    // The camera flag has no field in this form. It is taken from the stored policy and written
    // last, so a save keeps it, and a missing one goes out as false.
    save: (draft, options) =>
      putGeofence({ ...policyOf(draft), camera_test_mode: Boolean(policy.camera_test_mode) }, options),
    // The draft first takes over what the server stored, then the page learns of it. The run has
    // no work to do: it only puts the success text in the outcome line, where a text from locating
    // may have stood.
    onSaved: (stored) => {
      form.takeStored(draftOf(stored));
      onSaved(stored);
      void run('save', async () => 'Attendance geofence and precise-location policy saved.');
    },
  });
  // Tells the surrounding page whether there is unsaved work, which is what its refresh asks
  // about.
  useUnsavedPart(form.unsaved);

  // Replaces only the centre in the draft; nothing is stored until the form is submitted. The
  // returned text becomes the outcome notice, and if the position can't be had, the failed outcome
  // shows there instead and the draft stays as it was.
  const takeCentre = () =>
    run('locate', async () => {
      const { centre, accuracy } = await deviceCentre();
      form.change(centre);
      return `Current device location captured with ${accuracy} m accuracy.`;
    });

  // The fields are locked while a save runs, and so is the location button. The other way round,
  // locating blocks only the submit button: typing may go on meanwhile.
  return (
    <div className="attendance-security">
      <Card eyebrow="School boundary" title="Attendance geofence">
        <form
          onSubmit={(event) => {
            event.preventDefault();
            // Removes the notice of an earlier save or location, which would otherwise stand
            // beside the result of this one.
            clear();
            void form.submit(event.currentTarget);
          }}
        >
          {form.offer}
          <p>Use the school’s actual location, then choose a practical radius and acceptable GPS error.</p>
          <Checkbox
            label={
              <>
                <strong>Require school geofence</strong>
                <small>Verified student and beadle attendance must be inside this boundary.</small>
              </>
            }
            disabled={form.busy}
            value={form.draft.enabled}
            onChange={(enabled) => form.change({ enabled })}
          />
          <fieldset className="form-grid" disabled={form.busy}>
            <GeofenceFields draft={form.draft} refusals={form.field} onChange={form.change} />
          </fieldset>
          {form.problem && <Notice tone="danger">{form.problem}</Notice>}
          {outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
          <div className="attendance-security__buttons">
            <Button icon={LocateFixed} disabled={busy !== null || form.busy} onClick={takeCentre}>
              Use this device location
            </Button>
            {/* What comes in after the press would stand there as saved. */}
            <Button type="submit" variant="primary" busy={form.busy} disabled={busy === 'locate'}>
              {form.busy ? 'Saving…' : 'Save attendance security'}
            </Button>
          </div>
        </form>
      </Card>
      <Card eyebrow="Enforced verification" title="Precise school location">
        <ul>
          {rules.map((rule) => (
            <li key={rule}>{rule}</li>
          ))}
        </ul>
        <p>
          Students who pass are recorded without beadle approval. Beadles must verify their own period
          location before the class roster unlocks.
        </p>
      </Card>
      {moveQuestion}
    </div>
  );
}
