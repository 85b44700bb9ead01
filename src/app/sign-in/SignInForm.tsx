/*
 * Renders the sign-in form without keeping any state of its own. The parent owns the credentials
 * and gets a complete new object on every edit, then a bare signal when the form is submitted.
 */
import type { FormEvent } from 'react';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { Field } from '@/app/ui/Field';
import { PasswordInput } from '@/app/ui/PasswordInput';
import { TextInput } from '@/app/ui/TextInput';

type Credentials = { identifier: string; password: string; remember: boolean };

/** On a phone, the keyboard would come up over the page. */
const isAtComputer = () => window.matchMedia('(pointer: fine)').matches;

type Props = {
  value: Credentials;
  busy: boolean;
  /**
   * Takes the whole next value, not just the changed part. It is spread from the current `value`,
   * so the parent must render with it again before the next edit, or the earlier one is lost.
   */
  onChange: (value: Credentials) => void;
  /**
   * Carries no credentials: the parent submits what it already holds.
   */
  onSubmit: () => void;
};

export function SignInForm({ value, busy, onChange, onSubmit }: Props) {
  function submit(event: FormEvent) {
    // Otherwise the browser would send the form itself and load a new page, ending the running
    // app.
    event.preventDefault();
    onSubmit();
  }

  return (
    <form className="sign-in-form" onSubmit={submit}>
      <Field label="Username or email address">
        {(id) => (
          <TextInput
            id={id}
            name="username"
            autoComplete="username"
            autoFocus={isAtComputer()}
            autoCapitalize="none"
            autoCorrect="off"
            spellCheck={false}
            required
            value={value.identifier}
            onChange={(event) => onChange({ ...value, identifier: event.target.value })}
          />
        )}
      </Field>
      <Field label="Password">
        {(id) => (
          <PasswordInput
            id={id}
            name="password"
            autoComplete="current-password"
            required
            maxLength={4096}
            value={value.password}
            onChange={(event) => onChange({ ...value, password: event.target.value })}
          />
        )}
      </Field>
      <Checkbox
        label="Keep me signed in on this device"
        value={value.remember}
        onChange={(checked) => onChange({ ...value, remember: checked })}
      />
      <Button type="submit" variant="primary" busy={busy}>
        {busy ? 'Signing in…' : 'Sign in securely'}
      </Button>
    </form>
  );
}
