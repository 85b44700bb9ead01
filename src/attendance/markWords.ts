import { formatClockTime } from '@/app/dates/clockText';
import type { MarkRecord } from './api';
import { palcLabels } from './marks';

/** A mark where its page isn't at hand: “Reyes, Ana · Science 7: Late, 7:45 AM”. */
export function markInWords(
  learner: string,
  subject: string | null | undefined,
  { status, time_in, remarks }: MarkRecord,
): string {
  const mark = [status ? palcLabels[status] : 'no mark', formatClockTime(time_in), remarks];
  return `${[learner, subject].filter(Boolean).join(' · ')}: ${mark.filter(Boolean).join(', ')}`;
}
