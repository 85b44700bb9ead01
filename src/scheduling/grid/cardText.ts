import { dateLabel, monthDayLabel } from '@/app/dates/calendarDates';
import { formatProgramRange } from '../programClock';
import { type ClassDates, entrySectionName, plannedDates, type ScheduleEntry } from '../programEntries';
import type { MergedScheduleEntry } from '../programGrid';
import { subjectKindBadge } from '../subjectKinds';

export const noRoomNeeded = 'Asynchronous · no physical room';

export function availabilityText({ async_availability }: ScheduleEntry, available = 'Available'): string {
  return async_availability === 'available' ? available : 'Self-paced';
}

/** The dates between which a class meets; empty when it meets all term. */
export function effectiveDatesText(
  { effective_start, effective_end }: ClassDates,
  label = dateLabel,
): string {
  if (!effective_start && !effective_end) return '';
  return `${label(effective_start) || 'Term start'} – ${label(effective_end) || 'Term end'}`;
}

/** The same in few letters: Oct 12–16 */
export function shortDatesText(dates: ClassDates): string {
  const { effective_start: first, effective_end: last } = dates;
  if (!first || first.slice(0, 7) !== last?.slice(0, 7)) return effectiveDatesText(dates, monthDayLabel);
  return first === last ? monthDayLabel(first) : `${monthDayLabel(first)}–${Number(last.slice(8, 10))}`;
}

/** A text for each stretch of days; none for a class that meets all term. */
export function cardDateTexts({ dates }: MergedScheduleEntry): string[] {
  const textOf = dates.length > 1 ? shortDatesText : effectiveDatesText;
  return dates.map((one) => textOf(one)).filter(Boolean);
}

/** Where an occurrence meets and, on a card that has others, on which days only. */
export function roomText(source: ScheduleEntry, { source_entries }: MergedScheduleEntry): string {
  const dates = source_entries.length > 1 && effectiveDatesText(plannedDates(source));
  return [source.room || 'Room TBA', dates].filter(Boolean).join(' · ');
}

/** All that a card stands for, as its tooltip. */
export function cardTooltip(entry: MergedScheduleEntry): string {
  const { subject, is_async, weekly_hours, day, time_start, time_end } = entry;
  return [
    subject.name ?? '',
    subject.code ?? '',
    subjectKindBadge(subject).label,
    is_async
      ? `LAS / ASYNC · ${weekly_hours || 0} hour(s) weekly`
      : `${day} ${formatProgramRange(time_start, time_end)}`,
    ...entry.source_entries.map((source) => {
      const teacher = source.teacher?.name || entry.teacher?.name || 'Teacher TBA';
      const place = source.is_async ? availabilityText(source) : roomText(source, entry);
      return [entrySectionName(source) || 'Section', teacher, place].join(' · ');
    }),
  ].join('\n');
}
