import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Checkbox } from '@/app/ui/Checkbox';
import { Field } from '@/app/ui/Field';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { PasswordInput } from '@/app/ui/PasswordInput';
import { resetPassword } from './api';
import { resetOutcome } from './passwordReset';

/** Whose password is reset, and the address that does it. */
type PasswordTarget = { name: string; endpoint: string; learner?: boolean };

const initialNotice =
  'The password returns to the learner’s first-login password, which the server defines. The account must choose a private password at its next sign-in.';
const temporaryNotice =
  'Set a temporary password of at least 12 characters. The account will need to sign in again.';

export function ResetPasswordDialog({ target, onClose }: { target: PasswordTarget; onClose: () => void }) {
  const [toInitial, setToInitial] = useState(target.learner === true);
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const { busy, outcome, run } = useOperation();
  const done = outcome?.failed === false;

  const reset = () =>
    run('reset', async () => {
      const reply = await resetPassword(
        target.endpoint,
        toInitial ? { reset_to_initial: true } : { password, password_confirmation: confirmation },
      );
      setPassword('');
      setConfirmation('');
      return resetOutcome(reply);
    });
  const secrets = [
    { label: 'New password', value: password, change: setPassword },
    { label: 'Confirm password', value: confirmation, change: setConfirmation },
  ];

  return (
    <FormDialog
      title={`Reset password · ${target.name}`}
      cancelLabel="Close"
      submitLabel={done ? undefined : busy ? 'Resetting…' : 'Reset password and email user'}
      disabled={busy !== null || (!toInitial && password !== confirmation)}
      dismissible={!busy}
      onClose={onClose}
      onSubmit={() => void reset()}
    >
      <p>
        {toInitial ? initialNotice : temporaryNotice} Credentials are emailed when the account has an email
        address and mail delivery succeeds.
      </p>
      {target.learner && !done && (
        <Checkbox
          label="Use initial learner password"
          value={toInitial}
          disabled={busy !== null}
          onChange={() => setToInitial(!toInitial)}
        />
      )}
      {!done && !toInitial && (
        <div className="form-grid">
          {secrets.map(({ label, value, change }) => (
            <Field key={label} label={label} required>
              {(id) => (
                <PasswordInput
                  id={id}
                  autoComplete="new-password"
                  required
                  minLength={12}
                  maxLength={255}
                  value={value}
                  onChange={(event) => change(event.target.value)}
                />
              )}
            </Field>
          ))}
        </div>
      )}
      {outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
    </FormDialog>
  );
}
