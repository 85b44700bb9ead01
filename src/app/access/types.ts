type ScopeChoice = { id: number; name: string };

/** A school year as the school context gives it. */
export type SchoolYear = {
  id: number;
  label?: string;
  name?: string;
  year_label?: string;
  start_date?: string;
  is_current?: boolean;
};

/** The reply of `GET /context`: who the user is at the selected school and year. */
export type SchoolContext = {
  school?: { id?: number; name?: string; school_name?: string; region_name?: string };
  school_year?: SchoolYear;
  school_id?: number;
  school_year_id?: number;
  assigned_school?: { id?: number; name?: string };
  /** The part of the school to which an office is limited. */
  scope_label?: string;
  scope_options?: { schools?: ScopeChoice[]; school_years?: SchoolYear[] };
  role?: unknown;
  role_label?: string;
  roles?: { primary?: string; all?: string[] } | unknown;
  capabilities?: unknown;
  permissions?: unknown;
  inventory?: { capabilities?: unknown };
  teacher?: { id?: number; subject_teacher_section_ids?: unknown; dashboard_modes?: unknown };
  subject_teacher_section_ids?: unknown;
  advisory_sections?: unknown;
  is_adviser?: boolean;
  active_work_mode?: string | null;
  /** The keys of all between which the account switches. */
  functions?: string[];
  access?: { isStudent?: boolean; isBeadle?: boolean };
  tavrel?: TavrelStanding;
  [field: string]: unknown;
};

export type TavrelStanding = {
  viewer_mode?: string;
  capabilities?: unknown;
  is_beadle?: boolean;
  beadle_section_ids?: unknown;
  advisory_section_ids?: unknown;
  linked_student_ids?: unknown;
  linked_student_count?: number;
  certificate_count?: number;
  student_badges?: { sslg_officers?: unknown[]; class_officers?: unknown[]; beadles?: unknown[] };
  [flag: string]: unknown;
};

/** What the user may see and do here. Menus, guards and pages read it; the server decides every request. */
export type AccessFlags = {
  role: string;
  roles: string[];
  roleLabel: string;
  advisorySections: unknown[];
  isAdviser: boolean;
  canViewAdviser: boolean;
  canViewTeacher: boolean;
  canViewLibrary: boolean;
  canViewNotifications: boolean;
  canViewInventory: boolean;
  canSelfBorrow: boolean;
  canManageInventory: boolean;
  canManageAssignedInventory: boolean;
  canViewBorrowing: boolean;
  /** Hands out what is asked of the places and items in the own custody. */
  canLendAssigned: boolean;
  canViewReports: boolean;
  canViewAuditLogs: boolean;
  canManageAccounts: boolean;
  canReviewRegistrations: boolean;
  canManageSettings: boolean;
  canManageRecords: boolean;
  canManageSchedules: boolean;
  canEncode: boolean;
  canViewClassProgram: boolean;
  canViewAcademicStaff: boolean;
  canViewFamilyLinks: boolean;
  canViewMyChildren: boolean;
  studentId: number | null;
  canViewOwnAttendance: boolean;
  viewerMode: string;
  isStudent: boolean;
  isFamily: boolean;
  isStaff: boolean;
  isBeadle: boolean;
  linkedStudentIds: number[];
  linkedStudentCount: number;
  canViewTavrelRecord: boolean;
  canViewSchoolForms: boolean;
  canViewSf9: boolean;
  canVerifyCertificates: boolean;
  canViewCertificates: boolean;
  canViewLacCertificates: boolean;
  certificateCount: number;
  canViewSf2: boolean;
  canViewSf4: boolean;
  canManageBeadles: boolean;
  canViewTavrelAuditLogs: boolean;
  canViewAnecdotal: boolean;
  canViewPayments: boolean;
  canManageGovernance: boolean;
  canManageSectionEnrollment: boolean;
  canViewStatistics: boolean;
  canViewEnrollment: boolean;
  canImportSf1: boolean;
  canViewYearOverYear: boolean;
  canViewIssuances: boolean;
  canViewHealth: boolean;
  canViewHealthStatistics: boolean;
  canManageHealth: boolean;
  canEditHealthScope: boolean;
  canViewHealthServices: boolean;
  canSelfMeasureHealth: boolean;
  isGuidance: boolean;
};
