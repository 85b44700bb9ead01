/*
 * Fetches the dashboard, the learner's own profile and a single learner, each with the reply's
 * wrapping taken off. Each call passes on an abort signal, so a caller can drop a request that it
 * no longer needs.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { DashboardData, DashboardLearner, LearnerProfile } from './records';

/**
 * Both switches are required and sent as 0 or 1, so a caller has to decide on each costly part.
 */
type DashboardQuery = { include_active_subjects: 0 | 1; include_attendance_risk: 0 | 1 };

export async function getDashboard(params: DashboardQuery, signal?: AbortSignal): Promise<DashboardData> {
  return unwrapResponseData(await apiClient.get('/tavrel/dashboard', { params, signal }));
}

export async function getLearnerProfile(
  school_year_id: number | undefined,
  signal?: AbortSignal,
): Promise<LearnerProfile> {
  return unwrapResponseData(await apiClient.get('/profile', { params: { school_year_id }, signal }));
}

/** A learner as the quick view shows them. */
export type LearnerDetails = DashboardLearner & {
  /**
   * The added fields are optional, so a view must cope without them.
   */
  grade_name?: string | null;
  section_name?: string | null;
  enrollment_status?: string | null;
  enrollment_date?: string | null;
  birthdate?: string | null;
  contact_number?: string | null;
  /** For those who may call the family. */
  guardian_contact_number?: string | null;
  email?: string | null;
  lis_synced_at?: string | null;
  is_4ps?: boolean;
};

export async function getLearner(id: number, signal?: AbortSignal): Promise<LearnerDetails> {
  return unwrapResponseData(await apiClient.get(`/tavrel/students/${id}`, { signal }));
}
