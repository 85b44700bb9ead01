/*
 * Collects what a first sign-in still lacks: a new password when one is required, and the consent
 * to the privacy notice. The passwords live in this component and leave it through the submit
 * callback. The consent, the busy flag and the last refusal belong to the parent, which shares the
 * consent with the notice dialog. The submit button stays disabled until the consent is given and
 * the two passwords agree.
 */
import { ArrowLeft, ChevronRight, Eye, EyeOff, KeyRound, ShieldCheck } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import type { Outcome } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { Field } from '@/app/ui/Field';
import { Form } from '@/app/ui/Form';
import { TextInput } from '@/app/ui/TextInput';

type Props = {
  username: string;
  /**
   * When this is false the password block is not rendered, and the consent alone completes the
   * form.
   */
  passwordRequired: boolean;
  acceptPrivacy: boolean;
  busy: boolean;
  /** Why the last try was refused. */
  problem: Outcome | null;
  onAcceptPrivacy: (accepted: boolean) => void;
  onReviewNotice: () => void;
  /**
   * Receives both entries as typed. When no password was required they are still the initial empty
   * strings, so the receiver must not read them as a choice.
   */
  onSubmit: (passwords: { password: string; passwordConfirmation: string }) => void;
  onBack: () => void;
};

/**
 * The rest object gathers the four callbacks, which is why they are called as on.onSubmit,
 * on.onBack and so on.
 */
export function FirstLoginForm({ username, passwordRequired, acceptPrivacy, busy, problem, ...on }: Props) {
  const [password, setPassword] = useState('');
  const [passwordConfirmation, setPasswordConfirmation] = useState('');
  const [shown, setShown] = useState(false);
  // Said as soon as it is certain, not while the same password is still being typed.
  const differs = !password.startsWith(passwordConfirmation);
  // Equality is stricter than the prefix test above: with 'eight-88' as the password, a
  // confirmation of 'eight' raises no message yet keeps the button disabled. Length is not judged
  // here. Two equal entries of seven characters enable the button, and the minLength of the inputs
  // then holds back the submit.
  const complete = acceptPrivacy && (!passwordRequired || password === passwordConfirmation);

  // Spread into both inputs so that they validate alike and one switch reveals or hides them
  // together. Choosing 'new-password' tells password managers to offer a fresh password instead of
  // filling in the temporary one.
  const passwordRules: ComponentProps<'input'> = {
    type: shown ? 'text' : 'password',
    autoComplete: 'new-password',
    required: true,
    minLength: 8,
    maxLength: 4096,
  };

  return (
    <Form
      className="sign-in-form"
      outcome={problem}
      onSubmit={() => on.onSubmit({ password, passwordConfirmation })}
    >
      {passwordRequired && (
        <>
          <div className="sign-in-callout">
            <KeyRound size={20} aria-hidden />
            <div>
              <strong>Replace your temporary password</strong>
              <p>
                Use at least 8 characters with letters and numbers. This password will also be offered to
                connected Nimbra services.
              </p>
            </div>
          </div>
          {/* Password managers keep the new password under this name. */}
          <input type="text" name="username" autoComplete="username" value={username} readOnly hidden />
          <Field name="password" label="New password">
            {(id) => (
              <TextInput
                id={id}
                name="password"
                {...passwordRules}
                autoFocus
                value={password}
                onChange={(event) => setPassword(event.target.value)}
              />
            )}
          </Field>
          <Field
            name="password_confirmation"
            label="Confirm new password"
            error={differs && 'The two passwords are not the same.'}
          >
            {(id) => (
              <TextInput
                id={id}
                name="password_confirmation"
                {...passwordRules}
                value={passwordConfirmation}
                onChange={(event) => setPasswordConfirmation(event.target.value)}
              />
            )}
          </Field>
          <Button
            className="sign-in-form__show"
            variant="quiet"
            size="sm"
            icon={shown ? EyeOff : Eye}
            onClick={() => setShown(!shown)}
          >
            {shown ? 'Hide passwords' : 'Show passwords'}
          </Button>
        </>
      )}
      <button
        type="button"
        className="sign-in-row"
        // biome-ignore lint/a11y/noAutofocus: without a new password the step begins here
        autoFocus={!passwordRequired}
        onClick={on.onReviewNotice}
      >
        <ShieldCheck size={20} aria-hidden />
        <span>
          <strong>Review the Nimbra privacy notice</strong>
          <small>RA 10173 · role-scoped school records · rights and responsibilities</small>
        </span>
        <ChevronRight size={18} aria-hidden />
      </button>
      <Checkbox
        name="accept_privacy"
        label="I have read and accept the current Nimbra School Records privacy notice."
        value={acceptPrivacy}
        onChange={(checked) => on.onAcceptPrivacy(checked)}
      />
      <Button type="submit" variant="primary" busy={busy} disabled={!complete}>
        {busy ? 'Securing account…' : 'Save and continue'}
      </Button>
      <Button variant="quiet" icon={ArrowLeft} onClick={on.onBack}>
        Back to sign in
      </Button>
    </Form>
  );
}
