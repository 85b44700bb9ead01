/*
 * Shows the item filters as a toolbar of choice fields with a summary of what is chosen. The table
 * `choices` drives both the summary and the fields, so they keep the same order. The bar has no
 * state: `onChange` gets just the one filter that was changed, and the parent merges it into the
 * rest.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { choicesOf, withHeld } from '@/app/ui/heldChoice';
import { Toolbar } from '@/app/ui/Toolbar';
import type { InventoryOptions } from '../api';
import { inventoryConditions } from '../vocabulary';

/** As the address has them; `category` is the one whose items lie open above the list. */
export const itemFilters = {
  category: '',
  q: '',
  status: 'active',
  type: '',
  category_id: '',
  location_id: '',
  condition: '',
};
type Filters = typeof itemFilters;

export const itemStatuses = [
  { value: 'active', label: 'Active' },
  { value: 'inactive', label: 'Inactive' },
  { value: 'all', label: 'All' },
] as const;

type Props = {
  filters: Filters;
  options: Pick<InventoryOptions, 'types' | 'categories' | 'locations'> | undefined;
  onChange: (change: Partial<Filters>) => void;
};

export function ItemFilterBar({ filters, options, onChange }: Props) {
  const { types = [], categories = [], locations = [] } = options ?? {};
  // The rows hold the filter's name, its label, the text for no choice, and the choices. Status
  // has no such text because `all` is a choice of its own there.
  const choices = [
    ['status', 'Status', undefined, itemStatuses],
    ['type', 'Type', 'All types', types],
    ['category_id', 'Category', 'All categories', choicesOf(categories)],
    ['location_id', 'Location', 'All locations', choicesOf(locations)],
    ['condition', 'Condition', 'All conditions', inventoryConditions],
  ] as const;
  // An empty filter matches no choice, so its blank text stands in. The defaults read `Active ·
  // All types · All categories · All locations · All conditions`.
  const named = choices.map(([name, , blank, offered]) => {
    const chosen = offered.find(({ value }) => value === filters[name]);
    return chosen?.label ?? blank;
  });
  return (
    <Toolbar summary={named.join(' · ')}>
      {choices.map(([name, label, blank, offered]) => (
        <ChoiceField<string>
          key={name}
          label={label}
          blank={blank}
          choices={withHeld<string>(offered, filters[name])}
          value={filters[name]}
          onChange={(value) => onChange({ [name]: value })}
        />
      ))}
    </Toolbar>
  );
}
