import { apiClient } from '@/app/http/apiClient';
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

/** How complete the records in the reader's scope are; scores are percentages. */
export type DataQualityReport = {
  summary: { score: number; issues: number; status?: string | null };
  scope?: { label?: string | null; section_count?: number } | null;
  checks?: { key: string; expected: number; present: number }[];
  section_quality?: SectionQuality[];
};

export async function getDataQuality(
  params: { school_id?: number; school_year_id?: number },
  signal?: AbortSignal,
): Promise<DataQualityReport> {
  return unwrapResponseData(await apiClient.get('/tavrel/data-quality', { params, signal }));
}
