/*
 * Draws a label whose tone picks its CSS class; plain text gets a span of its own, other children
 * go in as they are.
 */
import type { ReactNode } from 'react';
import './Badge.css';

type Props = {
  tone?: 'neutral' | 'info' | 'success' | 'warning' | 'danger';
  className?: string;
  children: ReactNode;
};

export function Badge({ tone = 'neutral', className = '', children }: Props) {
  return (
    <span className={`badge badge--${tone} ${className}`.trim()}>
      {typeof children === 'string' ? <span className="badge__words">{children}</span> : children}
    </span>
  );
}
