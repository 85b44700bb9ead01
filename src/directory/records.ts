/** The master records of a school, as its server sends them. */

export type Text = string | null;
/** Set when it converts to the number 1. */
type Flag = boolean | number | null;

export type DirectoryType = 'sections' | 'rooms' | 'teachers' | 'students' | 'subjects';
export type Curriculum = 'MATATAG' | 'SSHS' | 'K12';
export type CurriculumCode = 'matatag' | 'sshs' | 'k12';
export type EnrollmentStatus = 'enrolled' | 'transferred_in' | 'promoted' | 'retained';
type EmploymentStatus = 'active' | 'resigned' | 'retired';

export type GradeLevel = { id: number; name: string; level: number };

/** A section of a school year. "Aurora (STEM)" is the subsection STEM of the section Aurora. */
export type Section = {
  id: number;
  section_name: string;
  base_name?: Text;
  school_year_id?: number;
  /** The `id` of a `GradeLevel`; `grade_level` is its number, 7 to 12. */
  grade_level_id: number;
  grade_level?: number | null;
  grade_name?: Text;
  adviser_id?: number | null;
  adviser_name?: Text;
  adviser_firstname?: Text;
  adviser_lastname?: Text;
  room_id?: number | null;
  room_name?: Text;
  /** Of Grades 11 and 12, as are the track and what follows it. */
  curriculum_code?: 'k12' | 'sshs' | 'k12_als' | 'sshs_als' | null;
  track_id?: number | null;
  track_name?: Text;
  strand_id?: number | null;
  strand_name?: Text;
  specialization_id?: number | null;
  specialization_subject_id?: number | null;
  specialization_code?: Text;
  specialization_name?: Text;
  male_count?: number;
  female_count?: number;
  total_count?: number;
};

/** What isn't for the reader is left out. */
type Person = {
  id: number;
  lastname: string;
  firstname: string;
  middlename?: Text;
  suffix?: Text;
  name?: Text;
  sex?: Text;
  birthdate?: Text;
  contact_number?: Text;
  email?: Text;
  profile_photo_ready?: Flag;
};

export type Learner = Person & {
  lrn: string;
  grade_level?: number | null;
  grade_name?: Text;
  section_id?: number | null;
  section_name?: Text;
  school_year_id?: number | null;
  school_year_label?: Text;
  /** Enrolled when missing. */
  enrollment_status?: EnrollmentStatus | null;
  enrollment_date?: Text;
  /** No longer here, though still on the class list. */
  has_left?: boolean;
  /** How they left, for those who keep the class list. */
  exit_type?: 'transferred_out' | 'moved_out' | 'dropped_out' | null;
  /** Only in the list of one class, for those who work with its records. */
  profile_completion_percentage?: number | null;
  payment_profile?: { overall_percentage?: number | null } | null;
  /** Missing for learners without a login account. */
  account_active?: Flag;
  lis_synced_at?: Text;
  is_ip_learner?: Flag;
  is_4ps?: Flag;
  /** Whether the reader may change this learner. */
  can_edit?: Flag;
};

export type Teacher = Person & {
  employee_id?: Text;
  civil_status?: Text;
  position?: Text;
  subject_area?: Text;
  /** The class programs in which the teacher may be scheduled. */
  program_pool?: 'jhs' | 'shs' | 'both' | null;
  /** All designations, joined by " | ". */
  designation?: Text;
  date_hired?: Text;
  highest_education?: Text;
  education_credentials?: EducationCredential[] | null;
  appointment_status?: Text;
  vocational_training?: Text;
  /** Names, joined by ", ". */
  national_certificates?: Text;
  license_number?: Text;
  major_specialization?: Text;
  employment_status?: EmploymentStatus | null;
  employment_status_date?: Text;
  employment_status_reason?: Text;
  is_active?: Flag;
};

/** With the school year's sections and subject areas. */
export type TeacherProfile = Teacher & {
  sections: { id: number; grade_level?: number | null; name: string; is_advisory: boolean }[];
  /** `source` says from where an area is known, as `class_program`. */
  subject_areas: { key: string; name: string; source: string }[];
};

export type EducationCredential = {
  level: 'undergraduate' | 'masters' | 'doctorate';
  degree?: Text;
  major?: Text;
  progress?: 'completed' | 'cars' | 'units' | null;
  units_earned?: number | string | null;
};

export type Subject = {
  id: number;
  code: string;
  name: string;
  curriculum?: CurriculumCode | null;
  /** Missing for a subject of all grades. */
  grade_level?: number | null;
  level_group?: Text;
  category?: Text;
  subject_type?: Text;
  /** The term of a subject that is offered in one. */
  semester?: number | null;
  offered_terms?: number[] | null;
  units?: number | null;
  hours_per_week?: number | null;
  description?: Text;
  is_offered?: Flag;
  is_active?: Flag;
  lms_integration_enabled?: Flag;
  lms_provider?: 'quillet' | 'quorlan' | null;
  lms_course_id?: string | number | null;
  lms_teacher_ids?: number[] | null;
  lms_teachers?: { name: string }[] | null;
  lms_teacher_firstname?: Text;
  lms_teacher_lastname?: Text;
};

export type Room = {
  id: number;
  room_name: string;
  building?: Text;
  floor?: Text;
  location_name?: Text;
  /** A classroom when missing. */
  room_type?: Text;
  capacity?: number | null;
  description?: Text;
};

type Named = { id: number; code: string; name: string };

/** What the fields of a record offer to choose from, and what the reader may manage. */
export type DirectoryOptions = {
  grade_levels: GradeLevel[];
  tracks: Named[];
  strands: (Named & { track_id: number })[];
  specializations: (Named & { strand_id: number; nc_level?: Text })[];
  sshs_specializations: (Named & { nc_level?: Text })[];
  /** Those within the reader's reach, by which learners are filtered. */
  sections: Pick<Section, 'id' | 'section_name' | 'grade_level'>[];
  can_manage_records: boolean;
  can_manage_subjects: boolean;
};

export type DirectoryRecords = {
  sections: Section;
  rooms: Room;
  teachers: Teacher;
  students: Learner;
  subjects: Subject;
};

export type ChartData = { label: string; total: number }[];

/** All records that the filters leave; the client pages them. */
export type DirectoryList<Record> = {
  data: Record[];
  /** Counts, and the data of a chart under a name that ends in "_distribution". */
  summary?: { [name: string]: number | ChartData | undefined };
  /** Of learners alone. */
  can_create?: boolean;
  can_demographics?: boolean;
  editable_sections?: Section[];
};

/** Whose home a room is, and which classes meet there. */
export type RoomOccupancy = {
  home_sections: Section[];
  schedule_entries: {
    id: number;
    /** The term. */
    period: number;
    day: string;
    time_start: string;
    time_end: string;
    subject_name: string;
    subject_code?: Text;
    section_name: string;
    grade_name?: Text;
    learner_count: number;
    teacher_name?: Text;
  }[];
  summary: { scheduled_classes: number };
};
