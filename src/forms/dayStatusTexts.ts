/** What a day was for a learner, as the server judges it from the marks of its periods. */
export type Sf2DayStatus =
  'present' | 'absent' | 'late' | 'cutting_class' | 'half_day_absent_morning' | 'half_day_absent_afternoon';

/** What a calendar can show beside the results; none of these is ever stored. */
export type CalendarDayStatus =
  Sf2DayStatus | 'incomplete' | 'excluded' | 'upcoming' | 'weekend' | 'holiday' | 'outside_term';

const statusTexts: Record<CalendarDayStatus, { label: string; letter?: string }> = {
  present: { label: 'Present', letter: 'P' },
  absent: { label: 'Absent', letter: 'X' },
  late: { label: 'Late', letter: 'L' },
  cutting_class: { label: 'Cutting class', letter: 'C' },
  half_day_absent_morning: { label: 'Morning absent' },
  half_day_absent_afternoon: { label: 'Afternoon absent' },
  incomplete: { label: 'Incomplete', letter: '?' },
  excluded: { label: 'Not enrolled' },
  upcoming: { label: 'Upcoming' },
  weekend: { label: 'Weekend' },
  holiday: { label: 'No class' },
  outside_term: { label: 'Outside this term' },
};

/** A status that a newer server may send is shown as its own text. */
export function calendarStatusLabel(status: CalendarDayStatus | null | undefined): string {
  return status ? (statusTexts[status]?.label ?? status) : '';
}

export function calendarStatusLetter(status: CalendarDayStatus | null | undefined): string {
  return (status && statusTexts[status]?.letter) || '';
}
