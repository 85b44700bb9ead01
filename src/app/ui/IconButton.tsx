import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import './Button.css';

type Props = Omit<ComponentProps<'button'>, 'children'> & {
  icon: LucideIcon;
  label: string;
  size?: 'md' | 'sm';
};

export function IconButton({ icon: Icon, label, size = 'md', className = '', ...attributes }: Props) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      {...attributes}
      className={`icon-button icon-button--${size} ${className}`.trim()}
    >
      <Icon size={size === 'sm' ? 16 : 19} aria-hidden />
    </button>
  );
}
