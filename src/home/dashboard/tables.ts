/*
 * Holds the fixed labels, icons, links and charts of the dashboard, and turns a stored curriculum
 * into a label or a path. The metric tables are records over `DashboardMetric`, so a new metric
 * doesn't compile until each of them has an entry for it. Curricula are brought to one spelling by
 * `curriculumKey` before they are looked up or linked.
 */
import { BookOpen, Clock, House, LayoutGrid, type LucideIcon, MapPin, Users } from 'lucide-react';
import type { DashboardChart, DashboardMetric } from './records';

/**
 * The order of these entries counts, since `dashboardMetrics` is read from their keys.
 */
export const dashboardMetricLabels: Record<DashboardMetric, string> = {
  teaching_loads: 'Teaching loads',
  sections: 'Sections',
  learners: 'Active learners',
  teachers: 'Teachers',
  rooms: 'Rooms',
  pending_grades: 'Grades not yet final',
  computed_grades: 'Finalized grades',
  subjects: 'Subjects',
};

/** In the order in which they stand on the page. */
export const dashboardMetrics = Object.keys(dashboardMetricLabels) as DashboardMetric[];

export const dashboardMetricIcons: Record<DashboardMetric, LucideIcon> = {
  teaching_loads: BookOpen,
  sections: LayoutGrid,
  learners: Users,
  teachers: Users,
  rooms: MapPin,
  pending_grades: Clock,
  computed_grades: House,
  subjects: BookOpen,
};

export const dashboardMetricLinks: Record<DashboardMetric, string> = {
  teaching_loads: '/class-record',
  sections: '/sections',
  learners: '/students',
  teachers: '/teachers',
  rooms: '/rooms',
  pending_grades: '/class-record',
  computed_grades: '/class-record',
  subjects: '/class-record',
};

type ChartTone = 'blue' | 'teal' | 'gold';

type DashboardChartCard = {
  key: DashboardChart;
  title: string;
  tone: ChartTone;
  /** Says of an empty chart what is missing. */
  empty?: string;
};

/**
 * `viewerCards` filters this list, so the charts keep this order, whatever the order in a role's
 * own list.
 */
export const dashboardCharts: readonly DashboardChartCard[] = [
  { key: 'loads_by_grade', title: 'Teaching loads by grade', tone: 'blue' },
  { key: 'learner_sex', title: 'Active learners by sex', tone: 'teal' },
  {
    key: 'attendance_today',
    title: 'Today’s attendance',
    tone: 'gold',
    empty: 'No attendance has been recorded today.',
  },
  { key: 'term_completion', title: 'Completed term grades', tone: 'blue' },
];

/**
 * The keys have to be trimmed and in lower case, as `curriculumKey` gives them.
 */
const curriculumNames: Record<string, string> = {
  matatag: 'MATATAG',
  sshs: 'Strengthened SHS',
  k12: 'K-12',
};

const curriculumKey = (curriculum: string | null | undefined) => (curriculum ?? '').trim().toLowerCase();

export function curriculumLabel(curriculum: string | null | undefined): string {
  // ' SSHS ' gives "Strengthened SHS". A name that isn't in the table is shown as it was stored,
  // and a missing or blank one reads "Curriculum".
  return curriculumNames[curriculumKey(curriculum)] ?? (curriculum?.trim() ? curriculum : 'Curriculum');
}

export function curriculumPath(curriculum: string | null | undefined): string {
  // `||` is needed here, as the key of a missing curriculum is an empty text and not null; such a
  // subject leads to /curriculum/matatag.
  return `/curriculum/${curriculumKey(curriculum) || 'matatag'}`;
}
