/*
 * Gives the label of a date, or a dash when that label is empty.
 */
import { dateLabel } from '@/app/dates/calendarDates';

export const formatLibraryDate = (date: string | null | undefined): string => dateLabel(date) || '—';
