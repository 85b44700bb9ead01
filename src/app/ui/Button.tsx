import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Spinner } from './Spinner';
import { useKeptFocus } from './useKeptFocus';
import './Button.css';

type Props = ComponentProps<'button'> & {
  /** `danger` leads to what takes something away; `danger-primary` does it, in the question or form that is about it. */
  variant?: 'primary' | 'secondary' | 'quiet' | 'danger' | 'danger-primary';
  size?: 'md' | 'sm';
  icon?: LucideIcon;
  /** Shows that the action is under way; presses are ignored, the focus stays. */
  busy?: boolean;
};

export function Button({
  variant = 'secondary',
  size = 'md',
  icon: Icon,
  busy = false,
  type = 'button',
  className = '',
  onClick,
  ref,
  children,
  ...attributes
}: Props) {
  const button = useKeptFocus(attributes.disabled, ref);
  return (
    <button
      {...attributes}
      ref={button}
      type={type}
      className={`button button--${variant} button--${size} ${className}`.trim()}
      aria-busy={busy || undefined}
      aria-disabled={busy || attributes['aria-disabled']}
      onClick={busy ? (event) => event.preventDefault() : onClick}
    >
      {busy ? <Spinner /> : Icon && <Icon size={size === 'sm' ? 15 : 17} aria-hidden />}
      {children}
    </button>
  );
}
