import { dateLabel } from '@/app/dates/calendarDates';
import { formatProgramRange } from '../programClock';
import { entrySectionName, type ScheduleEntry } from '../programEntries';
import type { MergedScheduleEntry } from '../programGrid';
import { subjectKindBadge } from '../subjectKinds';

export const noRoomNeeded = 'Asynchronous · no physical room';

export function availabilityText({ async_availability }: ScheduleEntry, available = 'Available'): string {
  return async_availability === 'available' ? available : 'Self-paced';
}

/** The dates between which a class meets; empty when it meets all term. */
export function effectiveDatesText({ effective_start, effective_end }: ScheduleEntry): string {
  if (!effective_start && !effective_end) return '';
  return `${dateLabel(effective_start) || 'Term start'} – ${dateLabel(effective_end) || 'Term end'}`;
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
      const place = source.is_async ? availabilityText(source) : source.room || 'Room TBA';
      return [entrySectionName(source) || 'Section', teacher, place].join(' · ');
    }),
  ].join('\n');
}
