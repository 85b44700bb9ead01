import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

export type SectionVisibility = Record<string, boolean>;

export async function getSectionVisibility(page: string, signal?: AbortSignal): Promise<SectionVisibility> {
  const reply = await apiClient.get('/tavrel/section-visibility', { params: { page }, signal });
  return unwrapResponseData<{ sections?: SectionVisibility }>(reply).sections ?? {};
}

export const putSectionVisibility = (page: string, section: string, visible: boolean) =>
  apiClient.put('/tavrel/section-visibility', { page, section, visible });

/** What an organization chart is drawn from; its `chart_type` tells the layout. */
export type OrganizationChart = Record<string, unknown>;

export type SchoolOrganization = {
  charts?: { staffing?: OrganizationChart | null };
  school?: unknown;
  school_year?: unknown;
  school_year_id?: number;
  detail_access?: unknown;
};

export async function getSchoolOrganization(
  params: { school_id?: number; school_year_id?: number },
  signal?: AbortSignal,
): Promise<SchoolOrganization> {
  return unwrapResponseData(await apiClient.get('/tavrel/school-organization', { params, signal }));
}
