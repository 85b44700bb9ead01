/*
 * Sends the requests for enrollment, SF1 import and reading by school year, and returns what
 * unwrapResponseData takes out of each reply. The types state what the server is expected to send
 * and check nothing at run time, so optional values have to be handled where they are shown.
 * Failures are not caught here and reach the caller.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { PersonName } from '@/app/personNames';

export type EnrollmentChange = PersonName & {
  /**
   * Keys the table row, while student_id finds the learner's photo.
   */
  id: number;
  student_id: number;
  profile_photo_ready?: boolean;
  lrn: string;
  grade_level: number;
  section_name: string;
  sex: string;
  status: string;
  enrollment_date: string;
};

export type Sf1Import = {
  id: number;
  filename: string;
  grade_level?: number | null;
  section_name?: string | null;
  imported_records: number;
  skipped_records: number;
  error_records: number;
  status: string;
  created_at: string;
};

export type EnrollmentRegistry = {
  summary: { total?: number; enrolled?: number; male?: number; female?: number };
  grades: { grade_level: number; total: number }[];
  /** The latest changes of the year. */
  recent: EnrollmentChange[];
  imports: Sf1Import[];
};

type Scope = { school_id?: number; school_year_id?: number };

export async function getEnrollment(params: Scope, signal?: AbortSignal): Promise<EnrollmentRegistry> {
  return unwrapResponseData(await apiClient.get('/tavrel/enrollment', { params, signal }));
}

/** Answers what the server says of each learner in the workbook. */
export async function importSf1(file: File, grade: string): Promise<string | undefined> {
  const form = new FormData();
  form.append('file', file);
  // Left out when empty, which is the form's "Auto-detect" choice.
  if (grade) form.append('grade_level', grade);
  // The server works through the workbook within this one request, hence the long limit of two
  // minutes.
  const reply = await apiClient.post('/tavrel/enrollment/import-sf1', form, { timeout: 120_000 });
  return unwrapResponseData<{ log?: string }>(reply).log;
}

/** How many learners were assessed in each school year, and how many stand on each reading level. */
export type YearOverYearDistribution = {
  /**
   * levels is looked up by the names in the outer list, and a name may be absent.
   */
  series: { id: number; label: string; total: number; levels: Record<string, number | undefined> }[];
  levels: string[];
};

export async function getYearOverYear(
  params: Scope & { grade_level: string },
  signal?: AbortSignal,
): Promise<YearOverYearDistribution> {
  return unwrapResponseData(await apiClient.get('/tavrel/tracking/year-over-year', { params, signal }));
}
