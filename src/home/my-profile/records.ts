/*
 * Describes the signed-in person's record as the profile screens read it. One type serves
 * learners, parents, teachers and other staff, so what only some of them have is optional, and
 * profile_type tells which rules apply. Code that reads an optional field has to supply its own
 * default.
 */
import type { EducationCredential } from '@/directory/records';
import type { LearnerProfile } from '../dashboard/records';

/**
 * Null stands for a text that isn't there; readers here often treat an empty one alike.
 */
type Text = string | null;

/**
 * The rules of completion and of the metric cards branch on this. A new kind would fall into their
 * last branch, that of staff.
 */
export type ProfileType = 'student' | 'parent' | 'teacher' | 'staff';

/**
 * Only complete is read for the completion of a learner's profile; the amounts do not enter that
 * rule.
 */
export type PaymentProfile = {
  paid_obligations: number;
  approved_obligations: number;
  outstanding_balance: number;
  pending_receipts: number;
  complete: boolean;
};

/** Where a learner holds an office. */
type BadgeClass = {
  /**
   * Grade and section name can be absent, while section_id is always there.
   */
  grade_level?: number | null;
  section_id: number;
  section_name?: Text;
  scope_type?: Text;
};

/**
 * Each list may be left out, which means the same as an empty one. A learner can stand in several
 * of them and gets a badge for each entry.
 */
export type StudentBadges = {
  sslg_officers?: { position: string; position_key?: string; grade_level?: number | null }[];
  class_officers?: (BadgeClass & { position: string })[];
  beadles?: BadgeClass[];
};

export type PhotoChange = { can_change: boolean; next_change_at: Text };

type WorkMode = { key: string; label: string; description: string };

/**
 * These names are the keys of metrics and of the cards, so a new metric needs a card before it is
 * shown.
 */
export type ProfileMetric =
  | 'sslg_positions'
  | 'beadle_sections'
  | 'class_officer_positions'
  | 'certificates'
  | 'linked_learners'
  | 'teaching_loads'
  | 'advisory_sections'
  | 'advisory_learners'
  | 'audit_entries';

/**
 * The id serves as the key of the table row. Details and source may be null and get a substitute
 * there.
 */
export type ProfileActivity = {
  id: number;
  created_at: string;
  action: string;
  details: Text;
  client_source: Text;
};

/** What a person may change of the own record. */
export type PersonalDetails = {
  firstname: Text;
  middlename: Text;
  lastname: Text;
  suffix: Text;
  email: Text;
  personal_email: Text;
  contact_number: Text;
  birthdate: Text;
  occupation?: Text;
};

/** What teachers keep beside it. */
export type TeacherDetails = {
  employee_id: Text;
  position: Text;
  designation: Text;
  highest_education: Text;
  education_credentials: EducationCredential[];
  appointment_status: Text;
  vocational_training: Text;
  national_certificates: Text;
  license_number: Text;
  auxiliary_designations: string[];
};

/** The signed-in person's own record. */
export type OwnProfile = PersonalDetails &
  Partial<TeacherDetails> & {
    /**
     * The record, the account, and the teacher or student behind it have separate ids. Learner
     * health is asked for by student_id.
     */
    id: number;
    user_id: number;
    teacher_id: number | null;
    student_id: number | null;
    /**
     * School and school year give the scope in which a learner's health is read.
     */
    school_id: number | null;
    school_year_id: number | null;
    profile_type: ProfileType;
    username: string;
    role: string;
    roles: string[];
    school: { school_name: string } | null;
    profile_photo_ready: boolean;
    /**
     * Used to notice that the stored picture is another one, so it matters beyond being shown.
     */
    profile_photo_updated_at: Text;
    /** Of learners, whose photo attendance is compared with. */
    profile_photo_change?: PhotoChange;
    signature_ready: boolean;
    position_options?: string[];
    designation_options?: string[];
    auxiliary_designation_options?: string[];
    /**
     * A subject is named by its key, and sources tells where it comes from, such as self for one
     * the teacher has chosen.
     */
    subject_areas?: { key: string; sources: string[] }[];
    subject_area_catalog?: { key: string; name: string }[];
    /**
     * A second place for the position, read when the profile has none of its own.
     */
    role_profile?: { position?: Text; major_specialization?: Text; highest_education?: Text } | null;
    student_completion?: LearnerProfile['student_completion'];
    payment_profile?: PaymentProfile | null;
    student_badges: StudentBadges;
    active_work_mode: Text;
    work_modes: WorkMode[];
    can_view_audit_logs: boolean;
    can_manage_accounts: boolean;
    /**
     * Not every count is sent for everyone, and an absent one is read as 0.
     */
    metrics: Partial<Record<ProfileMetric, number>>;
    /** Of those who may read the audit log. */
    recent_activity?: ProfileActivity[];
    /**
     * Without it the activity table falls back to page 1, a total of 0 and its standard page size.
     */
    activity_pagination?: { page: number; pages: number; total: number; per_page: number };
  };
