import type { OfficerCandidate } from './governanceRecords';
import type { Text } from './records';

/** What an organization chart is drawn from. Every chart comes from the server in this one form. */

export type ChartPersonSubject = { name: string; terms?: number[] | null } | string;

export type ChartPerson = {
  id?: number | null;
  name?: Text;
  person_type?: Text;
  parent_id?: number | null;
  profile_photo_ready?: boolean;
  sex?: Text;
  /** A key such as `vice_president`, or a title. */
  position?: Text;
  position_key?: Text;
  seat_key?: Text;
  designation?: Text;
  specialization?: Text;
  /** A teacher's sections as one text. */
  section_names?: Text;
  chart_meta_before?: Text;
  chart_meta?: Text;
  section_name?: Text;
  subsection_name?: Text;
  grade_level?: number | null;
  section_id?: number | null;
  subjects?: ChartPersonSubject[] | null;
  birthdate?: Text;
  /** Everyone may open this person's details. */
  public_detail?: boolean;
  type?: Text;
  candidate_type?: Text;
  employee_id?: Text;
  lrn?: Text;
  /** The learner that a parent is linked with. */
  learner?: Text;
  major_specialization?: Text;
  subject_areas?: { name: string }[] | null;
  hide_section?: boolean;
};

export type ChartPosition = { key: string; position: string; label: string; grade_level_id?: number | null };

export type ChartDetailAccess = {
  unrestricted?: boolean;
  parent_ids?: number[];
  student_ids?: number[];
  teacher_ids?: number[];
};

export type LegalReference = { title: string; note?: Text; url?: Text };

export type ChartSchool = {
  id?: number;
  school_name?: Text;
  name?: Text;
  region_name?: Text;
  city_name?: Text;
  province_name?: Text;
};

export type ChartTerm = 'all' | 1 | 2 | 3;

export type OrganizationChart = {
  /** Any other value is drawn as a section's chart. */
  chart_type?: 'section' | 'sslg' | 'pta' | 'faculty_association' | 'school' | (string & {});
  title?: Text;
  school?: ChartSchool | null;
  school_year?: { id?: number; year_label?: Text; label?: Text } | null;
  school_year_label?: Text;
  school_year_id?: number | null;
  section?: {
    id?: number;
    name?: Text;
    grade_name?: Text;
    grade_level?: number | null;
    subsections?: string[] | null;
    adviser?: ChartPerson | null;
  } | null;
  officers?: ChartPerson[];
  /** As in a `SectionOfficerRoster`; only for those who keep the officers. */
  officers_version?: string;
  members?: ChartPerson[];
  class_presidents?: ChartPerson[];
  class_officers?: ChartPerson[];
  advisers?: ChartPerson[];
  subject_teachers?: ChartPerson[];
  tiers?: { label: string; people: ChartPerson[] }[];
  positions?: ChartPosition[];
  eligible_students?: OfficerCandidate[];
  eligible_teachers?: OfficerCandidate[];
  can_manage?: boolean;
  detail_access?: ChartDetailAccess | null;
  legal_reference?: LegalReference | null;
  chart_style?: 'plain' | 'background';
  selected_term?: ChartTerm | null;
};

/** One chart of a subject area. */
export type SubjectAreaChart = OrganizationChart & { key: string; name: string };

export type SchoolOrganizationData = {
  charts?: {
    staffing?: OrganizationChart | null;
    advisory?: OrganizationChart | null;
    shs?: OrganizationChart | null;
  };
  subject_area_charts?: SubjectAreaChart[];
  school?: ChartSchool | null;
  school_year?: OrganizationChart['school_year'];
  school_year_id?: number;
  detail_access?: ChartDetailAccess | null;
  can_manage?: boolean;
  teachers?: { id: number; name: string; employee_id?: Text; position?: Text }[];
  grade_levels?: { id: number; name: string; level: number }[];
  position_options?: string[];
  grade_level_coordinators?: {
    grade_level_id: number;
    grade_name: string;
    teacher_id?: number;
    teacher_name: string;
  }[];
  legal_references?: LegalReference[];
};
