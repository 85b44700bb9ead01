/*
 * Decides which dashboard a person gets and what is on it. The school context is first reduced to
 * one role name, that name is looked up in the lists of names by dashboard, and the resulting key
 * selects the texts, metrics, charts and switches of the page. A name found in no list leads to
 * the subject teacher's dashboard, so every context ends at a complete entry.
 */
import type { SchoolContext } from '@/app/access/types';
import type { DashboardChart, DashboardMetric } from './records';
import { dashboardCharts, dashboardMetrics } from './tables';

/**
 * A key added here must also get an entry in dashboardRoles, or the types no longer match. The
 * list of names is partial and gives no such warning: without names there, a new key is never
 * returned.
 */
type DashboardRoleKey =
  | 'subject_teacher'
  | 'adviser'
  | 'grade_coordinator'
  | 'department_head'
  | 'guidance'
  | 'records'
  | 'principal'
  | 'administrator';

/**
 * What a role lists is an upper bound for its staff: viewerCards still removes cards according to
 * the viewer's rights.
 */
export type DashboardRole = {
  title: string;
  /** The line above the title. */
  level: string;
  description: string;
  /**
   * The order counts, as the cards follow it: guidance puts learners before sections, the
   * principal the other way round.
   */
  metrics: readonly DashboardMetric[];
  charts: readonly DashboardChart[];
  showSubjects: boolean;
  /**
   * Independent of showQuality: guidance has the risk part without data quality, and records the
   * reverse.
   */
  showRisk: boolean;
  showQuality: boolean;
};

/**
 * Spread into the principal and administrator entries, so a metric or chart added to the tables
 * reaches both, in the order of the tables, with no change here.
 */
const everything = {
  metrics: dashboardMetrics,
  charts: dashboardCharts.map(({ key }) => key),
  showSubjects: true,
  showRisk: true,
  showQuality: true,
};

export const dashboardRoles: Record<DashboardRoleKey, DashboardRole> = {
  subject_teacher: {
    title: 'Subject teacher dashboard',
    level: 'Classroom decisions',
    description: 'Assessment completion, assigned teaching loads, and learners in your subject sections.',
    metrics: ['teaching_loads', 'sections', 'learners', 'pending_grades', 'computed_grades'],
    charts: ['loads_by_grade', 'term_completion'],
    showSubjects: true,
    showRisk: false,
    showQuality: true,
  },
  adviser: {
    title: 'Class adviser dashboard',
    level: 'Advisory-section decisions',
    description: 'Attendance, learner records, and grade completion for your advisory section.',
    metrics: ['sections', 'learners', 'pending_grades', 'computed_grades'],
    charts: ['learner_sex', 'attendance_today', 'term_completion'],
    showSubjects: true,
    showRisk: true,
    showQuality: true,
  },
  grade_coordinator: {
    title: 'Grade-level coordinator dashboard',
    level: 'Grade-level decisions',
    description:
      'Cross-section enrollment, staffing, attendance, and grade completion within your assigned grade level.',
    metrics: ['sections', 'learners', 'teachers', 'teaching_loads', 'pending_grades', 'computed_grades'],
    charts: ['loads_by_grade', 'learner_sex', 'attendance_today', 'term_completion'],
    showSubjects: true,
    showRisk: true,
    showQuality: true,
  },
  department_head: {
    title: 'Department head dashboard',
    level: 'Department decisions',
    description:
      'Teaching loads, subject delivery, assessment completion, and assigned faculty performance evidence.',
    metrics: ['teachers', 'teaching_loads', 'subjects', 'pending_grades', 'computed_grades'],
    charts: ['loads_by_grade', 'term_completion'],
    showSubjects: true,
    showRisk: false,
    showQuality: true,
  },
  guidance: {
    title: 'Guidance personnel dashboard',
    level: 'Learner-support decisions',
    description: 'Attendance risk and learner population indicators within your authorized support scope.',
    metrics: ['learners', 'sections'],
    charts: ['learner_sex', 'attendance_today'],
    showSubjects: false,
    showRisk: true,
    showQuality: false,
  },
  records: {
    title: 'School records dashboard',
    level: 'Records-management decisions',
    description:
      'Enrollment, section assignment, and evidence-completeness indicators for authorized school records.',
    metrics: ['learners', 'sections'],
    charts: ['learner_sex'],
    showSubjects: false,
    showRisk: false,
    showQuality: true,
  },
  principal: {
    title: 'Principal dashboard',
    level: 'School-level decisions',
    description: 'School-wide teaching, learner, attendance, assessment, and data-quality indicators.',
    ...everything,
  },
  administrator: {
    title: 'Administrator dashboard',
    level: 'System and school decisions',
    description: 'Authorized operational, academic, master-data, and evidence-quality indicators.',
    ...everything,
  },
};

/** Work modes and roles by the dashboard they get; all others teach. */
const rolesByDashboard: Partial<Record<DashboardRoleKey, readonly string[]>> = {
  administrator: ['admin', 'superadmin', 'psds'],
  principal: ['principal'],
  adviser: ['adviser', 'class_adviser'],
  grade_coordinator: ['glc', 'grade_level_coordinator', 'grade_coordinator', 'shs_coordinator'],
  department_head: ['head_teacher', 'department_head', 'subject_area_head'],
  guidance: ['guidance', 'guidance_counselor', 'guidance_coordinator', 'guidance_personnel', 'nurse'],
  records: [
    'registrar',
    'records_staff',
    'school_records',
    'school_records_staff',
    'school_records_coordinator',
    'records_coordinator',
    'records_officer',
  ],
};

type RoleFields = Pick<SchoolContext, 'active_work_mode' | 'role' | 'roles'>;

/**
 * Returns a key for any input, even an empty context. The active work mode comes first, so a
 * principal who currently works as class_adviser gets the adviser's dashboard.
 */
export function dashboardRoleKey({ active_work_mode, role, roles }: RoleFields): DashboardRoleKey {
  // The cast exposes the one field that is needed, and a null or absent roles simply gives
  // undefined.
  const primary = (roles as { primary?: string } | null | undefined)?.primary;
  // The operator || rather than ?? lets an empty work mode fall through to the role and then to
  // the primary role. Lower case must come before the removal of the prefix, since the pattern is
  // in lower case: Designation:Principal becomes designation:principal and then principal.
  const resolved = String(active_work_mode || role || primary || '')
    .toLowerCase()
    .replace(/^designation:/, '');
  // Object.entries widens the keys to plain strings; the cast restores them, so that the result
  // can be returned as a key.
  const entries = Object.entries(rolesByDashboard) as [DashboardRoleKey, readonly string[]][];
  // A name must match as a whole, and the first list that holds it wins, so each name belongs in
  // one list only. For example, nurse is found under guidance, while disciplinarian is in no list
  // and gives subject_teacher.
  return entries.find(([, names]) => names.includes(resolved))?.[0] ?? 'subject_teacher';
}
