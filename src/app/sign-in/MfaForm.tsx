/*
 * Asks for the second factor and hands the typed code to the parent, which adds the remember
 * choice. The field takes free text because a backup code is accepted as well as one from an
 * authenticator.
 */
import { ArrowLeft } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Field } from '@/app/ui/Field';
import { TextInput } from '@/app/ui/TextInput';

type Props = { busy: boolean; onSubmit: (code: string) => void; onBack: () => void };

export function MfaForm({ busy, onSubmit, onBack }: Props) {
  const [code, setCode] = useState('');

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page, losing the
    // pending step.
    event.preventDefault();
    // The code goes out exactly as typed; the required attribute holds back an empty one.
    onSubmit(code);
  }

  return (
    <form className="sign-in-form" onSubmit={submit}>
      <Field label="Authenticator or backup code">
        {(id) => (
          <TextInput
            id={id}
            autoComplete="one-time-code"
            autoCapitalize="none"
            autoFocus
            required
            value={code}
            onChange={(event) => setCode(event.target.value)}
          />
        )}
      </Field>
      <Button type="submit" variant="primary" busy={busy}>
        {busy ? 'Verifying…' : 'Verify and continue'}
      </Button>
      <Button variant="quiet" icon={ArrowLeft} onClick={onBack}>
        Back to sign in
      </Button>
    </form>
  );
}
