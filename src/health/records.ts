import type { PersonName } from '@/app/personNames';

/** What the server answers about health. Its half is in `server/health`. */

type Text = string | null;

export const bmiCategories = ['Severely wasted', 'Wasted', 'Normal', 'Overweight', 'Obese'] as const;
export type BmiCategory = (typeof bmiCategories)[number];

export type HealthRecommendation = {
  icon: 'measure' | 'heart' | 'meal' | 'calendar' | 'nurse' | 'activity';
  title: string;
  detail: string;
};

/** What a BMI means at the learner's age and sex. */
export type BmiAssessment = {
  /** BMI values: both ends of the dial, and the upper limits of the first four categories. */
  thresholds: {
    scale_min: number;
    severe_wasted_max: number;
    wasted_max: number;
    normal_max: number;
    overweight_max: number;
    scale_max: number;
  };
  position_percent: number;
  remark: string;
  age_label: string;
  reference: string;
  recommendations: HealthRecommendation[];
  source_url: string;
};

/** The category and assessment are missing when the reference doesn't cover the learner's age. */
export type BmiResult = {
  /** None for a height that nobody has. */
  bmi: number | null;
  bmi_category: BmiCategory | null;
  bmi_assessment?: BmiAssessment | null;
};

export type BmiPreview = BmiResult & { measurement_date: string; term: number };

export type ReviewStatus = 'pending' | 'approved' | 'rejected';

/** Of what is no result. */
export const reviewStates = { pending: 'Pending authorized approval', rejected: 'Submission declined' };

/** What a form may change of a measurement. */
export type MeasurementFields = {
  measurement_date: string;
  height_cm: number;
  weight_kg: number;
  height_remark: Text;
  weight_remark: Text;
  blood_pressure: Text;
  vision_left: Text;
  vision_right: Text;
  remarks: Text;
};

export type HealthMeasurement = MeasurementFields &
  BmiResult & {
    id: number;
    student_id: number;
    section_id: number;
    term: number;
    sex: string;
    height_override: boolean;
    height_override_reason: Text;
    review_status: ReviewStatus;
    review_notes: Text;
    /** Of a learner's waiting or declined change: the measurement that it would replace. */
    revises: number | null;
    self_edits_remaining: number;
  };

export type HealthPermissions = {
  personal_view: boolean;
  family_view: boolean;
  teacher_view: boolean;
  can_self_measure: boolean;
  can_edit_scoped: boolean;
  can_override_height: boolean;
  can_review_measurements: boolean;
  can_manage_health: boolean;
  can_view_statistics: boolean;
};

export type ServiceResult =
  'completed' | 'no_findings' | 'with_findings' | 'not_completed' | 'declined' | 'contraindicated';

export const serviceResults: { value: ServiceResult; label: string }[] = [
  { value: 'completed', label: 'Completed' },
  { value: 'no_findings', label: 'No findings' },
  { value: 'with_findings', label: 'With findings' },
  { value: 'not_completed', label: 'Not completed' },
  { value: 'declined', label: 'Declined' },
  { value: 'contraindicated', label: 'Contraindicated' },
];

export type HealthServiceVisit = {
  id: number;
  service_date: string;
  category_name: string;
  findings: Text;
  result: ServiceResult;
};

export type MedicineRelease = {
  id: number;
  medicine_name: string;
  quantity: number;
  unit: string;
  transaction_at: string;
  dosage_instructions: Text;
  /** For the clinic alone. */
  recorded_by?: Text;
};

/** What the approved measurements say together. */
export type ScreeningEvidence = {
  latest: { date: string; category: BmiCategory | null } | null;
  /** Present when the category has changed since the measurement before. */
  comparison: { previous_category: BmiCategory | null; previous_date: string } | null;
  review_flags: string[];
  model_status: string;
};

export type TermWindow = { term: number; start_date: string; end_date: string };

/** One learner's health record of a school year. */
export type LearnerHealthBundle = {
  student: HealthStudentOption;
  /** Oldest first, those that wait or were declined among them: see `approvedOf`. */
  history: HealthMeasurement[];
  services: HealthServiceVisit[];
  medicines: MedicineRelease[];
  term_windows: TermWindow[];
  permissions: HealthPermissions;
  evidence: ScreeningEvidence;
};

/** Results, advice and comparisons follow from these alone. */
export const approvedOf = <Record extends Pick<HealthMeasurement, 'review_status'>>(history: Record[]) =>
  history.filter(({ review_status }) => review_status === 'approved');

export type HealthStudentOption = {
  id: number;
  name: string;
  section_id: number;
  section_name: string;
  sex: string;
};

export type HealthLearner = HealthStudentOption & {
  lrn: string;
  grade_level: number;
  profile_photo_ready: boolean;
  /** The latest approved measurement, without its assessment. */
  health: HealthMeasurement | null;
  /** Whether something that the learner has sent waits for review. */
  awaits_review: boolean;
  /** Was in the class at the end of the chosen term, and is the concern of others now. */
  has_left?: boolean;
};

/** What is empty or unset doesn't narrow the list. */
export type HealthFilters = {
  /** 0 for the whole school year. */
  term?: number | string;
  grade?: number | string;
  section_id?: number | string;
  sex?: '' | 'M' | 'F';
  /** `review`: the category suggests one; `pending`: a learner's own measurement waits for it. */
  bmi_status?: '' | 'measured' | 'unmeasured' | 'review' | 'pending';
  bmi_category?: '' | BmiCategory;
  remark_status?: '' | 'with_remarks' | 'without_remarks';
  q?: string;
  page?: number;
  per_page?: number;
};

export type ChartEntry = { label: string; value: number };

export type CompletionCounts = {
  learners: number;
  approved_measurements: number;
  missing_approved_measurement: number;
  pending_review: number;
  reference_unavailable: number;
  screening_review: number;
};

export type HealthSection = { id: number; grade_level: number; name: string };

export type HealthMonthSlot = {
  /** YYYY-MM */
  month: string;
  label: string;
  term: number;
  record: HealthMeasurement | null;
  is_due: boolean;
  is_current: boolean;
  default_date: string;
};

export type PersonalHealthData = {
  student: HealthStudentOption;
  latest: HealthMeasurement | null;
  history: HealthMeasurement[];
  term_comparison: { term: number; record: HealthMeasurement | null }[];
  evidence: ScreeningEvidence;
  monthly_calendar: HealthMonthSlot[];
  monthly_prompt: { required: boolean; month: string; month_label: string; term: number; message: string };
};

export type HealthWorkspaceData = {
  permissions: HealthPermissions;
  terms: TermWindow[];
  sections: HealthSection[];
  /** These and the charts count the learners who match the filters. */
  summary: {
    learners: number;
    measured: number;
    unmeasured: number;
    at_risk: number;
    reference_unavailable: number;
    coverage: number;
  };
  charts: { bmi_distribution: ChartEntry[]; coverage: ChartEntry[] };
  /** Of the whole assigned scope; only for those who may see statistics. */
  evidence: {
    scope: CompletionCounts;
    grades: (CompletionCounts & { grade_level: number })[];
    sections: (CompletionCounts & HealthSection)[];
    model_status: string;
    reference_url: string;
  } | null;
  students: HealthLearner[];
  /** Everyone in the scope; missing where the request says `options: 0`. */
  student_options?: HealthStudentOption[];
  pagination: { page: number; last_page: number; total: number; from: number; to: number };
  /** For a learner. */
  personal?: PersonalHealthData;
  /** For an export. */
  school?: { name: string; principal_name: PersonName | null };
  /** Without a filter these are the figures of the school, and not only of `sections`. */
  is_whole_school?: boolean;
  school_year?: { year_label: string };
  prepared_by?: PersonName;
};

export type HealthServiceCategory = {
  id: number;
  name: string;
  code: string;
  audience_type: 'all' | 'grade';
  grade_level: number | null;
  result_mode: 'finding' | 'completion';
  description: Text;
  /** What was recorded before can still be corrected, and nothing added. */
  is_archived?: boolean;
};

export type ServiceEntry = { result: ServiceResult; findings: Text };

/** By this both sides tell whether an entry has changed. */
export const entryText = ({ result, findings }: ServiceEntry) => `${result} ${findings ?? ''}`.trim();

type DatedEntry = ServiceEntry & { service_date: string };

/** `former` is what stood there before the day of this entry. */
export type RecordedService = DatedEntry & { former?: DatedEntry | null };

/** A note may be added later to what was done on a day. New findings are of a new examination. */
const isOfSameDay = (former: ServiceEntry, entry: ServiceEntry) =>
  former.result === entry.result &&
  (entry.result !== 'with_findings' || entryText(former) === entryText(entry));

/** Of which day an entry is that is made today in place of another. A slip that is put right on its own day changes no date. */
export function dateOfChange(entry: ServiceEntry, recorded: RecordedService, today: string): string {
  const { former, service_date } = recorded;
  if (isOfSameDay(recorded, entry)) return service_date;
  const isPutBack = former && service_date === today && isOfSameDay(former, entry);
  return isPutBack ? former.service_date : today;
}

export type HealthServicesData = {
  sections: HealthSection[];
  categories: HealthServiceCategory[];
  students: {
    id: number;
    name: string;
    lrn: string;
    profile_photo_ready: boolean;
    service: RecordedService | null;
  }[];
  selected_section_id: number | null;
  selected_category_id: number | null;
  /** False on a day outside of the school year: entries are dated on the day they are made. */
  can_record?: boolean;
};

export type ClinicMedicine = {
  id: number;
  medicine_name: string;
  generic_name: Text;
  medicine_type: Text;
  unit: string;
  /** Follows from the transactions. */
  stock_quantity: number;
  reorder_level: number;
  expiry_date: Text;
  common_uses: Text;
};

export type TransactionType = 'dispensed' | 'stock_in' | 'adjustment' | 'expired' | 'disposed';

export type MedicineTransaction = {
  id: number;
  medicine_name: string;
  transaction_type: TransactionType;
  quantity: number;
  unit: string;
  student_id: number | null;
  lastname: Text;
  firstname: Text;
  middlename: Text;
  suffix: Text;
  profile_photo_ready: boolean;
  transaction_at: string;
  complaint_reason: Text;
  dosage_instructions: Text;
  remarks: Text;
  recorded_by?: Text;
};

export type ClinicMedicinesData = {
  medicines: ClinicMedicine[];
  /** The newest first. */
  transactions: MedicineTransaction[];
  students: Pick<HealthStudentOption, 'id' | 'name' | 'section_name'>[];
};

export type HealthSettings = {
  show_blood_pressure: boolean;
  show_vision: boolean;
  show_general_remarks: boolean;
  height_input_unit: 'cm' | 'm';
  /** One option a line. */
  height_remark_options: string;
  weight_remark_options: string;
};
