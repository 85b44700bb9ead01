/*
 * Offers one select for the school and one for the school year, each drawn only when it has
 * options. A change in either passes a full pair to `choose`, with the other half taken from the
 * value now shown.
 */
import type { SchoolContext } from '@/app/access/types';
import { Select } from '@/app/ui/Select';
import type { ScopeSwitch } from './useScopeSwitch';
import './ScopeSelectors.css';

type Props = { context: SchoolContext; scopeSwitch: ScopeSwitch };

/** Chooses the school and the school year whose records the workspace shows. */
export function ScopeSelectors({ context, scopeSwitch: { chosen, choose } }: Props) {
  // A choice under way comes before the context: with school 3 in the context and 5 chosen, the
  // select already shows 5. Without a choice it falls back to the context.
  const schoolId = chosen?.school_id ?? context.school?.id ?? context.school_id;
  const yearId = chosen?.school_year_id ?? context.school_year?.id ?? context.school_year_id;
  // Missing options become empty lists, so the selects are left out instead of failing on
  // `length`.
  const { schools = [], school_years: years = [] } = context.scope_options ?? {};

  return (
    <div className="scope-selectors" aria-busy={chosen !== null}>
      {schools.length > 0 && (
        <Select
          aria-label="School"
          value={schoolId}
          onChange={(event) => choose({ school_id: Number(event.target.value), school_year_id: yearId })}
        >
          {schools.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </Select>
      )}
      {years.length > 0 && (
        <Select
          aria-label="School year"
          value={yearId}
          onChange={(event) => choose({ school_id: schoolId, school_year_id: Number(event.target.value) })}
        >
          {years.map(({ id, label, is_current }) => (
            <option key={id} value={id}>
              {is_current ? `${label} - Current` : label}
            </option>
          ))}
        </Select>
      )}
    </div>
  );
}
