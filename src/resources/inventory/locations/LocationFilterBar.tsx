/*
 * Offers two ways to narrow the list of locations: tabs by kind with counts, and a bar with a
 * search box and a type list. Neither keeps state. Tabs and type list show and change the same
 * type filter, so they follow each other through the caller.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { grouped } from '@/app/ui/counted';
import { withHeld } from '@/app/ui/heldChoice';
import { SearchBox } from '@/app/ui/SearchBox';
import { Tabs } from '@/app/ui/Tabs';
import { Toolbar } from '@/app/ui/Toolbar';
import type { InventoryLocation } from '../records';
import { locationKinds, spacedType } from './locationRules';

/**
 * An empty string in either field means no restriction.
 */
type Filters = { q: string; type: string };
/**
 * Each control reports only the field it changes, so the caller has to merge the change into the
 * rest.
 */
type Change = { onChange: (change: Partial<Filters>) => void };

type TabsProps = Change & { locations: readonly InventoryLocation[]; type: string };

export function KindTabs({ locations, type, onChange }: TabsProps) {
  // An empty kind counts everything: with three rooms and two laboratories it gives 5, and 'room'
  // gives 3. The search text plays no part in these counts.
  const countOf = (kind: string) => locations.filter(({ room_type }) => !kind || room_type === kind).length;
  return (
    <Tabs
      label="Kinds of locations"
      items={locationKinds.map((kind) => ({
        key: kind.type,
        label: `${kind.label} ${grouped(countOf(kind.type))}`,
      }))}
      value={type}
      onChange={(next) => onChange({ type: next })}
    />
  );
}

type BarProps = Change & { locations: readonly InventoryLocation[]; filters: Filters };

export function LocationFilterBar({ locations, filters: { q, type }, onChange }: BarProps) {
  // Null, undefined and '' fall together into one entry, which the next line removes. Sorting goes
  // by the stored value and not by the label shown.
  const used = new Set(locations.map(({ room_type }) => room_type || ''));
  const types = [...used].filter(Boolean).sort();
  // The active type is passed to withHeld, so it stays selectable even if no loaded location has
  // it.
  return (
    <Toolbar>
      <SearchBox
        label="Search locations"
        placeholder="Type location, room, building, or custodian"
        value={q}
        onChange={(text) => onChange({ q: text })}
      />
      <ChoiceField<string>
        label="Location type"
        blank="All location types"
        choices={withHeld(
          types.map((value) => ({ value, label: spacedType(value) })),
          type,
        )}
        value={type}
        onChange={(next) => onChange({ type: next })}
      />
    </Toolbar>
  );
}
