import type { ComponentProps } from 'react';

/** The heading of a group of rows, such as the boys of a class. */
export function GridGroup({ label, hidden }: { label: string; hidden?: boolean }) {
  return (
    <GridRow className="grid-row--group" hidden={hidden}>
      <GridCell kind="name">{label}</GridCell>
    </GridRow>
  );
}

/** One low row. `hidden` takes it out of sight without building it anew, as a search does. */
export function GridRow({ className = '', ...row }: ComponentProps<'div'>) {
  // biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive: its cells take the focus
  return <div role="row" {...row} className={`grid-row ${className}`.trim()} />;
}

type CellProps = ComponentProps<'div'> & {
  kind?: 'value' | 'head' | 'name';
  /** Keeps the cell in sight at that side; names always are. */
  pin?: 'start' | 'end';
};

const roles = { value: 'gridcell', head: 'columnheader', name: 'rowheader' };

export function GridCell({ kind = 'value', pin, className = '', ...cell }: CellProps) {
  const side = pin ?? (kind === 'name' ? 'start' : '');
  const pinned = side && `grid-cell--${side}`;
  return <div role={roles[kind]} {...cell} className={`grid-cell ${pinned} ${className}`.trim()} />;
}
