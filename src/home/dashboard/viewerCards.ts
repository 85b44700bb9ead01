import type { AccessFlags } from '@/app/access/types';
import type { DashboardChart, DashboardMetric } from './records';
import type { DashboardRole } from './roles';
import { dashboardCharts, dashboardMetricLabels } from './tables';

type ViewerCards = {
  metrics: readonly { key: DashboardMetric; label: string }[];
  charts: typeof dashboardCharts;
};

const ofClassRecords: readonly (DashboardMetric | DashboardChart)[] = [
  'teaching_loads',
  'pending_grades',
  'computed_grades',
  'loads_by_grade',
  'term_completion',
];

/** Which figures and charts somebody sees. Learners have their own overview in their place. */
export function viewerCards(
  {
    isStudent,
    isFamily,
    canViewTavrelRecord,
  }: Pick<AccessFlags, 'isStudent' | 'isFamily' | 'canViewTavrelRecord'>,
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
  // To whom the class records are closed, a 0 would say that there are none.
  const isOpen = (key: DashboardMetric | DashboardChart) =>
    canViewTavrelRecord || !ofClassRecords.includes(key);
  return {
    metrics: role.metrics.filter(isOpen).map((key) => ({ key, label: dashboardMetricLabels[key] })),
    charts: dashboardCharts.filter(({ key }) => role.charts.includes(key) && isOpen(key)),
  };
}
