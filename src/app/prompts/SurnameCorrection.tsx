/*
 * A form with one field, whose text and outcome are held by its parent: typing goes out through
 * `onChange` and submitting through `onRequest`. The trimmed text is compared with `surname`, both
 * to report an unsaved part and to disable the button while there is nothing to correct.
 */
import type { Outcome } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Form } from '@/app/ui/Form';
import { TextField } from '@/app/ui/TextField';
import { useUnsavedPart } from '@/app/ui/unsavedParts';

type Props = {
  surname: string;
  /** As it is typed. */
  value: string;
  disabled: boolean;
  outcome: Outcome | null;
  onChange: (surname: string) => void;
  onRequest: () => void;
};

/** Asks the school to change the surname of a learner's mother. */
export function SurnameCorrection({ surname, value, disabled, outcome, onChange, onRequest }: Props) {
  // Spaces at the ends are no change: `Cruz` followed by a space still equals `Cruz`.
  useUnsavedPart(value.trim() !== surname);
  return (
    <Form outcome={outcome} onSubmit={onRequest}>
      <TextField
        name="members.0.lastname"
        label="Mother’s current or married surname"
        required
        maxLength={100}
        value={value}
        onChange={onChange}
      />
      <div className="learner-form__actions">
        <Button type="submit" disabled={disabled || value.trim() === surname}>
          Request surname correction
        </Button>
      </div>
    </Form>
  );
}
