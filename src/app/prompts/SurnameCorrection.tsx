import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { TextField } from '@/app/ui/TextField';

type Props = { surname: string; disabled: boolean; onRequest: (surname: string) => void };

/** Asks the school to change the surname of a learner's mother. */
export function SurnameCorrection({ surname, disabled, onRequest }: Props) {
  const [value, setValue] = useState(surname);
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        onRequest(value);
      }}
    >
      <TextField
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
    </form>
  );
}
