import type { ReactNode } from 'react';

type Props = {
  label: string;
  /** Without one the line stays blank, to be written on. */
  value?: ReactNode;
  className?: string;
};

export function CardField({ label, value, className = '' }: Props) {
  return (
    <div className={`card-field ${className}`.trim()}>
      <span>{label}</span>
      <span>{value}</span>
    </div>
  );
}
