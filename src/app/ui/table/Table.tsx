import type { ComponentProps } from 'react';
import './Table.css';

/** A plain table in a frame of its own: wide and long tables scroll there, under their head row. */
export function Table({ className = '', ...attributes }: ComponentProps<'table'>) {
  return (
    <div className="table-frame">
      <table {...attributes} className={`table ${className}`.trim()} />
    </div>
  );
}
