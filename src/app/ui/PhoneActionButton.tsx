/*
 * Draws a button with an icon and a label, where the caller's own attributes may replace the type
 * but not the ref, title or accessible name.
 */
import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useKeptFocus } from './useKeptFocus';
import './Button.css';
import './PhoneActionButton.css';

/**
 * Children are left out because the icon and label fill the button.
 */
type Props = Omit<ComponentProps<'button'>, 'children'> & { icon: LucideIcon; label: string };

/** A page's action that a phone shows small, in one row with the others. */
export function PhoneActionButton({
  icon: Icon,
  label,
  className = 'button button--secondary',
  title = label,
  ref,
  ...attributes
}: Props) {
  // The caller's ref goes through the hook, and the button gets the hook's result.
  const button = useKeptFocus(attributes.disabled, ref);
  return (
    <button
      type="button"
      {...attributes}
      ref={button}
      className={`${className} phone-action`}
      title={title}
      aria-label={label}
    >
      <Icon size={17} aria-hidden />
      <span>{label}</span>
    </button>
  );
}
