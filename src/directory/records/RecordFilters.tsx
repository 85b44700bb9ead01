/*
 * Turns the filters that a kind of record declares into choice fields and puts into words what is
 * chosen. Choices come from the options and the current filters; a change goes back through `set`
 * of the list. On paper a line above the toolbar names the filters and the search.
 */
import type { ReactNode } from 'react';
import { usePrinting } from '@/app/export/usePrinting';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Toolbar } from '@/app/ui/Toolbar';
import type { FilterField } from './filterFields';
import type { AnyRecordList } from './useRecordList';

/** `all` says what is listed while nothing is chosen; further filters are the children. */
type Props = { all: string; list: AnyRecordList; children?: ReactNode };

export function RecordFilters({ all, list, children }: Props) {
  // A change sends the field's `clears` as empty texts in the same `set`, with its own value last
  // so that it wins.
  const { kind, filters, options, canManage, set } = list;
  const fields = Object.entries<FilterField | undefined>(kind.fields).flatMap(([name, field]) =>
    field && (canManage || !field.forManagers)
      ? { ...field, name, choices: field.choices(options, filters) }
      : [],
  );
  // Ticks get no control here, just their label in the summary.
  const ticks: readonly (readonly [string, string])[] = kind.ticks ?? [];
  const chosen = [
    ...fields.flatMap(({ name, choices }) =>
      choices.flatMap(({ value, label }) => (value === filters[name] ? label : [])),
    ),
    ...ticks.flatMap(([name, label]) => (filters[name] ? label : [])),
  ];
  // With Grade 7 chosen and "ana" searched this reads: Grade 7 · “ana”.
  const narrowedBy = [...chosen, filters.search && `“${filters.search}”`].filter(Boolean).join(' · ');
  const isPrinting = usePrinting();
  return (
    <>
      {isPrinting && narrowedBy && <p>{narrowedBy}</p>}
      <Toolbar summary={chosen.join(' · ') || all}>
        {fields.map(({ name, label, blank, choices, clears = [] }) => (
          <ChoiceField
            key={name}
            className={`record-filter--${name}`}
            {...{ label, blank, choices }}
            value={filters[name]}
            onChange={(value) =>
              set({ ...Object.fromEntries(clears.map((other) => [other, ''])), [name]: value })
            }
          />
        ))}
        {children}
      </Toolbar>
    </>
  );
}
