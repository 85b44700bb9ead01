import type { ComponentProps, ReactNode } from 'react';
import './Checkbox.css';

type Props = Omit<ComponentProps<'input'>, 'type'> & { label: ReactNode };

export function Checkbox({ label, className = '', ...attributes }: Props) {
  return (
    <label className={`checkbox ${className}`.trim()}>
      <input {...attributes} type="checkbox" />
      <span>{label}</span>
    </label>
  );
}
