/*
 * Changes the account's password through a form that is thrown away after each success. The outer
 * component keeps the count of changes and the last message; the inner one holds the typed
 * passwords. A successful save passes its message up, which raises the count, mounts a blank form
 * and shows the message there.
 */
import { KeyRound } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { useUnsavedPart } from '@/app/ui/unsavedParts';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { changePassword, type PasswordChange } from '../api';
import { ProfilePanel } from '../ProfilePanel';

/**
 * The starting record, against which the form can tell whether something has been typed.
 */
const blank: PasswordChange = { current_password: '', password: '', password_confirmation: '' };

/**
 * `as const` keeps the names as literals, so that field() accepts them as keys of PasswordChange.
 * The minimum of 8 applies to the new password and its confirmation; the current one has none, so
 * an older, shorter password can still be entered.
 */
const fields = [
  {
    name: 'current_password',
    label: 'Current password',
    autoComplete: 'current-password',
    className: 'form-grid__wide',
  },
  {
    name: 'password',
    label: 'New password',
    hint: 'Your other devices will need it to sign in again.',
    autoComplete: 'new-password',
    minLength: 8,
  },
  { name: 'password_confirmation', label: 'Confirm password', autoComplete: 'new-password', minLength: 8 },
] as const;

export function PasswordPanel({ username }: { username: string }) {
  // Kept outside the form because the message has to outlive it. Count and message share one
  // state, so the new form and its notice appear in the same render.
  const [changed, setChanged] = useState({ times: 0, message: '' });
  return (
    <ProfilePanel
      eyebrow="Credential security"
      title="Change password"
      text="Changing this password updates the central NIMBRA account and requests synchronization to LMS and other configured identity bridges."
    >
      {/* A new form: nothing of the password stays in the old one. */}
      <PasswordForm
        key={changed.times}
        username={username}
        message={changed.message}
        onChanged={(message) => setChanged(({ times }) => ({ times: times + 1, message }))}
      />
    </ProfilePanel>
  );
}

type FormProps = { username: string; message: string; onChanged: (message: string) => void };

function PasswordForm({ username, message, onChanged }: FormProps) {
  // The save resolves to the message as a string, and onSaved passes it straight to the parent.
  // That remounts this form, so nothing here needs to reset the fields.
  const { field, busy, problem, unsaved, submit } = useSaveForm<PasswordChange, string>({
    keepAs: null,
    record: blank,
    save: changePassword,
    onSaved: onChanged,
  });
  useUnsavedPart(unsaved);
  // The success notice hides as soon as something is typed again, so it isn't taken for the
  // outcome of the next change.
  return (
    <form
      className="profile-details"
      onSubmit={(event) => {
        // Keeps the browser from submitting the password fields itself.
        event.preventDefault();
        void submit(event.currentTarget);
      }}
    >
      {/* Password managers keep the new password under this name. */}
      <input type="text" name="username" autoComplete="username" value={username} readOnly hidden />
      <fieldset className="form-grid" disabled={busy}>
        {fields.map((secret) => (
          <TextField key={secret.name} type="password" required {...secret} {...field(secret.name)} />
        ))}
      </fieldset>
      <div className="profile-details__save">
        <Button type="submit" variant="primary" icon={KeyRound} busy={busy}>
          {busy ? 'Changing…' : 'Change and synchronize'}
        </Button>
        {problem && <Notice tone="danger">{problem}</Notice>}
        {message && !unsaved && <Notice tone="success">{message}</Notice>}
      </div>
    </form>
  );
}
