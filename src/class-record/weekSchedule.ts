import { formatTimeRange } from '@/app/dates/clockText';
import { weekdayNames } from '@/scheduling/programEntries';

export type ScheduledTime = {
  /** One weekday, or several between commas or slashes. */
  day?: string | null;
  time_start?: string | null;
  time_end?: string | null;
};

/** The class times of a subject on every day from Monday to Sunday. */
export function scheduleByWeekday(entries: readonly ScheduledTime[]): { day: string; times: string[] }[] {
  return weekdayNames.map((day) => {
    const times = entries
      .filter((entry) => daysOf(entry).includes(day.toLowerCase()))
      .map(({ time_start, time_end }) =>
        time_start ? formatTimeRange(time_start, time_end) : 'Schedule set',
      );
    return { day, times: [...new Set(times)] };
  });
}

function daysOf({ day }: ScheduledTime): string[] {
  return (day ?? '').split(/[,/]/).map((name) => name.trim().toLowerCase());
}
