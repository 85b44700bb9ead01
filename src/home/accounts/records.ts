export type AccountKind = 'learner' | 'family' | 'staff' | 'system';

/** What the form of an account changes. */
export type AccountFields = {
  username: string;
  email: string | null;
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  role: string;
  /** The main role first. */
  roles: string[];
  school_id: number | null;
  is_active: boolean;
  position: string | null;
  grade_level_ids: number[];
  section_ids: number[];
};

export type AccountRecord = AccountFields & {
  id: number;
  full_name: string;
  role_label: string;
  /** The one role that a learner or a family may have; empty for others. */
  role_lock: string;
  identity_type: AccountKind;
  school_name: string | null;
  /** Of a teacher who has left, as the personnel record says; who is also a parent still comes in as one. */
  left: { on: string | null; is_parent: boolean } | null;
  sso_provider: string | null;
  sso_status: string | null;
  photo_type: string;
  photo_id: number;
  profile_photo_ready: boolean;
  /** Nobody changes their own rights. */
  is_own: boolean;
  /** False for an account with more rights than its reader has. */
  can_edit: boolean;
};

/** Whose record a saved account opens, in a sentence, or why it opens none. */
export type OpenedRecord = { opens: boolean; text: string };

/** Someone on record with the name and birthdate of a registration, and with another LRN. */
export type LikelyLearner = {
  id: number;
  full_name: string;
  section_name: string | null;
  /** Null for a reviewer who doesn't keep the class list. */
  lrn: string | null;
  enrolls_again: boolean;
};

export type RegistrationRequest = {
  id: number;
  request_type: 'student' | 'teacher';
  display_type: string;
  student_id: number | null;
  selfie_ready: boolean;
  full_name: string;
  username: string;
  section_name: string | null;
  from_section_name: string | null;
  school_name: string;
  created_at: string;
  sso_provider: string | null;
  request_data: {
    /** As it was typed, by whoever asks. */
    email?: string | null;
    google_email?: string;
    liveness?: { liveness_score?: number | null; antispoof_score?: number | null };
    /** Of a teacher. */
    position?: string;
    designation?: string | null;
  };
  /**
   * The personnel record that approval gives to whoever asks, and what they say otherwise. A learner's record only when it
   * has another first name.
   */
  opens: {
    full_name: string;
    email: string | null;
    other_firstname: boolean;
    other_email: boolean;
  } | null;
  /** Approval takes a learner who has left the school into a class again. */
  enrolls_again: boolean;
  /** The learner is in another class than the one asked for, and approval opens the account alone. */
  stays_in_class: boolean;
  likely_learners: LikelyLearner[];
  /** Staff on record with the same name, when the employee ID is not. */
  namesakes: { full_name: string; employee_id: string | null }[];
  applicant_note: string | null;
  /** Whether the note of the reviewer reaches whoever asks, by decision. */
  reads_note: { approved: boolean; rejected: boolean };
};

export type RoleChoice = {
  slug: string;
  label: string;
  /** Whether the reader may give it to someone. */
  assignable: boolean;
};
type SectionChoice = { id: number; name: string; grade_level: number; school_id: number };

export type AccountDirectory = {
  items: AccountRecord[];
  pagination: { current_page: number; last_page: number; per_page: number; total: number };
  registration_requests: RegistrationRequest[];
  roles: RoleChoice[];
  schools: { id: number; name: string }[];
  grade_levels: { id: number; level: number }[];
  sections: SectionChoice[];
  school_year_id: number;
  summary: { total: number; active: number; inactive: number; pending_registrations: number };
  permissions: { can_manage_accounts: boolean; can_reset_passwords: boolean };
};
