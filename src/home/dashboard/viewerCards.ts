import type { AccessFlags } from '@/app/access/types';
import type { DashboardMetric } from './records';
import type { DashboardRole } from './roles';
import { dashboardCharts, dashboardMetricLabels } from './tables';

type ViewerCards = {
  metrics: readonly { key: DashboardMetric; label: string }[];
  charts: typeof dashboardCharts;
};

/** Which figures and charts somebody sees. Learners have their own overview in their place. */
export function viewerCards(
  { isStudent, isFamily }: Pick<AccessFlags, 'isStudent' | 'isFamily'>,
  role: DashboardRole,
): ViewerCards {
  if (isStudent) return { metrics: [], charts: [] };
  if (isFamily) {
    return {
      metrics: [
        { key: 'subjects', label: 'My subjects' },
        { key: 'teachers', label: 'My teachers' },
      ],
      charts: dashboardCharts.filter(({ key }) => key === 'attendance_today'),
    };
  }
  return {
    metrics: role.metrics.map((key) => ({ key, label: dashboardMetricLabels[key] })),
    charts: dashboardCharts.filter(({ key }) => role.charts.includes(key)),
  };
}
