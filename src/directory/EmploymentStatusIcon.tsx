import { Award, UserRoundCheck, UserRoundX } from 'lucide-react';
import { type DirectoryPerson, employmentStatusOf } from './people';

const labels: Record<string, string> = { active: 'Active', resigned: 'Resigned', retired: 'Retired' };

export function EmploymentStatusIcon({ person }: { person: DirectoryPerson }) {
  const status = employmentStatusOf(person);
  const label = labels[status] ?? status;
  const Icon = status === 'active' ? UserRoundCheck : status === 'retired' ? Award : UserRoundX;
  return (
    <span title={label} role="img" aria-label={label}>
      <Icon size={18} aria-hidden />
    </span>
  );
}
