/** A finding about the school's records, whose link leads to the class program. */
export type DataQualityFinding = {
  code: string;
  /** The fields to complete. */
  missing: string[];
  /** The entry with which the one under review conflicts. */
  relatedSchedule: string;
};

export function readFinding(query: URLSearchParams): DataQualityFinding | null {
  const code = query.get('quality');
  if (!code) return null;
  const missing = (query.get('missing') ?? '').split(',').filter(Boolean);
  return {
    code,
    missing: missing.map((field) => field.replaceAll('_', ' ')),
    relatedSchedule: query.get('related_schedule') ?? '',
  };
}
