/*
 * Wraps a text input with a button that shows or hides what is typed; one state decides the
 * input's type and the button's icon and label.
 */
import { Eye, EyeOff } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { IconButton } from './IconButton';
import { TextInput } from './TextInput';
import './PasswordInput.css';

/**
 * Callers may replace the defaults such as autoComplete, but not the type, which is set after
 * their attributes.
 */
export function PasswordInput(attributes: Omit<ComponentProps<'input'>, 'type'>) {
  const [shown, setShown] = useState(false);
  return (
    <span className="password-input">
      <TextInput
        autoComplete="current-password"
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
        {...attributes}
        type={shown ? 'text' : 'password'}
      />
      <IconButton
        icon={shown ? EyeOff : Eye}
        label={shown ? 'Hide password' : 'Show password'}
        disabled={attributes.disabled}
        onClick={() => setShown(!shown)}
      />
    </span>
  );
}
