import type { Sf2DayStatus } from '@/forms/dayStatusTexts';
import type { Signatory } from '@/papers/signatoryName';

/** What the server answers about anecdotal records. Its half is in `server/support/anecdotal`. */

type Text = string | null;

/** In which function someone reads the register. */
export type AnecdotalMode = 'student' | 'parent' | 'guidance' | 'adviser' | 'teacher' | 'management';

export const anecdotalStatuses = [
  { value: 'pending', label: 'Pending' },
  { value: 'reviewed', label: 'Reviewed' },
  { value: 'for_guidance', label: 'For guidance' },
  { value: 'monitoring', label: 'Monitoring' },
  { value: 'resolved', label: 'Resolved' },
  { value: 'closed', label: 'Closed' },
] as const;
export type AnecdotalStatus = (typeof anecdotalStatuses)[number]['value'];

export const incidentLevels = [
  { value: 'minor', label: 'Minor' },
  { value: 'major', label: 'Major' },
] as const;
export type IncidentLevel = (typeof incidentLevels)[number]['value'];

// Evidence

export type EvidenceType = 'none' | 'attendance' | 'grades' | 'both';
export type EvidencePeriod = 'year' | 'month' | 'week' | 'consecutive' | 'custom';
type GradePeriod = '1' | '2' | '3' | 'final';

export type EvidenceSelection = {
  type: EvidenceType;
  period: EvidencePeriod;
  anchor_date: string;
  start_date: string;
  end_date: string;
  /** Consecutive calendar days: 3, 4 or 5. */
  days: number;
  term: GradePeriod;
  minimum_subjects: number;
  subject_ids: number[];
  signatory_teacher_id: number | '';
};

export type EvidenceMonth = {
  /** YYYY-MM */
  month: string;
  section: { section_name: string };
  /** The days of the school calendar; a day that is missing counts as a weekend. */
  dates: { date: string; is_class_day: boolean; event_title: Text }[];
  students: {
    id: number;
    name: string;
    lrn: string;
    days: Record<string, Sf2DayStatus>;
    /** Not enrolled then. */
    excluded_dates: string[];
    /** Class days with periods that nobody has marked. */
    incomplete_days: string[];
  }[];
};

export type EvidenceGrades = {
  student_id: number;
  failing_count: number;
  /** The count reaches the chosen minimum. */
  qualifies: boolean;
  subjects: {
    id: number;
    name: string;
    teacher: Text;
    selected_grade: number;
    remarks_status: 'final' | 'provisional';
  }[];
};

export type AnecdotalEvidence = {
  /** As the server applied it, with the first and last date of whatever period was chosen. */
  selection: EvidenceSelection;
  attendance: EvidenceMonth[];
  grades: EvidenceGrades[];
  school: { school_name: string };
  school_year: { year_label: string };
  /** In the order in which they sign. */
  signatories: { name: Signatory; position: string }[];
  generated_at: string;
};

// Records

/** Families read of their own child alone. */
export type InvolvedLearner = { student_id: number; name: string; grade_section: string };

export type RegisterRecord = {
  id: number;
  report_no: string;
  school_year_id: number;
  learners: InvolvedLearner[];
  section: { id: number; name: string; grade_level: number };
  section_name: string;
  grade_level: number;
  subject_name: Text;
  /** Who reported it. */
  subject_teacher: string;
  observation: { date: string; time: Text; subject: Text; subject_id: number | null };
  received_at: string;
  acknowledged_at: Text;
  status: AnecdotalStatus;
  severity: IncidentLevel;
  incident: { category: string; level: IncidentLevel };
  narrative: string;
  action_taken: string;
  recommendations: Text;
  location_setting: Text;
  /** The function in which it was reported, such as `subject_teacher`. */
  creator_context: string;
  routed_to: { name: string } | null;
  evidence_selection: { type: EvidenceType };
};

/** A record as every screen reads it, whatever shape it arrived in. */
export type AnecdotalRecordView = {
  raw: Partial<RegisterRecord>;
  id?: number;
  reference?: string;
  learners: string[];
  section?: string;
  grade?: number | string;
  subject?: string;
  teacher: string;
  occurredAt?: string;
  receivedAt?: string;
  acknowledgedAt?: string;
  status: string;
  severity: string;
  category?: string;
  narrative?: string;
  action?: string;
  recommendation?: string;
};

export type AnecdotalSummary = { total?: number; pending?: number; reviewed?: number; major?: number };
export type AnecdotalDashboard = { reports: AnecdotalRecordView[]; summary: AnecdotalSummary };

export type AnecdotalPermissions = {
  can_update: boolean;
  can_acknowledge: boolean;
  can_endorse: boolean;
  can_resolve: boolean;
  can_archive: boolean;
};

/** What stood in a part of the record before a correction; for staff alone. */
export type FormerWords = { label: string; text: Text };

export type AnecdotalRecordDetail = {
  id: number;
  record_no: string;
  permissions: AnecdotalPermissions;
  review: { status: 'pending' | 'reviewed' };
  case: { status: AnecdotalStatus; number: string; resolution_summary: Text };
  incident: {
    category: string;
    level: IncidentLevel;
    location: Text;
    narrative: string;
    action_taken: string;
    recommendations: Text;
  };
  observation: RegisterRecord['observation'];
  evidence: AnecdotalEvidence;
  learners: InvolvedLearner[];
  /** The oldest first. */
  timeline: { type: string; label: string; by: Text; at: Text; former?: FormerWords[] }[];
  observer: { name: string };
  routed_to: { name: string; role: string } | null;
};

// The form

export type AnecdotalOptions = {
  can_create: boolean;
  can_manage: boolean;
  /** The first one who answers for the class receives its records; without sections, that is anyone's class. */
  guidance_staff: { id: number; name: string; sections: number[] | null }[];
  sections: { id: number; grade_level: number; base_name: string; section_name: string }[];
  subjects: {
    id: number;
    code: string;
    name: string;
    grade_level: number | null;
    curriculum: 'matatag' | 'sshs' | 'k12';
  }[];
  schedules: {
    id: number;
    section_id: number;
    subject_id: number;
    term: number;
    day_of_week: string;
    time_start: string;
    time_end: string;
    subject_name: string;
  }[];
  /** Those of the schedules, up to the present one. */
  terms: { term: number; start_date: string; end_date: string }[];
  students: { id: number; section_id: number; name: string; lrn: string }[];
  locations: { id: number; room_name: string; building: Text }[];
  violation_categories: string[];
  signatory_options: { teacher_id: number; name: string; position: string }[];
  school_year: { year_label: string };
};

/** What the form sends; controls write a choice that is still open as an empty text. */
export type AnecdotalRecordForm = {
  school_year_id: number | '';
  section_id: number | '';
  student_ids: number[];
  incident_level: IncidentLevel;
  offense_category: string;
  subject_id: number | '';
  subject_name: string;
  class_schedule_id: number | '';
  observation_date: string;
  observation_time: string;
  location_setting: string;
  narrative_description: string;
  action_taken: string;
  recommendations_notes: string;
  evidence_selection: EvidenceSelection;
};

/** Under which the reports stand that follow up on it. */
export const attendanceCategory = 'Attendance';

/** Raised when a learner's absences cross a threshold. */
export type AttendanceAlert = {
  id: number;
  student_name: string;
  description: string;
  /** False once a correction has taken the reason away. */
  active: boolean;
  /** The viewer may report on it, and nobody has. */
  can_create: boolean;
  school_year_id: number;
  section_id: number;
  student_id: number;
  observation_date: string;
  start_date: string;
};
