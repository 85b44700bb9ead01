/*
 * Shows a person's employment status as an icon with its word beside it, and a legend built from
 * the same component.
 */
import { Award, UserRoundCheck, UserRoundX } from 'lucide-react';
import { type DirectoryPerson, employmentStatusOf } from './people';
import './EmploymentStatus.css';

const labels: Record<string, string> = { active: 'Active', resigned: 'Resigned', retired: 'Retired' };

/** What the icons of a list stand for. */
export function EmploymentStatusLegend() {
  // The order of the keys in `labels` is the order of the legend.
  return (
    <ul className="employment-legend" aria-label="Employment status legend" data-print="hide">
      {Object.keys(labels).map((status) => (
        <li key={status}>
          <EmploymentStatus person={{ employment_status: status }} />
        </li>
      ))}
    </ul>
  );
}

export function EmploymentStatus({ person }: { person: DirectoryPerson }) {
  const status = employmentStatusOf(person);
  // Any status other than active or retired gets the crossed figure, and one without a label is
  // shown as it is stored.
  const Icon = status === 'active' ? UserRoundCheck : status === 'retired' ? Award : UserRoundX;
  return (
    <span className="employment-status">
      <Icon size={18} aria-hidden data-print="hide" /> {labels[status] ?? status}
    </span>
  );
}
