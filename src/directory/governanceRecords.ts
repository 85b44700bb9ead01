/** Officers, designations and the school's own lists of positions. */

export type OfficerCandidate = {
  id: number;
  name: string;
  lrn?: string | null;
  employee_id?: string | null;
  designation?: string | null;
  position?: string | null;
  section_name?: string | null;
  grade_level_id?: number | null;
  grade_level?: number | null;
  profile_photo_ready?: boolean;
};

/** The class officers of a base section and its subsections. */
export type SectionOfficerRoster = {
  scope_type: string;
  /** Codes such as `vice_president`, in the order of the board. */
  positions: string[];
  students: OfficerCandidate[];
  officers: { position: string; student_id: number }[];
  /** Sent back with a change, it tells whether someone else has saved others meanwhile. */
  officers_version?: string;
  scope_section_ids: number[];
};

export type TeacherDesignation = {
  /** Of the catalogue, or `other`. */
  key: string;
  name: string;
  effective_start?: string | null;
  effective_end?: string | null;
};

export type DesignationCatalogEntry = {
  key: string;
  name: string;
  source?: string | null;
  source_url?: string | null;
};

export type GovernedTeacher = {
  id: number;
  name: string;
  position?: string | null;
  employee_id?: string | null;
  designations: TeacherDesignation[];
  employment_status?: string | null;
  employment_status_date?: string | null;
  employment_status_reason?: string | null;
  /** Sent back with a change, it tells whether someone else has saved another meanwhile. */
  governance_version?: string;
};

export type TeacherDesignationList = { catalog: DesignationCatalogEntry[]; teachers: GovernedTeacher[] };

export type TeacherSubjectAreas = {
  catalog: { key: string; name: string }[];
  /** `head_teacher` and `school_manager` are assigned by school leadership; other sources are automatic. */
  areas: { key: string; name: string; sources: string[] }[];
};

export type StaffCatalogType = 'positions' | 'coordinatorships' | 'subject_areas' | 'committees';
export type StaffCatalogItem = { id: number; key: string; name: string; custom: boolean };
export type StaffCatalogs = Record<StaffCatalogType, StaffCatalogItem[]>;
