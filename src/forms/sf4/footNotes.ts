import { fullDateLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import type { Sf4Report } from './api';
import { daysLeftOut, unmarkedSections } from './unmarkedSections';

/** A month that isn't over looks like a finished one on paper. */
function figuresUpTo({ month, generated_at, school_year }: Sf4Report): string {
  const date = generated_at ? manilaDate(new Date(generated_at)) : '';
  const isOver = date.slice(0, 7) > month || date > (school_year?.end_date ?? date);
  return date && !isOver ? `Figures up to ${fullDateLabel(date)}.` : '';
}

/** What must be known of the figures by who has only the paper or the workbook. */
export const footNotes = (report: Sf4Report): string[] =>
  [figuresUpTo(report), unmarkedSections(report), daysLeftOut(report)].filter(Boolean);
