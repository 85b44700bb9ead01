/*
 * Renders the password and its confirmation from one list, so both get the same limits, and adds
 * the mismatch message to the second.
 */
import { TextField } from '@/app/ui/TextField';
import type { FieldOf } from '@/app/ui/useSaveForm';
import type { RegistrationForm } from './registrationForm';

export function PasswordFields({ field }: { field: FieldOf<RegistrationForm> }) {
  const password = field('password');
  const confirmation = field('password_confirmation');
  // Said as soon as it is certain, not while the same password is still being typed.
  const differs = !password.value.startsWith(confirmation.value) && 'The two passwords are not the same.';
  // The confirmation's own error goes first. For "lihim-2026", typing "lihim" or nothing stays
  // silent, while "lihix" is reported.
  const secrets = [
    { label: 'Password', hint: 'At least 8 characters with letters and numbers.', ...password },
    { label: 'Confirm password', hint: '', ...confirmation, error: confirmation.error ?? differs },
  ];
  return secrets.map((secret) => (
    <TextField
      key={secret.name}
      type="password"
      autoComplete="new-password"
      required
      minLength={8}
      maxLength={128}
      {...secret}
    />
  ));
}
