import type { LearnerIdentity } from '@/papers/learnerOrder';
import type { Signatory } from '@/papers/signatoryName';

/** What the school's server says about certificates. */

type Text = string | null;

/** The right to issue and revoke, the sections in reach and what every paper of the register says. */
export type CertificateContext = { school_name?: Text; school_year?: Text; principal?: Signatory };

export type CertificateRecord = {
  id: number;
  /** Only "issued" is valid. */
  status: string;
  serial_number: string;
  issued_at: string;
  verification_url?: Text;
  /** What the certificate said when it was issued. */
  snapshot?: CertificateSnapshot | null;
};

type CertificateLearner = LearnerIdentity & {
  id: number;
  section_id: number;
  name: string;
  lrn?: Text;
  section_name?: Text;
  /** False when there is no photo to ask for. */
  profile_photo_ready?: boolean;
  adviser_name?: Signatory;
  certificate?: CertificateRecord | null;
};

// Attendance

export type AttendanceAwardRow = CertificateLearner & {
  track_name?: Text;
  strand_name?: Text;
  /** Complete records and no absence through the register's `as_of_date`. */
  eligible: boolean;
  /** Holds over the register's own right. */
  can_issue?: boolean;
  start_date?: Text;
  end_date?: Text;
  attendance_scope_start?: Text;
  /** By now, the records show an absence within the days of the valid certificate. Told to who may revoke it. */
  is_refuted?: boolean;
};

/** The row's fields as they were at issue, and what stood around them. */
export type CertificateSnapshot = Partial<Omit<AttendanceAwardRow, 'certificate'>> & {
  average_grade?: number | null;
  document_context?: CertificateContext | null;
  term?: number | null;
};

export type AttendanceAwardRegister = {
  /** "lac" hands the whole screen over to the manager of LAC certificates. */
  certificate_mode?: Text;
  manager_view?: boolean;
  can_issue?: boolean;
  can_view_lac?: boolean;
  start_date?: Text;
  as_of_date?: Text;
  sections?: { id: number; name: string }[];
  context?: CertificateContext | null;
  items: AttendanceAwardRow[];
};

// Academic excellence

export type HonorsCandidateRow = CertificateLearner & {
  completed?: number;
  required?: number;
  minimum_grade?: number | null;
  average_grade?: number | null;
  eligible: boolean;
  complete: boolean;
  officially_eligible?: boolean;
  perfect_to_date?: boolean;
};

export type HonorsCandidateRegister = {
  sections: { id: number; name: string; base_name: string; grade_level: number }[];
  summary?: Record<string, number>;
  term_ended?: boolean;
  start_date?: Text;
  end_date?: Text;
  as_of_date?: Text;
  official_eligibility_date?: Text;
  can_issue?: boolean;
  context?: CertificateContext | null;
  items: HonorsCandidateRow[];
};

/** Which learner gets the certificate of which term. */
export type CertificateIssue = { student_id: number; section_id: number; period: number };

// Faculty development

export type ProfileCompletion = { complete: boolean; percentage: number; missing: string[] };

type LacCertificateType = 'participation' | 'facilitator';

export type LacEvent = {
  id: number;
  title: string;
  /** For display. */
  date?: Text;
  event_date?: Text;
  body?: Text;
  venue?: Text;
  given_date?: Text;
  school_name?: Text;
  can_archive?: boolean;
  recipient_count?: number;
};

export type LacSession = {
  id: number;
  topic: string;
  session_date?: Text;
  starts_at?: Text;
  ends_at?: Text;
  facilitator_names: string[];
  facilitator_teacher_ids: number[];
  completed_teacher_ids: number[];
  can_complete?: boolean;
  can_archive?: boolean;
  certificate_title?: Text;
  certificate_body?: Text;
  certificate_venue?: Text;
};

/** A teacher's certificate of the selected event. */
export type LacItem = {
  /** The teacher's. */
  id: number;
  name: string;
  position?: Text;
  designation?: Text;
  designations?: string[];
  coordinatorships?: string[];
  subject_areas?: string[];
  major_specialization?: Text;
  employee_id?: Text;
  profile_photo_ready?: boolean;
  topic?: Text;
  certificate_type?: LacCertificateType;
  /** The session that the teacher facilitated. */
  session_id?: number | null;
  completion_percentage?: number;
  total_sessions?: number;
  completed_sessions?: number;
  can_download: boolean;
  eligibility_overridden?: boolean;
  profile_completion?: ProfileCompletion | null;
  certificate?: { serial_number: string; verification_url?: Text } | null;
  citation?: Text;
  certificate_event?: Partial<LacEvent> | null;
};

export type LacSignatory = {
  name: string;
  role: string;
  /** The file of a signature image below `lac-signatures/`. */
  signature?: Text;
};

export type LacCandidate = {
  id: number;
  name: string;
  position?: Text;
  employee_id?: Text;
  profile_completion?: ProfileCompletion | null;
};

export type LacRegister = {
  manager_view?: boolean;
  can_manage?: boolean;
  can_override?: boolean;
  can_complete_sessions?: boolean;
  event?: LacEvent | null;
  events: Pick<LacEvent, 'id' | 'title' | 'date'>[];
  sessions: LacSession[];
  items: LacItem[];
  /** The signed-in teacher's own. */
  profile_completion?: ProfileCompletion | null;
  recipient_candidates?: LacCandidate[];
  /** Those who were chosen for the event or its sessions, and leave the school or have left it. */
  former_candidates?: (LacCandidate & { has_left: boolean })[];
  session_roster?: { id: number; name: string; profile_completion?: ProfileCompletion | null }[];
  selected_teacher_ids?: number[];
  override_teacher_ids?: number[];
  signatories: LacSignatory[];
  /** The events for which the signed-in teacher has a certificate. */
  my_events?: { id: number; title: string }[];
};

/** An event as its editor sends it. */
export type LacEventBody = {
  title: string;
  body: string;
  event_date: string;
  venue: string;
  /** Those who take part. */
  teacher_ids: number[];
  /** Those of them whose certificates are approved despite an incomplete profile. */
  override_teacher_ids: number[];
};

export type LacSessionBody = {
  topic: string;
  session_date: string;
  starts_at: string;
  ends_at: string;
  certificate_title: string;
  certificate_body: string;
  certificate_venue: string;
  facilitator_teacher_ids: number[];
};

/** Approves certificates of teachers whose profiles are incomplete, or takes the approval back. */
export type LacOverrides = {
  enabled: boolean;
  certificates: { certificate_type: LacCertificateType; teacher_id: number; session_id: number | null }[];
};

// Verification

export type CertificateVerification = {
  /** "attendance", "lac_participation" or "lac_facilitator"; any other is academic excellence. */
  type: string;
  /** Only "issued" is valid. */
  status: string;
  serial_number: string;
  issued_at?: Text;
  revoked_at?: Text;
  revocation_reason?: Text;
  learner_name: string;
  school_name?: Text;
  school_year?: Text;
  period?: string | number | null;
  verification_url?: Text;
  lrn?: Text;
  section_name?: Text;
  coverage_start?: Text;
  coverage_end?: Text;
  average_grade?: number | null;
  event_title?: Text;
  citation?: Text;
  position?: Text;
  designation?: Text;
  profile_photo_data_url?: Text;
  completion_code?: Text;
  total_sessions?: number;
  completed_sessions?: number;
};
