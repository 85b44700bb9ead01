import type { ReactNode } from 'react';
import { Checkbox } from '@/app/ui/Checkbox';
import { Toolbar } from '@/app/ui/Toolbar';
import './SelectionBar.css';

type Props = {
  /** Of the rows of this page that can be ticked. */
  ids: readonly number[];
  selected: ReadonlySet<string>;
  onChange: (selected: Set<string>) => void;
  /** What can be done with the selected rows. */
  children: ReactNode;
};

/** Ticks all rows in sight, and acts on those that are ticked. */
export function SelectionBar({ ids, selected, onChange, children }: Props) {
  const visible = ids.map(String);
  return (
    <Toolbar className={`selection-bar ${selected.size === 0 ? 'selection-bar--idle' : ''}`.trim()}>
      <Checkbox
        label="Select all visible"
        value={visible.length > 0 && visible.every((id) => selected.has(id))}
        disabled={visible.length === 0}
        onChange={(all) => onChange(new Set(all ? visible : []))}
      />
      <span role="status">{selected.size} selected</span>
      {children}
    </Toolbar>
  );
}
