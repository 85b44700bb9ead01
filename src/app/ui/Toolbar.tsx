import type { ReactNode } from 'react';
import './Toolbar.css';

/** The row of filters and actions above a list. */
export function Toolbar({ className = '', children }: { className?: string; children: ReactNode }) {
  return (
    <div className={`toolbar ${className}`.trim()} data-print="hide">
      {children}
    </div>
  );
}
