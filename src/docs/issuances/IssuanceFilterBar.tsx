/*
 * Shows the filters of the issuance list and reports changes to them, while the values themselves
 * stay with the caller. Each field hands `onFilter` an object with its own key only, so the caller
 * has to merge it into the rest.
 */
import { Button } from '@/app/ui/Button';
import { type Choice, ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { Toolbar } from '@/app/ui/Toolbar';
import {
  cacheChoices,
  type IssuanceFilters,
  issuanceFilterDefaults,
  sortChoices,
  typeChoices,
} from './issuances';

type Props = { filters: IssuanceFilters; onFilter: (change: Partial<IssuanceFilters>) => void };

/**
 * Gives undefined for a value that isn't among the choices; `join` then leaves an empty place
 * between the dots.
 */
const labelOf = (choices: Choice[], value: string) => choices.find((choice) => choice.value === value)?.label;

export function IssuanceFilterBar({ filters, onFilter }: Props) {
  // Each date limits the other field, so that the range can't be picked back to front.
  const { type, cache, sort, dateFrom, dateTo } = filters;
  const summary = [labelOf(typeChoices, type), labelOf(cacheChoices, cache), labelOf(sortChoices, sort)];
  // 'Clear filters' sends the complete defaults, which also empties the search, though its box
  // isn't drawn here.
  return (
    <Toolbar summary={summary.join(' · ')}>
      <ChoiceField
        label="Issuance type"
        choices={typeChoices}
        value={type}
        onChange={(value) => onFilter({ type: value })}
      />
      <DateField
        label="From date"
        type="date"
        optional
        max={dateTo}
        value={dateFrom}
        onChange={(value) => onFilter({ dateFrom: value })}
      />
      <DateField
        label="To date"
        type="date"
        optional
        min={dateFrom}
        value={dateTo}
        onChange={(value) => onFilter({ dateTo: value })}
      />
      <ChoiceField
        label="PDF availability"
        choices={cacheChoices}
        value={cache}
        onChange={(value) => onFilter({ cache: value })}
      />
      <ChoiceField
        label="Sort by issued date"
        choices={sortChoices}
        value={sort}
        onChange={(value) => onFilter({ sort: value })}
      />
      <Button variant="quiet" onClick={() => onFilter(issuanceFilterDefaults)}>
        Clear filters
      </Button>
    </Toolbar>
  );
}
