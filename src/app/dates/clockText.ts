type Time = string | null | undefined;

export function onTwelveHourClock(hour: number, minutes: string): string {
  return `${hour % 12 || 12}:${minutes} ${hour < 12 ? 'AM' : 'PM'}`;
}

/** 13:05:00 as 1:05 PM; a text that is no time stays as it is. */
export function formatClockTime(value: Time): string {
  const [, hour, minutes = ''] = /^(\d{1,2}):(\d{2})/.exec(value ?? '') ?? [];
  return hour && Number(hour) < 24 ? onTwelveHourClock(Number(hour), minutes) : (value ?? '');
}

export function formatTimeRange(start: Time, end: Time): string {
  return [formatClockTime(start), formatClockTime(end)].filter(Boolean).join('–');
}
