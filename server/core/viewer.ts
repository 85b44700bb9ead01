/** What the server lets a role see: sent to the client as `can_…`, and tested here on every request. */
export const everyFlag = [
  'view_family_links',
  'view_tavrel_record',
  'view_school_forms',
  'view_sf9',
  'verify_certificates',
  'view_certificates',
  'view_lac_certificates',
  'view_sf2',
  'manage_beadles',
  'view_audit_logs',
  'view_payments',
  'manage_governance',
  'manage_section_enrollment',
  'view_statistics',
  'view_enrollment',
  'import_sf1',
  'view_year_over_year',
  'view_issuances',
  'view_health',
  'view_health_statistics',
  'manage_health',
  'edit_health_scope',
  'view_health_services',
  'self_measure_health',
] as const;

export type Flag = (typeof everyFlag)[number];

/** What a role may do. */
export type Capability =
  | `anecdotal.${'create' | 'receive' | 'manage' | 'view_own' | 'view_adviser' | 'record.read_own'}`
  | `anecdotal.dashboard.${'adviser' | 'subject_teacher' | 'guidance' | 'family'}`
  | 'governance.manage'
  | `inventory.${'read' | 'write' | 'assigned.write' | 'assigned.lend' | 'audit' | 'settings' | 'accounts' | 'reports'}`
  | `inventory.${'borrowing.release_return' | 'self.borrow'}`
  | 'payments.read'
  | 'statistics.read'
  | `tavrel.${'encode' | 'registrations.review'}`
  | `tavrel.${'accounts' | 'master_data' | 'schedules' | 'section_enrollment' | 'settings'}.write`;
export type ViewerMode = 'staff' | 'student' | 'family';

/** Whose records a role reaches: of all schools, the district, the school, the own classes, children or oneself. */
export type Reach = 'everywhere' | 'district' | 'school' | 'advisory' | 'classes' | 'children' | 'self';

/** The ids of grades and sections: an office is limited to them, a teacher has them beside the own classes. */
export type Scope = { grades: number[]; sections: number[] };

/** What someone may do who acts in these roles at once; the first one is the main role. */
export type Standing = {
  role: string;
  roles: string[];
  label: string;
  viewerMode: ViewerMode;
  reach: Set<Reach>;
  /** Null where the account names none. */
  scope: Scope | null;
  flags: Set<Flag>;
  capabilities: Set<string>;
};

/** A row of `users`. */
export type Account = {
  id: number;
  username: string;
  email: string | null;
  password_hash: string;
  text_key: string;
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  spoken_name: string;
  birthdate: string | null;
  role: string;
  roles: string;
  permissions: string;
  work_modes: string;
  active_work_mode: string | null;
  school_id: number | null;
  section_scope: string;
  grade_scope: string;
  position: string | null;
  student_id: number | null;
  teacher_id: number | null;
  parent_id: number | null;
  access_state: 'active' | 'pending_approval';
  mfa_code_hash: string | null;
  password_change_required: number;
  privacy_accepted_at: string | null;
  sso_provider: string | null;
  is_active: number;
};
