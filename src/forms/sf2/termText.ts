import { longMonthDayLabel } from '@/app/dates/calendarDates';
import type { Sf2Report } from '../api';

type Shown = Pick<Sf2Report, 'term' | 'term_segment'>;

/** Of a month with days of several terms, the one to which the report is limited, with its days; else nothing. */
export function partText({ term_segment: part }: Shown, terms: readonly number[]): string {
  if (!part || terms.length < 2) return '';
  const last = part.start === part.end ? '' : `–${Number(part.end.slice(8))}`;
  return `Term ${part.term} · only ${longMonthDayLabel(part.start)}${last}`;
}

/** What the form says beside "Term"; `terms` are those that have days in its month. */
export function termText(report: Shown, terms: readonly number[]): string {
  if (!report.term_segment && terms.length > 1) return `Terms ${terms.join(' & ')} · full month`;
  return partText(report, terms) || `Term ${report.term ?? ''}`;
}
