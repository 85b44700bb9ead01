/*
 * Shows a person's employment status as an icon alone, named for screen readers and on hover, and
 * as a plain word in print. The legend puts the word beside each icon.
 */
import { Award, UserRoundCheck, UserRoundX } from 'lucide-react';
import { usePrinting } from '@/app/export/usePrinting';
import { type DirectoryPerson, employmentStatusOf } from './people';
import './EmploymentStatusIcon.css';

const labels: Record<string, string> = { active: 'Active', resigned: 'Resigned', retired: 'Retired' };

/** What the icons of a list stand for. */
export function EmploymentStatusLegend() {
  // The legend is hidden in print, where the words already stand in the list.
  return (
    <ul className="employment-legend" aria-label="Employment status legend" data-print="hide">
      {Object.entries(labels).map(([status, label]) => (
        <li key={status}>
          <EmploymentStatusIcon person={{ employment_status: status }} /> {label}
        </li>
      ))}
    </ul>
  );
}

export function EmploymentStatusIcon({ person }: { person: DirectoryPerson }) {
  const status = employmentStatusOf(person);
  const label = labels[status] ?? status;
  // Nobody can ask paper what a sign means.
  if (usePrinting()) return label;
  // Any status other than active or retired falls through to the crossed figure.
  const Icon = status === 'active' ? UserRoundCheck : status === 'retired' ? Award : UserRoundX;
  return (
    <span title={label} role="img" aria-label={label}>
      <Icon size={18} aria-hidden />
    </span>
  );
}
