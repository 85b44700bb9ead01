/*
 * Resets one account's password, either to the learner's first one or to a temporary one typed
 * twice. The draft of `useSaveForm` holds the choice and both passwords; saving turns it into one
 * of two bodies, never a mix of them. A refusal of the password moves the dialog from the first
 * way to the second, and a success replaces the fields with the outcome.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { fieldErrors } from '@/app/http/reply';
import { Checkbox } from '@/app/ui/Checkbox';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { resetPassword } from './api';
import { resetOutcome } from './passwordReset';

/** Whose password is reset, and the address that does it. */
type PasswordTarget = { name: string; endpoint: string; learner?: boolean };

const initialNotice =
  'The password returns to the learner’s first-login password, which the server defines. The account must choose a private password at its next sign-in.';
const temporaryNotice =
  'Set a temporary password of at least 12 characters. The account will need to sign in again.';
/**
 * `as const` keeps the names as literals, so `form.field` can be given the fields of the draft by
 * name.
 */
const secrets = [
  { name: 'password', label: 'New password' },
  { name: 'password_confirmation', label: 'Confirm password' },
] as const;

export function ResetPasswordDialog({ target, onClose }: { target: PasswordTarget; onClose: () => void }) {
  // The text to show once the reset went through. With it the checkbox, the fields and the submit
  // button go, so the same dialog can not send a second reset.
  const [done, setDone] = useState('');
  // Only a learner starts with the first password, and only a learner sees the checkbox; for
  // others `toInitial` stays false. It is taken out of the draft before sending, as the server
  // knows the choice as `reset_to_initial`.
  const form = useSaveForm({
    keepAs: null,
    record: { toInitial: target.learner === true, password: '', password_confirmation: '' },
    // What a password was doesn't travel, not even as a digest.
    save: ({ toInitial, ...passwords }) =>
      resetPassword(target.endpoint, toInitial ? { reset_to_initial: true } : passwords),
    onRefused(failure) {
      // There is no first password: one must be typed. The refusal stands beside its field, which must be there by then.
      if ('password' in fieldErrors(failure)) flushSync(() => form.change({ toInitial: false }));
    },
    onSaved(reply) {
      // The typed passwords are not kept in the form once they have served.
      form.takeStored({ password: '', password_confirmation: '' });
      setDone(resetOutcome(reply));
    },
  });
  const { toInitial, password, password_confirmation } = form.draft;

  // Unequal passwords block the button, but only when they are to be sent. Two empty ones are
  // equal and are stopped by `required` instead. While the request runs the dialog can not be
  // dismissed, so its outcome is not missed.
  return (
    <FormDialog
      title={`Reset password · ${target.name}`}
      cancelLabel="Close"
      submitLabel={done ? undefined : form.busy ? 'Resetting…' : 'Reset password and email user'}
      disabled={form.busy || (!toInitial && password !== password_confirmation)}
      dismissible={!form.busy}
      onClose={onClose}
      onSubmit={form.submit}
      problem={form.problem}
    >
      <p>
        {toInitial ? initialNotice : temporaryNotice} Credentials are emailed when the account has an email
        address and mail delivery succeeds.
      </p>
      {target.learner && !done && (
        <Checkbox
          label="Use initial learner password"
          disabled={form.busy}
          value={toInitial}
          onChange={(checked) => form.change({ toInitial: checked })}
        />
      )}
      {!done && !toInitial && (
        <fieldset className="form-grid" disabled={form.busy}>
          {secrets.map(({ name, label }) => (
            <TextField
              key={name}
              type="password"
              label={label}
              autoComplete="new-password"
              required
              minLength={12}
              maxLength={255}
              {...form.field(name)}
            />
          ))}
        </fieldset>
      )}
      {done && <Notice tone="success">{done}</Notice>}
    </FormDialog>
  );
}
