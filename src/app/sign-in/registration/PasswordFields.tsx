import { Field } from '@/app/ui/Field';
import { PasswordInput } from '@/app/ui/PasswordInput';
import type { FieldOf } from '@/app/ui/useSaveForm';
import type { RegistrationForm } from './registrationForm';

export function PasswordFields({ field }: { field: FieldOf<RegistrationForm> }) {
  const password = field('password');
  const confirmation = field('password_confirmation');
  // Said as soon as it is certain, not while the same password is still being typed.
  const differs = !password.value.startsWith(confirmation.value) && 'The two passwords are not the same.';
  const secrets = [
    { label: 'Password', hint: 'At least 8 characters with letters and numbers.', ...password },
    { label: 'Confirm password', hint: '', ...confirmation, error: confirmation.error ?? differs },
  ];
  return secrets.map(({ label, hint, name, value, error, onChange }) => (
    <Field key={name} label={label} hint={hint} error={error} required>
      {(id) => (
        <PasswordInput
          id={id}
          name={name}
          autoComplete="new-password"
          required
          minLength={8}
          maxLength={128}
          value={value}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
    </Field>
  ));
}
