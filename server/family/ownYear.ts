import { invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';

/** Everyone looks for a meeting or a campaign in the school year of its day. In the holidays it may belong to either. */
export function requireOwnYear({ db, viewer }: Call, field: string, day: string): void {
  const other = db.get<{ label: string }>(
    'SELECT label FROM school_years WHERE id <> ? AND ? BETWEEN start_date AND end_date',
    [viewer.school_year_id, day],
  );
  if (!other) return;
  throw invalid({
    [field]: [`This day is in school year ${other.label}. Choose that year at the top of the page first.`],
  });
}
