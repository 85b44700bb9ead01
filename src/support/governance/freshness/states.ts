import { CircleCheck, Clock, Database, type LucideIcon, Shield, TriangleAlert } from 'lucide-react';
import { dateLabel } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import type { FreshnessSource, FreshnessSourceRecord, FreshnessState } from './records';

export const freshnessStates: { key: FreshnessState; label: string; icon: LucideIcon }[] = [
  { key: 'current', label: 'Current', icon: CircleCheck },
  { key: 'approaching_expiration', label: 'Approaching expiration', icon: Clock },
  { key: 'stale', label: 'Stale', icon: TriangleAlert },
  { key: 'previous_term', label: 'Previous term', icon: Clock },
  { key: 'previous_school_year', label: 'Previous school year', icon: Database },
  { key: 'awaiting_verification', label: 'Awaiting verification', icon: Shield },
];

export const stateOf = (code: string) =>
  freshnessStates.find(({ key }) => key === code) ?? { key: code, label: '', icon: Clock };

/** Some sources know the day alone. */
export function recordedText(moment: string | null | undefined, otherwise: string): string {
  if (!moment || Number.isNaN(Date.parse(moment))) return otherwise;
  return moment.length > 10 ? momentText(moment) : dateLabel(moment);
}

/** How much of its window a source has used up, in percent. */
export const usedWindow = ({
  age_days,
  freshness_days,
}: Pick<FreshnessSource, 'age_days' | 'freshness_days'>) =>
  Math.min(100, ((age_days ?? 0) / Math.max(1, freshness_days)) * 100);

export const coverageLabel = ({ key }: FreshnessSource) =>
  key === 'profiles' ? 'Profile completion' : 'Learner representation';

/** A request of the library that someone there can answer at once. */
export const waitsForLibrary = ({ key }: FreshnessSource, { status }: FreshnessSourceRecord) =>
  key === 'library' && ['requested', 'pending'].includes(String(status));

/** The statuses of records that their source counts as not verified. */
const unverified = ['not_taken', 'no_assessments', 'pending', 'requested', 'return_requested'];

/** Most records of a current source are verified, not all. */
export const isCurrentRecord = (source: FreshnessSource, { status }: FreshnessSourceRecord) =>
  source.status === 'current' && !unverified.includes(String(status));

export const statusText = (status: string | null | undefined) => (status || 'recorded').replaceAll('_', ' ');
