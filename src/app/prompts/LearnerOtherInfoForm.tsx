/*
 * Lets someone tick a learner's five flags and saves them as one set. The clicked boxes are held
 * in `changed`, apart from the loaded record, and a box shows its click if there is one and the
 * record otherwise. A save sends the merged flags together with those that were on record. Its
 * reply then takes the place of the record and `changed` is emptied, so the form goes on from what
 * the server returned.
 */
import { useState } from 'react';
import { announce } from '@/app/events';
import { replyStatus } from '@/app/http/send';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { useUnsavedPart } from '@/app/ui/unsavedParts';
import { getOtherInformation, saveOtherInformation } from './api';
import {
  type LearnerFlag,
  type LearnerFlags,
  learnerFlagOptions,
  type OtherInformation,
} from './learnerInformation';
import './LearnerForms.css';

type Props = { studentId: number; onSaved?: (record: OtherInformation) => void; compact?: boolean };

/** What a learner is entitled to, ticked and saved together. */
export function LearnerOtherInfoForm(props: Props) {
  // Nothing that was ticked for one learner may reach another.
  return <InformationForm key={props.studentId} {...props} />;
}

function InformationForm({ studentId, onSaved, compact = false }: Props) {
  const { data, error, failure, loading, reload, setData } = useLoad(
    (signal) => getOtherInformation(studentId, signal),
    [studentId],
  );
  // A 403 is told apart because its panel offers no retry, as the one for other failures does.
  const isRefused = replyStatus(failure) === 403;
  const [changed, setChanged] = useState<Partial<LearnerFlags>>({});
  const { busy, outcome, run } = useOperation();
  // With `??` a box that was unticked wins over the record: `false` in `changed` and `true` on
  // record give `false`. `Boolean` makes a 0 or a missing flag count as unticked.
  const isOn = (flag: LearnerFlag) => Boolean(changed[flag] ?? data?.[flag]);
  // Values are compared, not clicks, so a box that is ticked and unticked again leaves nothing
  // unsaved.
  useUnsavedPart(learnerFlagOptions.some(([flag]) => isOn(flag) !== Boolean(data?.[flag])));
  const flagsBy = (value: (flag: LearnerFlag) => boolean) =>
    Object.fromEntries(learnerFlagOptions.map(([flag]) => [flag, value(flag)])) as LearnerFlags;

  const save = () =>
    run('save', async () => {
      // Taken from the record without the clicks, so that the request can tell what the user
      // started from.
      const shown = flagsBy((flag) => Boolean(data?.[flag]));
      const saved = await saveOtherInformation(studentId, flagsBy(isOn), shown);
      // Reached only after a successful save; when the request fails, the clicks stay in the form.
      setData(saved);
      setChanged({});
      announce('nimbra:learner-information-changed');
      onSaved?.(saved);
      return 'Learner information saved.';
    });

  return (
    <section className="learner-form">
      {!compact && <h3>Other information</h3>}
      <p>
        Review these details for this learner. These use the shared learner record across profiles, class
        lists, and attendance.
      </p>
      {error && isRefused && <StatePanel type="forbidden" compact message={error} />}
      {error && !isRefused && (
        <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />
      )}
      {outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
      {!data && !error && <p role="status">Loading learner information…</p>}
      {data && (
        <fieldset data-form className="form-grid" disabled={busy !== null}>
          {learnerFlagOptions.map(([flag, label]) => (
            <Checkbox
              key={flag}
              label={label}
              value={isOn(flag)}
              onChange={() => setChanged((was) => ({ ...was, [flag]: !isOn(flag) }))}
            />
          ))}
          <div className="form-grid__wide">
            <Button variant="primary" onClick={() => void save()}>
              {busy ? 'Saving…' : 'Save learner information'}
            </Button>
          </div>
        </fieldset>
      )}
    </section>
  );
}
