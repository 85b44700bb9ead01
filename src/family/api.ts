import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { OrganizationChart } from '@/directory/chartRecords';
import { type FamilyRecord, normalizeFamilyRecord } from './familyRecord';

export type PtaMeeting = {
  id: number;
  date: string;
  time?: string | null;
  title: string;
  type?: string | null;
  venue?: string | null;
};

export type PtaWorkspace = {
  records: PtaMeeting[];
  /** The association's organization chart, once it is published. */
  pta_chart?: OrganizationChart | null;
};

type Scope = { school_id?: number; school_year_id?: number };

export async function getPtaWorkspace(signal?: AbortSignal, params?: Scope): Promise<PtaWorkspace> {
  return unwrapResponseData(await apiClient.get('/community/pta', { params, signal }));
}

export async function getLearnerFamily(
  learner: number,
  call: { scope?: RequestScope; signal?: AbortSignal } = {},
): Promise<FamilyRecord> {
  return normalizeFamilyRecord(await apiClient.get(`/family-links/students/${learner}`, call));
}

export async function getParentFamily(
  parent: number,
  params: Scope,
  signal?: AbortSignal,
): Promise<FamilyRecord> {
  return normalizeFamilyRecord(await apiClient.get(`/family-links/parents/${parent}`, { params, signal }));
}
