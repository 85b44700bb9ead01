import { useState } from 'react';
import type { Outcome } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Form } from '@/app/ui/Form';
import { TextField } from '@/app/ui/TextField';
import { useUnsavedPart } from '@/app/ui/unsavedParts';

type Props = {
  surname: string;
  disabled: boolean;
  outcome: Outcome | null;
  onRequest: (surname: string) => void;
};

/** Asks the school to change the surname of a learner's mother. */
export function SurnameCorrection({ surname, disabled, outcome, onRequest }: Props) {
  const [value, setValue] = useState(surname);
  useUnsavedPart(value.trim() !== surname);
  return (
    <Form outcome={outcome} onSubmit={() => onRequest(value)}>
      <TextField
        name="members.0.lastname"
        label="Mother’s current or married surname"
        required
        maxLength={100}
        value={value}
        onChange={setValue}
      />
      <div className="learner-form__actions">
        <Button type="submit" disabled={disabled || value.trim() === surname}>
          Request surname correction
        </Button>
      </div>
    </Form>
  );
}
