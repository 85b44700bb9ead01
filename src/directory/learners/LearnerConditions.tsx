/*
 * Offers the yes-or-nothing filters of the learner list as checkboxes. It keeps no state: the
 * ticks come from `filters`, and a press reports a change of one key to the owner.
 */
import { Checkbox } from '@/app/ui/Checkbox';
import { type LearnerFilters, learnerConditions } from './learnerList';

type Props = { filters: LearnerFilters; onChange: (change: Partial<LearnerFilters>) => void };

/** What is known of a learner beside school: the ticked conditions are combined. */
export function LearnerConditions({ filters, onChange }: Props) {
  // The section opens when a condition is set, so a filter at work isn't hidden. A press turns ''
  // into 'yes' and 'yes' into ''.
  return (
    <details
      className="learner-conditions"
      data-print="hide"
      open={learnerConditions.some(([name]) => filters[name])}
    >
      <summary>Other information · select all that apply</summary>
      <div>
        {learnerConditions.map(([name, label]) => (
          <Checkbox
            key={name}
            label={label}
            value={filters[name] !== ''}
            onChange={() => onChange({ [name]: filters[name] ? '' : 'yes' })}
          />
        ))}
      </div>
      <small>Checked conditions are combined. Unchecked conditions do not filter the list.</small>
    </details>
  );
}
