/*
 * Offers the filters of the account list and sums up three of them in the toolbar. It holds no
 * state: the current values come in as props, and a choice goes out through onFilter as a change
 * that names just the field concerned. Roles and schools come from the loaded directory, the other
 * choices from fixed lists.
 */
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Toolbar } from '@/app/ui/Toolbar';
import { type AccountFilters, accountFilterChoices, accountFilters, accountKindLabels } from './accountRules';
import type { AccountDirectory } from './records';

type Props = {
  directory: AccountDirectory;
  filters: AccountFilters;
  onFilter: (change: Partial<AccountFilters>) => void;
};

/**
 * Follows the order in which accountKindLabels lists its keys, so a kind that is added there
 * appears here too.
 */
const kinds = Object.entries(accountKindLabels).map(([value, label]) => ({ value, label }));
const statuses = [
  { value: 'active', label: 'Active' },
  { value: 'inactive', label: 'Inactive' },
  { value: 'all', label: 'All' },
];
const sizes = accountFilterChoices.per_page.map((value) => ({ value, label: `${value} per page` }));

export function AccountFilterBar({ directory, filters, onFilter }: Props) {
  const roles = directory.roles.map(({ slug, label }) => ({ value: slug, label }));
  // A filter's value is text, so the numeric id becomes text as well: 1 would not match a chosen
  // "1".
  const schools = directory.schools.map(({ id, name }) => ({ value: String(id), label: name }));
  // Gives the label of the choice that is in force, or `none` where no choice has that value. A
  // role labelled Registrar, no account type and the status "inactive" read "Registrar · All
  // account types · Inactive".
  const labelOf = (choices: { value: string; label: string }[], value: string, none: string) =>
    choices.find((choice) => choice.value === value)?.label ?? none;
  return (
    <Toolbar
      summary={[
        labelOf(roles, filters.role, 'All roles'),
        labelOf(kinds, filters.identity_type, 'All account types'),
        labelOf(statuses, filters.status, 'Active'),
      ].join(' · ')}
    >
      <ChoiceField
        label="Role"
        blank="All roles"
        choices={roles}
        value={filters.role}
        onChange={(role) => onFilter({ role })}
      />
      <ChoiceField
        label="Account type"
        blank="All account types"
        choices={kinds}
        value={filters.identity_type}
        onChange={(identity_type) => onFilter({ identity_type })}
      />
      <ChoiceField
        label="School"
        blank="All schools"
        choices={schools}
        value={filters.school_id}
        onChange={(school_id) => onFilter({ school_id })}
      />
      <ChoiceField
        label="Status"
        choices={statuses}
        value={filters.status}
        onChange={(status) => onFilter({ status })}
      />
      <ChoiceField
        label="Rows"
        choices={sizes}
        value={filters.per_page}
        onChange={(per_page) => onFilter({ per_page })}
      />
      <Button variant="quiet" onClick={() => onFilter(accountFilters)}>
        Clear filters
      </Button>
    </Toolbar>
  );
}
