/*
 * Reads data quality reports and audit events, and takes the data out of the reply before
 * returning it. The learner functions narrow their request to one student and return a bare list,
 * which is empty when the reply carries none.
 */
import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { AuditEvent } from './audit/records';
import type { DataQualityFinding, DataQualityReport } from './dataQuality';

export type { AuditEvent } from './audit/records';
export type {
  DataQualityFinding,
  DataQualityReport,
  SectionQuality,
  SubsectionQuality,
} from './dataQuality';

/** `issues: 0` leaves out the single findings. */
export async function getDataQuality(
  params: { school_id?: number; school_year_id?: number; issues?: 0 },
  signal?: AbortSignal,
): Promise<DataQualityReport> {
  return unwrapResponseData(await apiClient.get('/tavrel/data-quality', { params, signal }));
}

/** What stands out in one learner's records. */
export async function getLearnerFindings(
  student_id: number,
  call: { scope?: RequestScope; signal?: AbortSignal } = {},
): Promise<DataQualityFinding[]> {
  // The endpoint is the one that getDataQuality reads, but only the findings of its report are
  // kept.
  const reply = await apiClient.get('/tavrel/data-quality', { ...call, params: { student_id } });
  return unwrapResponseData<DataQualityReport>(reply).issues ?? [];
}

/** The newest changes of a learner's record. */
export async function getLearnerAudit(
  student_id: number,
  call: { scope?: RequestScope; signal?: AbortSignal } = {},
): Promise<AuditEvent[]> {
  // Single events are asked for, not one row per account. There is one request for one page of
  // 100, so changes beyond that page aren't returned.
  const params = { student_id, grouped: 0, per_page: 100 };
  const reply = await apiClient.get('/tavrel/audit-logs', { ...call, params });
  return unwrapResponseData<{ items?: AuditEvent[] }>(reply).items ?? [];
}
