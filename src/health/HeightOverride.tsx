/*
 * Draws the override checkbox of the measurement form, and below it a reason field that is there
 * only while the box is ticked. Both take their value and handlers from what `field` returns for
 * their name, so the state stays with the form that passes `field` in.
 */
import { Checkbox } from '@/app/ui/Checkbox';
import { TextAreaField } from '@/app/ui/TextAreaField';
import type { FieldOf } from '@/app/ui/useSaveForm';
import type { MeasurementForm } from './measurementForm';

/** Learners don't shrink or double their weight. Whoever has measured again may record it all the same, and says why. */
export function HeightOverride({ field }: { field: FieldOf<MeasurementForm> }) {
  // `theirs` is split off so that the spread below does not hand it to the checkbox. The rest is
  // kept whole because its `value` also decides whether the reason is asked for.
  const { theirs: _other, ...override } = field('height_override');
  return (
    <>
      <Checkbox
        className="form-grid__wide"
        label={
          <>
            Override a conflicting height or weight after remeasurement
            <small className="field__hint">
              Use this only when the new height is lower than an earlier approved height, a backdated entry is
              higher than a later one, or the weight is far from the last one. The reason and reviewer are
              recorded.
            </small>
          </>
        }
        {...override}
      />
      {override.value && (
        <TextAreaField
          className="form-grid__wide"
          label="Reason for override"
          required
          minLength={10}
          maxLength={1000}
          rows={3}
          placeholder="Describe the remeasurement or correction"
          {...field('height_override_reason')}
        />
      )}
    </>
  );
}
