/*
 * Renders the filter fields that a kind of record defines and writes each choice back through
 * directory.set. The filters are held by the directory, not here, and "" stands for a filter that
 * is off. Choices are computed from the options and the current filters, so one field's choices
 * may depend on another's value. The learner conditions are a separate component on the same
 * directory.
 */
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Toolbar } from '@/app/ui/Toolbar';
import type { DirectoryType } from '../records';
import { type Filters, learnerConditions, noFilters } from './filters';
import type { DirectoryKind } from './kinds';
import type { Directory } from './useDirectory';

type Props<Type extends DirectoryType> = { kind: DirectoryKind<Type>; directory: Directory<Type> };

export function DirectoryFilters<Type extends DirectoryType>({ kind, directory }: Props<Type>) {
  const { filters, set, options } = directory;
  // The history filter is offered to those who can manage records, and is otherwise left out of
  // the fields and the summary.
  const fields = kind.filters.filter(([name]) => name !== 'history' || directory.canManage);
  // Collects the labels of the chosen values for the toolbar's summary. A value without a matching
  // choice adds nothing, and with no labels at all the summary falls back to the title of the
  // kind.
  const chosen = fields.flatMap(([name, { choices }]) =>
    choices(options, filters).flatMap(({ value, label }) => (value === filters[name] ? label : [])),
  );

  function choose(name: keyof Filters, value: string) {
    // A section belongs to one grade and year; with another it would leave nothing.
    const also = name === 'grade' || name === 'history' ? { section_id: '', subsection: '' } : {};
    // A change of history clears the status as well. Choosing grade 8 sets section_id and
    // subsection to "" and grade to "8" in one call; the chosen value comes last, so the resets
    // can't overwrite it.
    set({ ...also, ...(name === 'history' && { status: '' }), [name]: value });
  }

  return (
    <Toolbar summary={chosen.join(' · ') || `All ${kind.title.toLowerCase()}`}>
      {fields.map(([name, { label, blank, choices }]) => (
        <ChoiceField
          key={name}
          label={label}
          blank={blank}
          className={`directory-filter--${name}`}
          choices={choices(options, filters)}
          value={filters[name]}
          onChange={(value) => choose(name, value)}
        />
      ))}
      {kind.type === 'teachers' && (
        <Checkbox
          label="Advisers only"
          value={filters.advisers !== ''}
          onChange={() => set({ advisers: filters.advisers ? '' : 'yes' })}
        />
      )}
    </Toolbar>
  );
}

/** What is known of a learner beside school: the ticked conditions are combined. */
export function LearnerConditions<Type extends DirectoryType>({
  directory: { filters, set },
}: Pick<Props<Type>, 'directory'>) {
  // The block opens when at least one condition is ticked, so an active condition isn't hidden
  // behind the summary.
  return (
    <details
      className="directory__conditions"
      data-print="hide"
      open={learnerConditions.some(([name]) => filters[name])}
    >
      <summary>Other information · select all that apply</summary>
      <div>
        {learnerConditions.map(([name, label]) => (
          <Checkbox
            key={name}
            label={label}
            value={filters[name] !== noFilters[name]}
            onChange={() => set({ [name]: filters[name] ? '' : 'yes' })}
          />
        ))}
      </div>
      <small>Checked conditions are combined. Unchecked conditions do not filter the list.</small>
    </details>
  );
}
