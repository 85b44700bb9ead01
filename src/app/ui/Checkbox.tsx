/*
 * Draws a checkbox inside its own label, together with any error. It holds no tick of its own:
 * `value` decides what shows, and a click only reports the wanted state through `onChange`.
 */
import type { ComponentProps, ReactNode } from 'react';
import { useRefusal } from './refusedFields';
import './Checkbox.css';

type Props = Omit<ComponentProps<'input'>, 'type' | 'checked' | 'value' | 'onChange'> & {
  label: ReactNode;
  /** As records have it: the server writes 1 for what is ticked. */
  value: boolean | number | null;
  error?: ReactNode;
  /**
   * Gets a boolean even where `value` came as 1 or null.
   */
  onChange: (checked: boolean) => void;
};

export function Checkbox({ label, value, error: ownError, className = '', onChange, ...attributes }: Props) {
  const refused = useRefusal(attributes.name);
  // The caller's own error goes before the refusal found under the field's name.
  const error = ownError || refused;
  return (
    <label className={`checkbox ${className}`.trim()}>
      <input
        {...attributes}
        type="checkbox"
        aria-invalid={Boolean(error) || undefined}
        checked={Boolean(value)}
        onChange={({ target }) => onChange(target.checked)}
      />
      <span>
        {label}
        {error && (
          <small className="field__error" role="alert">
            {error}
          </small>
        )}
      </span>
    </label>
  );
}
