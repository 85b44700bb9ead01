/*
 * Describes the replies of the reports endpoints and fetches them. One request lists the sections
 * to choose from and the learners of the section asked for; the other brings one record, whose
 * type follows from the form. Both unwrap the reply and fill in missing lists, so that callers can
 * loop over them at once. A record that lacks the parts a layout depends on is turned into an
 * error here instead of reaching the sheets.
 */
import { apiClient } from '@/app/http/apiClient';
import { ShownError, unwrapResponseData } from '@/app/http/reply';
import type { LearnerIdentity } from '@/papers/learnerOrder';
import type { Signatory } from '@/papers/signatoryName';

type Text = string | null;

/**
 * These values are also the last part of the request path in getReport, so a rename here changes
 * the address that is called.
 */
export type ReportForm = 'sf9' | 'sf9b' | 'sf10';

/** What the learner's class records say of one term. */
export type SubjectTermSummary = {
  term_grade?: number | null;
  initial_grade?: number | null;
  written_work_ps?: number | null;
  written_work_ws?: number | null;
  performance_task_ps?: number | null;
  performance_task_ws?: number | null;
  quarterly_exam_ps?: number | null;
  quarterly_exam_ws?: number | null;
};

export type ReportSubject = {
  id: number;
  name: string;
  code?: Text;
  teacher?: Text;
  subject_type?: Text;
  category?: Text;
  /** "k12" for subjects of that curriculum. */
  curriculum?: Text;
  offered_terms?: (number | string)[];
  /** By term, "1" to "3". */
  grades?: Record<string, number | string | null>;
  final_grade?: number | null;
  /** The present grade while it isn't final. */
  temporary_grade?: number | null;
  remarks?: Text;
  /** Final when missing. */
  remarks_status?: 'final' | 'unfinalized' | 'incomplete' | 'profile_required';
  period_summaries?: Record<string, SubjectTermSummary>;
};

export type ReportAttendanceMonth = {
  /** YYYY-MM */
  month: string;
  school_days?: number;
  present?: number;
  absent?: number;
};

export type ReportSection = {
  school_name?: Text;
  school_id?: string | number | null;
  barangay_name?: Text;
  city_name?: Text;
  province_name?: Text;
  grade_level?: number | null;
  grade_name?: Text;
  section_name?: Text;
  track_name?: Text;
  strand_name?: Text;
  specialization_name?: Text;
  principal_name?: Signatory;
  adviser_firstname?: Text;
  adviser_middlename?: Text;
  adviser_lastname?: Text;
  adviser_suffix?: Text;
  adviser_name?: Text;
};

export type ReportSchoolYear = { year_label?: Text; start_date?: Text; end_date?: Text };

/** While the learner's grades are locked, the reply leaves them out. */
export type GradeAccess = { requires_profile_photo?: boolean; grades_visible?: boolean; message?: Text };

export type ReportLearner = LearnerIdentity & {
  id: number;
  name: string;
  lrn?: Text;
  birthdate?: Text;
  profile_photo_ready?: boolean;
};

/** The report card of one learner. */
export type SchoolFormReport = {
  student: ReportLearner;
  section: ReportSection;
  school_year: ReportSchoolYear;
  subjects: ReportSubject[];
  attendance?: ReportAttendanceMonth[];
  has_provisional_grades?: boolean;
  /** "student" when the reader is the learner. */
  viewer_mode?: Text;
  grade_access?: GradeAccess | null;
  uses_transition_grade_12_subjects?: boolean;
};

/** The permanent record of a learner, or of a section's learners. */
export type PermanentRecord = {
  section: ReportSection;
  school_year: ReportSchoolYear;
  has_provisional_grades?: boolean;
  students: (ReportLearner & { subjects: ReportSubject[] })[];
};

export type ReportOptions = {
  sections: { id: number; name: string; base_name: string; grade_level: number }[];
  /** Of the section that was asked for. */
  students: (LearnerIdentity & {
    id: number;
    name: string;
    lrn?: Text;
    profile_photo_ready?: boolean;
  })[];
};

export async function getReportOptions(
  form: ReportForm,
  section_id?: number,
  signal?: AbortSignal,
): Promise<ReportOptions> {
  // An undefined or zero section_id spreads to nothing, so the parameter is left out and the
  // request asks for the sections without naming one.
  const params = { ...(section_id && { section_id }), form };
  const reply = await apiClient.get('/tavrel/reports/options', { params, signal });
  // The empty lists come first so that the reply overrides them; they stay just where the reply
  // leaves a key out.
  return { sections: [], students: [], ...unwrapResponseData<Partial<ReportOptions>>(reply) };
}

/**
 * Ties each form to its reply, so getReport('sf10', …) is typed as a PermanentRecord and the two
 * card forms as a SchoolFormReport.
 */
type ReportOf = { sf9: SchoolFormReport; sf9b: SchoolFormReport; sf10: PermanentRecord };

/** Without them, no form can be laid out. */
function isWhole(form: ReportForm, reply: Partial<SchoolFormReport>): boolean {
  // A permanent record carries a list of students instead of a single student, so for sf10 the
  // section and school year are enough.
  return Boolean(reply.section && reply.school_year && (reply.student || form === 'sf10'));
}

export async function getReport<F extends ReportForm>(
  form: F,
  section_id: number,
  student_id: number,
  signal?: AbortSignal,
): Promise<ReportOf[F]> {
  const params = { section_id, student_id };
  const reply = await apiClient.get(`/tavrel/reports/${form}`, { params, signal });
  const report = unwrapResponseData<ReportOf[F]>(reply);
  // The type argument above is a mere claim about the reply; an empty object would pass it.
  // Throwing here gives the user a message and a way to retry in place of a sheet that breaks
  // while it renders.
  if (!isWhole(form, report)) throw new ShownError('The server sent no record. Please try again.');
  // The default goes by the kind of record: students for sf10, subjects for the cards. Spreading
  // the report last lets its own list win.
  return { ...(form === 'sf10' ? { students: [] } : { subjects: [] }), ...report };
}
