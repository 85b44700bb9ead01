import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

export type SectionVisibility = Record<string, boolean>;

export async function getSectionVisibility(page: string, signal?: AbortSignal): Promise<SectionVisibility> {
  const reply = await apiClient.get('/tavrel/section-visibility', { params: { page }, signal });
  return unwrapResponseData<{ sections?: SectionVisibility }>(reply).sections ?? {};
}

export const putSectionVisibility = (page: string, section: string, visible: boolean) =>
  apiClient.put('/tavrel/section-visibility', { page, section, visible });
