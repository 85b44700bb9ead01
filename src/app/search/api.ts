import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

export type SearchResult = {
  /** `menu`, or the kind of record: learner, teacher, section, payment, inventory_item, borrowing, library. */
  type: string;
  id: number | string;
  title: string;
  subtitle?: string | null;
  path: string;
};

/** Another text to search for, when this one seems misspelt. */
export type SearchSuggestion = { query: string; label: string };

export type SearchReply = { results: SearchResult[]; suggestions?: SearchSuggestion[] };

type Search = { q: string; school_id?: number; school_year_id?: number };

export async function searchRecords(params: Search, signal: AbortSignal): Promise<SearchReply> {
  const reply = await apiClient.get('/tavrel/search', { params, signal });
  return { results: [], ...unwrapResponseData<Partial<SearchReply>>(reply) };
}
