import { fullDateLabel } from '@/app/dates/calendarDates';
import { spokenName } from '@/app/personNames';
import type { LearnerIdentity } from '@/papers/learnerOrder';

type Text = string | null | undefined;

/** The name as certificates print it: ANA L. DELA PEÑA JR. */
export function certificateLearnerName(learner: LearnerIdentity): string {
  return spokenName(learner).toLocaleUpperCase('en-PH') || learner.name || 'Learner';
}

/** June 14, 2027; also for a time of that day. */
export function formatCertificateDate(date: Text): string {
  return date ? fullDateLabel(date) : '—';
}

/** "TVL (Home Economics) Track" is called Home Economics. */
export function tvlTrackName(track: Text): string {
  const name = track?.trim() ?? '';
  return /^TVL\s*\((.*)\)\s*Track$/i.exec(name)?.[1]?.trim() ?? name;
}

/** What a certificate of academic excellence is given for. */
export function excellenceCitation(award: {
  period?: string | number | null;
  school_year?: Text;
  average_grade?: number | null;
}): string {
  const { period, school_year, average_grade } = award;
  const average = average_grade ? `, with a general average of ${average_grade}` : '';
  return `for demonstrating academic excellence during Term ${period ?? ''} of School Year ${school_year ?? ''}${average}.`;
}
