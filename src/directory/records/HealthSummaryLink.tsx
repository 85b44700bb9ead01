import { Link } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';

/** Leads those who may know them to the health figures of the school, or of a grade. */
export function HealthSummaryLink({ grade }: { grade?: string }) {
  if (!useWorkspace().access.canViewHealthStatistics) return null;
  return (
    <Link
      className="button button--secondary button--md"
      to={`/health/statistics${grade ? `?grade=${grade}` : ''}`}
    >
      Health screening summary
    </Link>
  );
}
