import { UserRound } from 'lucide-react';
import { Link } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import type { DashboardDrilldown } from '../drilldown';
import type { DashboardData } from '../records';
import { dashboardMetricLinks } from '../tables';

type Props = {
  data: DashboardData;
  to: Extract<DashboardDrilldown, { kind: 'metric' | 'learner' | 'load' }>;
};

/** An adviser's own learners are found again in the directory, which lists those of all classes that they teach too. */
function ofOwnClass({ scoped_learners = [] }: DashboardData): string {
  const [only, ...others] = new Set(scoped_learners.map(({ section_id }) => section_id));
  return only && others.length === 0 ? `?section_id=${only}` : '';
}

/** Leads to the page on which people work with what the dialog shows. */
export function DrilldownLink({ to, data }: Props) {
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
  const path = `${dashboardMetricLinks[to.key]}${to.key === 'learners' ? ofOwnClass(data) : ''}`;
  return (
    <Link className={className} to={isStudent || isFamily ? '/class-program' : path}>
      Open {to.label.toLowerCase()}
    </Link>
  );
}
