import type { LearnerIdentity } from '@/papers/learnerOrder';

/** What the school's server says on the start page, always within the reader's own scope. */

type Text = string | null;

export type DashboardMetric =
  | 'teaching_loads'
  | 'sections'
  | 'learners'
  | 'teachers'
  | 'rooms'
  | 'pending_grades'
  | 'computed_grades'
  | 'subjects';

export type DashboardChart = 'loads_by_grade' | 'learner_sex' | 'attendance_today' | 'term_completion';

export type ChartBar = { label: string; total: number };

export type LoadActivity = {
  class_record_entries: number;
  assessment_entries: number;
  score_entries: number;
  computed_grade_entries: number;
  attendance_entries: number;
  /** Null without approved records. */
  attendance_rate: number | null;
  last_activity_at?: Text;
};

export type DashboardLoad = {
  id: number;
  /** 1 to 3 */
  period: number;
  teacher?: Text;
  subject: { name: string; code?: Text; type?: Text; curriculum?: Text };
  /** `subsection` is empty for a main section. */
  section: { name: string; grade?: Text; base?: Text; subsection?: Text };
  /** Counts of learner grades. */
  grade_status?: { finalized?: number; not_final?: number };
};

export type ActiveSubject = DashboardLoad & { activity: LoadActivity };

export type DashboardLearner = LearnerIdentity & {
  id: number;
  name: string;
  lrn?: Text;
  grade?: Text;
  grade_level?: number | null;
  section?: Text;
  base_section?: Text;
  section_id?: number | null;
  profile_photo_ready?: boolean;
};

/** How far back the attendance counts by which learners are at risk. */
export const riskWeeks = 8;

export type RiskLearner = DashboardLearner & {
  recorded_days: number;
  /** 80 or below. */
  attendance_rate: number;
  severity: string;
};

export type RecentActivity = {
  id: number;
  /** In snake_case */
  action: string;
  details?: Text;
  client_source?: Text;
  created_at: string;
};

export type ScopedSection = {
  name: string;
  code?: Text;
  grade?: Text;
  curriculum?: Text;
  /** How many. */
  subjects?: number;
  teachers?: number | string[];
  sections?: string[];
};

export type ScopedRoom = { name: string; code?: Text; schedule_entries?: number; sections?: string[] };

/** The learner's grade of a finalized term, with the weighted scores that it consists of. */
export type ReleasedGrade = {
  period: number;
  grade: number | null;
  written_work?: number | null;
  performance_task?: number | null;
  summative_test?: number | null;
  remarks?: Text;
};

export type OverviewSubject = {
  id: number;
  name: string;
  specialized?: boolean;
  category?: Text;
  curriculum?: Text;
  /** The terms or quarters in which it runs. */
  periods?: number[];
  progress?: { rate: number | null; recorded: number; total: number } | null;
  teacher_ids: number[];
  description?: Text;
  finalized_grades?: ReleasedGrade[] | null;
  /** The weekly class times. */
  schedule?: { day: string; time_start: string; time_end: string }[];
};

export type OverviewTeacher = {
  id: number;
  name: string;
  is_adviser?: boolean;
  /** The adviser's. */
  section?: Text;
  specialization?: Text;
  position?: Text;
  subject_ids: number[];
  profile_photo_ready?: boolean;
};

/** A learner's own subjects and teachers. */
export type StudentOverview = {
  subjects?: OverviewSubject[];
  teachers?: OverviewTeacher[];
  sections?: { id: number; name: string }[];
  student?: (LearnerIdentity & { id: number; lrn?: Text; grade?: Text; section?: Text }) | null;
  /** A sentence on how progress is measured. */
  progress_basis?: Text;
};

export type DashboardData = {
  metrics: Partial<Record<DashboardMetric, number>>;
  charts: Partial<Record<DashboardChart, ChartBar[]>>;
  show_active_subjects?: boolean;
  /** Ranked by the server. */
  active_subjects?: ActiveSubject[];
  recent_activity?: RecentActivity[];
  /** Absent when the page didn't ask for it. */
  attendance_risk?: RiskLearner[];
  scoped_learners?: DashboardLearner[];
  scoped_loads?: DashboardLoad[];
  scoped_teachers?: { id: number; name: string }[];
  scoped_sections?: ScopedSection[];
  scoped_rooms?: ScopedRoom[];
  scoped_subjects?: { id: number; sections: string[]; teachers: string[] }[];
  permissions?: { can_manage_subjects?: boolean };
  /** For learners only. */
  student_overview?: StudentOverview | null;
  /** "terms", else quarters. */
  period_mode?: Text;
  current_period?: number | null;
};

/** The learner's answer to how complete the own record is. */
export type LearnerProfile = {
  firstname?: Text;
  lastname?: Text;
  profile_photo_ready?: boolean;
  student_completion?: {
    lrn?: Text;
    sex?: Text;
    birthdate?: Text;
    grade_level?: number | null;
    section_id?: number | null;
    enrollment_status?: Text;
    enrollment_date?: Text;
    other_info_completed?: boolean;
  } | null;
};
