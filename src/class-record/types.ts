import type { LearnerIdentity } from '@/papers/learnerOrder';
import type { Signatory } from '@/papers/signatoryName';

export type GradeComponentCode = 'written_work' | 'performance_task' | 'quarterly_exam';
export type ExamPartCode = 'summative_test_1' | 'summative_test_2' | 'term_exam';

/** A subject of a section, which has one class record under this id, whoever teaches it. */
export type TeachingLoad = {
  id: number;
  /** The term; absent means the first. */
  period?: number | null;
  section_id: number;
  section?: {
    level?: number | null;
    /** The base section, for a subsection. */
    base?: string | null;
    name: string;
    grade?: string | null;
  } | null;
  subject_id?: number | null;
  subject?: { id: number; name: string; code?: string | null } | null;
  teacher?: string | null;
  teacher_id?: number | null;
  school_year?: string | null;
  /** The class that runs now, or comes next. */
  is_current?: boolean;
  /** Under which older links may still name it. */
  former_ids?: number[];
};

/** Component weights in percent. */
export type GradeWeights = Partial<Record<GradeComponentCode, number | null>>;

export type RubricCriterion = { id: string; criterion: string; points: number; description?: string | null };

export type AssignmentMode = 'individual' | 'pair' | 'group';

/** One pair or group of a performance task. */
export type AssignmentGroup = { name: string; student_ids: number[] };

/** One assessment column of a class record. */
export type GradeItem = {
  id: number;
  period?: number;
  component: GradeComponentCode;
  source_type?: 'manual' | 'attendance' | null;
  item_scope?: 'shared' | 'subsection' | null;
  exam_type?: ExamPartCode | null;
  title: string;
  description?: string | null;
  highest_possible_score: number;
  date_given?: string | null;
  attendance_end_date?: string | null;
  attendance_range_type?: 'monthly' | 'term' | null;
  attendance_schedule_id?: number | null;
  time_given?: string | null;
  assignment_mode?: AssignmentMode | null;
  group_size_limit?: number | null;
  assignment_groups?: AssignmentGroup[] | null;
  rubric_enabled?: boolean | null;
  rubric_criteria?: RubricCriterion[] | null;
  allow_individual_grading?: boolean | null;
  /** Of a shared item, for its teacher: how many scores each of the other classes has for it. */
  scores_elsewhere?: { section_name: string; scores: number }[];
};

/** A score from the class that a learner has left within the term. It counts in the new one, and changes nowhere. */
export type BroughtScore = Pick<GradeItem, 'id' | 'component' | 'title' | 'highest_possible_score'> & {
  exam_type: ExamPartCode | null;
  date_given: string | null;
  score: number;
  section_name: string;
};

/** A computed grade; null until the server can compute it. */
export type Grade = number | null;

type ComponentSummary = {
  score?: number | null;
  highest_possible_score?: number | null;
  percentage_score?: number | null;
  weighted_score?: number | null;
};

export type PeriodSummary = {
  written_work_ws?: number | null;
  performance_task_ws?: number | null;
  quarterly_exam_ws?: number | null;
  initial_grade?: Grade;
};

/** What the server computed for one learner. Terms are keyed by their number. */
export type GradeSummary = {
  summary?: {
    components?: Partial<Record<GradeComponentCode, ComponentSummary>>;
    initial_grade?: Grade;
    term_grade?: Grade;
    qualitative_descriptor?: string | null;
  } | null;
  term_grades?: Record<number, Grade> | null;
  period_summaries?: Record<number, PeriodSummary> | null;
  final_grade?: Grade;
  final_remarks?: string | null;
  final_descriptor?: string | null;
};

export type ClassRecordLearner = LearnerIdentity &
  GradeSummary & {
    id: number;
    name: string;
    lrn?: string | null;
    /** How a learner has left, or will on the last day in class below; `exits.ts` knows the kinds. */
    exit_type?: string | null;
    attendance_end_date?: string | null;
    /** Of who has come back: the last day before, and the first one after. Who had left the school may be in another class now. */
    times_away?: { last: string; back: string; is_elsewhere?: number }[] | null;
    profile_photo_ready?: boolean | null;
    /** By item. */
    scores?: Record<number, number | null> | null;
    /** Of items that count more than the learner's time in the class: by item, what they could reach. */
    highest_scores?: Record<number, number> | null;
    /** By item, then by criterion. */
    rubric_scores?: Record<number, Record<string, number | '' | null> | null> | null;
    brought_scores?: BroughtScore[] | null;
    /** The terms that ended in another class, which has released their grades; this one may still be working on it. */
    finalized_elsewhere?: number[] | null;
    /** Those that ended in another class, which is still working on their grades; this one may have released its own. */
    awaited_elsewhere?: number[] | null;
  };

/** A recurring class-program period of a load. */
export type AttendancePeriod = {
  id: number;
  /** English weekday name. */
  day?: string | null;
  time_start?: string | null;
  time_end?: string | null;
  subject_name?: string | null;
};

/** The pairs or groups of an earlier performance task. */
export type GroupTemplate = {
  item_id: number;
  title: string;
  period: number;
  date_given?: string | null;
  assignment_mode: AssignmentMode;
  group_size_limit?: number | null;
  assignment_groups: AssignmentGroup[];
};

export type RosterLearner = {
  id: number;
  name: string;
  lrn?: string | null;
  section_name?: string | null;
  exit_type?: string | null;
  attendance_end_date?: string | null;
  times_away?: ClassRecordLearner['times_away'];
  /** By item, of learners of another subsection who work in groups with this class; `students` has the others. */
  scores?: ClassRecordLearner['scores'];
  rubric_scores?: ClassRecordLearner['rubric_scores'];
  /** Their grades of the term are finalized, and stay as they are. */
  is_released?: boolean;
};

export type GradingPolicy = {
  order?: string | null;
  order_url?: string | null;
  classification?: string | null;
  grading_mode?: string | null;
  exam_mode?: string | null;
  /** Its keys are the examination parts in use. */
  exam_distribution?: Partial<Record<ExamPartCode, number>> | null;
};

/** The class record of one load and term, with every grade as the server computed it. */
export type ClassRecord = {
  load: TeachingLoad;
  school?: {
    school_name?: string | null;
    school_id?: string | number | null;
    /** The district, as on the other official papers. */
    city_name?: string | null;
    province_name?: string | null;
  } | null;
  period: { number: number; label: string; uses_terms: boolean };
  /** The terms of this record. */
  periods?: number[];
  /** Those whose grades make a final one: of who has changed classes, another record has some of them. */
  year_periods?: number[];
  weights: GradeWeights;
  /** By term. */
  period_weights?: Record<number, GradeWeights> | null;
  policy?: GradingPolicy | null;
  items: GradeItem[];
  students: ClassRecordLearner[];
  /** The learners of every subsection of the base section. */
  section_roster?: RosterLearner[];
  section_scope?: {
    sharing_permitted?: boolean | null;
    base_name?: string | null;
    subsections?: { name: string }[];
  } | null;
  group_templates?: GroupTemplate[];
  attendance_periods?: AttendancePeriod[];
  signatories?: { prepared_by?: Signatory; prepared_by_position?: string | null } | null;
  viewer_mode: 'staff' | 'adviser' | 'released';
  /** The learners’ other information is open to the viewer. */
  can_view_other_information?: boolean;
  can_edit?: boolean;
  /** Its section was closed: the scores stay, and grades can still be finalized. */
  is_closed?: boolean;
  can_finalize?: boolean;
  is_finalized?: boolean;
  finalized_periods?: number[];
  can_publish_partial_grades?: boolean;
  /** In the open term. */
  show_partial_grades?: boolean;
  /** The terms whose grades families see before they are final. Copies of earlier releases lack them. */
  shown_periods?: number[];
  has_provisional_grades?: boolean;
  final_view_applicable?: boolean;
  component_complete?: boolean;
  completion_requirements?: string[];
  /** Who has no grade in this term yet; only the subject teacher learns it. */
  ungraded_learners?: UngradedLearner[];
};

export type UngradedLearner = { id: number; name: string };

/** What the server answers to a term that was finalized or reopened. */
export type FinalizationReply = { message: string; data: { ungraded_learners: UngradedLearner[] } };

export type LoadList = {
  data: TeachingLoad[];
  /** The load and term for a page whose address names none: the class that runs now or comes next. */
  opens_first: { load: number; period: number } | null;
};
