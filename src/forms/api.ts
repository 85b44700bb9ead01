import { apiClient, type RequestScope } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { LearnerIdentity } from '@/papers/learnerOrder';
import type { Signatory } from '@/papers/signatoryName';
import type { Sf2DayStatus } from './dayStatusTexts';

type Text = string | null;

// SF2: the monthly attendance report of a section

/** A date of the month that the report lists. */
export type Sf2Date = {
  date: string;
  /** "Mon" to "Sun" */
  day: string;
  number: number;
  is_class_day: boolean;
  event_title?: Text;
  /** Set on a half-day. */
  class_session?: 'morning' | 'afternoon' | '' | null;
};

export type LearnerTag = 'ip' | 'four_ps' | 'alive' | 'sned' | 'muslim';
export type LearnerTags = Partial<Record<LearnerTag, boolean>>;

export type Sf2Learner = LearnerIdentity & {
  id: number;
  name: string;
  lrn?: Text;
  learner_tags?: LearnerTags | null;
  /** By date; a class day without an entry has no mark and stands in `incomplete_days`. */
  days?: Record<string, Sf2DayStatus>;
  days_recorded?: number;
  /** Dates on which some periods have no mark. */
  incomplete_days?: string[];
  /** How many periods of the report's days are over without a mark. */
  unmarked?: number;
  /** Dates before the learner enrolled or after the learner left. */
  excluded_dates?: string[];
  attendance_scope_start?: Text;
  enrollment_date?: Text;
  late_enrollment_remark?: Text;
  present?: number;
  late?: number;
  /** Half-days and conversions of single periods are counted in. */
  absent?: number;
  cutting_class?: number;
  half_day_count?: number;
  full_day_absent?: number;
  equivalent_absences?: { half_day_absences?: number } | null;
  eligible_class_days?: number;
  attendance_rate?: number;
  /** Parts separated by ";" */
  remarks?: Text;
  automatic_remarks?: Text;
  remark_override?: { reason_code?: Text; reason_note?: Text } | null;
};

export type SexTriple = { male?: number; female?: number; total?: number };
export type MovementFigures = { previous?: SexTriple; month?: SexTriple; end?: SexTriple };

type Movements = Partial<Record<'nlpa' | 'transferred_out' | 'transferred_in', MovementFigures>>;

type Sf2Summary = { average_daily_attendance?: number; five_day_absences?: number };

/** A section's month with every figure as the server computed it. */
export type Sf2Report = {
  month: string;
  term?: number | null;
  /** Present when the report is limited to one term. */
  term_segment?: { term: number; start: string; end: string; ready_to_print?: boolean } | null;
  /** "self" for a learner who looks at their own record. */
  viewer_mode?: Text;
  can_edit?: boolean;
  can_manage_remarks?: boolean;
  /** False for those whose remarks leave out the reasons of absence. */
  can_see_reasons?: boolean;
  section?: {
    id: number;
    grade_name?: Text;
    section_name?: Text;
    adviser_name?: Text;
    adviser_firstname?: Text;
    adviser_middlename?: Text;
    adviser_lastname?: Text;
    adviser_suffix?: Text;
  } | null;
  school?: { school_name?: Text; school_id?: string | number | null; district_name?: Text } | null;
  school_year?: { year_label?: Text; start_date?: Text; end_date?: Text } | null;
  principal?: Signatory;
  reporting_window?: { min_month?: Text; max_month?: Text } | null;
  /** In a class in which the viewer only teaches, it also says so, whatever holds for the viewer's own class. */
  sf2_scope?: {
    mode?: Text;
    label?: Text;
    description?: Text;
    assignments?: { subject_name: string; day?: Text; time_start?: Text; time_end?: Text }[];
  } | null;
  dates: Sf2Date[];
  students: Sf2Learner[];
  summary?: (Sf2Summary & { learners?: number }) | null;
  sex_summary?: Partial<Record<'Male' | 'Female', Sf2Summary & { enrollment?: number }>> | null;
  enrollment_summary?: {
    first_friday?: Text;
    initial?: SexTriple;
    registered_month_end?: SexTriple;
    percentage?: SexTriple;
  } | null;
  late_enrollment?: SexTriple | null;
  /** Who came and left in the days of the report, which may be those of one term. */
  movements?: Movements;
  /** The section's row of the school's SF4, which counts the whole month. */
  sf4_contribution?:
    | (Movements & {
        grade_name?: Text;
        section?: Text;
        source_section?: Text;
        registered?: SexTriple;
        attendance?: { daily_average?: SexTriple; percentage?: SexTriple };
      })
    | null;
};

type Sf2Query = {
  section_id: number;
  month: string;
  cumulative: 0 | 1;
  /** Left out for the whole month. */
  term?: number;
  /** Asks for one learner's row alone. */
  student_id?: number;
};

export async function getSf2Report(
  params: Sf2Query,
  options: { scope?: RequestScope; signal?: AbortSignal } = {},
): Promise<Sf2Report> {
  return unwrapResponseData(await apiClient.get('/tavrel/attendance/sf2', { params, ...options }));
}

/** The official remark of a learner's month; without a code the automatic one returns. */
type Sf2RemarkSave = {
  section_id: number;
  student_id: number;
  month: string;
  reason_code: string | null;
  /** For the code f alone. */
  reason_note: string | null;
};

export const putSf2Remark = (save: Sf2RemarkSave, options: SaveOptions) =>
  apiClient.put('/tavrel/attendance/sf2/remark', save, options);

export { getLacRegister } from './certificates/api';
export type { LacRegister } from './certificates/records';
