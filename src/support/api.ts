import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

export type SubsectionQuality = {
  section_id: number;
  name: string;
  grade_level?: number | null;
  score: number;
  gender?: { key: 'male' | 'female'; score: number }[];
};

/** One for each base section; `expected` and `present` count required details. */
export type SectionQuality = {
  name: string;
  grade_level?: number | null;
  status?: string | null;
  score: number;
  expected: number;
  present: number;
  subsections?: SubsectionQuality[];
};

/** Something in the records that someone should look at. */
export type DataQualityFinding = {
  id: string;
  category: string;
  status: string;
  title: string;
  explanation: string;
  /** Where the record is; it names the learner and the day that are concerned. */
  path: string;
  /** How many records contributed. */
  records: number;
  section_name?: string | null;
  details?: {
    absence_dates?: string[];
    recorded_days?: number;
    expected_days?: number;
    latest_at?: string | null;
  } | null;
  explainability?: {
    as_of?: string | null;
    confidence_percent?: number | null;
    completeness_percent?: number | null;
    authorized_roles?: string[];
    recommended_action?: string | null;
  } | null;
};

/** How complete the records in the reader's scope are; scores are percentages. */
export type DataQualityReport = {
  summary: { score: number; issues: number; status?: string | null };
  scope?: { label?: string | null; section_count?: number } | null;
  checks?: { key: string; expected: number; present: number }[];
  section_quality?: SectionQuality[];
  issues?: DataQualityFinding[];
};

export async function getDataQuality(
  params: { school_id?: number; school_year_id?: number },
  signal?: AbortSignal,
): Promise<DataQualityReport> {
  return unwrapResponseData(await apiClient.get('/tavrel/data-quality', { params, signal }));
}

/** What stands out in one learner's records. */
export async function getLearnerFindings(
  student_id: number,
  call: { scope?: RequestScope; signal?: AbortSignal } = {},
): Promise<DataQualityFinding[]> {
  const reply = await apiClient.get('/tavrel/data-quality', { ...call, params: { student_id } });
  return unwrapResponseData<DataQualityReport>(reply).issues ?? [];
}

export type AuditEvent = {
  id: number;
  action?: string | null;
  created_at: string;
  actor_name?: string | null;
  username?: string | null;
  details?: string | null;
  client_source?: string | null;
};

/** The newest changes of a learner's record. */
export async function getLearnerAudit(
  student_id: number,
  call: { scope?: RequestScope; signal?: AbortSignal } = {},
): Promise<AuditEvent[]> {
  const params = { student_id, grouped: 0, per_page: 100 };
  const reply = await apiClient.get('/tavrel/audit-logs', { ...call, params });
  return unwrapResponseData<{ items?: AuditEvent[] }>(reply).items ?? [];
}
