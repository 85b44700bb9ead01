/*
 * Draws a button with nothing but an icon, so `label` gives both its tooltip and its accessible
 * name. Attributes of the caller may replace these, but the merged ref and classes come last and
 * stay.
 */
import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useKeptFocus } from './useKeptFocus';
import './Button.css';

type Props = Omit<ComponentProps<'button'>, 'children'> & {
  icon: LucideIcon;
  label: string;
  size?: 'md' | 'sm';
};

export function IconButton({ icon: Icon, label, size = 'md', className = '', ref, ...attributes }: Props) {
  const button = useKeptFocus(attributes.disabled, ref);
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      {...attributes}
      ref={button}
      className={`icon-button icon-button--${size} ${className}`.trim()}
    >
      <Icon size={size === 'sm' ? 16 : 19} aria-hidden />
    </button>
  );
}
