import { type TermDates, termAt } from '@/app/dates/terms';
import { isGradedLoad } from '../gradedLoads';
import type { LoadList } from '../types';

/** What the daily download has kept. */
export type KeptLoads = {
  loads?: LoadList['data'];
  opens_first?: LoadList['opens_first'];
  attendance_options?: { terms?: (TermDates & { id: number })[] };
};

/** The records with grades, as the server would list them today: in a new term, the record of the same class opens, or the term's first. */
export function keptLoads(
  { loads: kept = [], opens_first = null, attendance_options }: KeptLoads,
  today: string,
): LoadList {
  const loads = kept.filter(isGradedLoad);
  const term = termAt(attendance_options?.terms ?? [], today)?.id;
  const ofTerm = loads.filter(({ period }) => period === term);
  const first = ofTerm.find(({ id }) => id === opens_first?.load) ?? ofTerm[0];
  return { data: loads, opens_first: first && term ? { load: first.id, period: term } : opens_first };
}
