/*
 * Draws two toggle buttons, marks the current layout as pressed and hands the chosen key to the
 * caller, who keeps the state.
 */
import { LayoutGrid, List } from 'lucide-react';
import { IconButton } from '@/app/ui/IconButton';

const layouts = [
  { key: 'cards', icon: LayoutGrid, label: 'Card view' },
  { key: 'table', icon: List, label: 'List view' },
] as const;
/**
 * Derived from the list above, so an entry added there widens this type too.
 */
export type Layout = (typeof layouts)[number]['key'];

type Props = { layout: Layout; onChange(layout: Layout): void };

export const LayoutButtons = ({ layout, onChange }: Props) => (
  // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields
  <div className="records-page__layouts" role="group" aria-label="Record view">
    {layouts.map(({ key, ...button }) => (
      <IconButton key={key} {...button} aria-pressed={layout === key} onClick={() => onChange(key)} />
    ))}
  </div>
);
