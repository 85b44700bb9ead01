import { UserRound } from 'lucide-react';
import { Link } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import type { DashboardDrilldown } from '../drilldown';
import { dashboardMetricLinks } from '../tables';

type Props = { to: Extract<DashboardDrilldown, { kind: 'metric' | 'learner' | 'load' }> };

/** Leads to the page on which people work with what the dialog shows. */
export function DrilldownLink({ to }: Props) {
  const { isStudent, isFamily } = useWorkspace().access;
  const className = 'button button--primary';
  if (to.kind === 'learner') {
    return (
      <Link className={className} to={`/students/${to.learner.id}`}>
        <UserRound size={17} aria-hidden />
        Open complete learner profile
      </Link>
    );
  }
  if (to.kind === 'load') {
    return (
      <Link className={className} to={`/class-record?load=${to.load.id}&period=${to.load.period}`}>
        Open class record
      </Link>
    );
  }
  return (
    <Link className={className} to={isStudent || isFamily ? '/class-program' : dashboardMetricLinks[to.key]}>
      Open {to.label.toLowerCase()}
    </Link>
  );
}
