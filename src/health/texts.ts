import { dateLabel } from '@/app/dates/calendarDates';

/** Jan 5, 2026, also of a moment. */
export const formatHealthDate = (date: string | null | undefined) => dateLabel(date) || '—';
