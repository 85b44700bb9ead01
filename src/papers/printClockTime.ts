import { onTwelveHourClock } from '@/app/dates/clockText';
import { orDash } from './orDash';

/** The time as printed schedules show it. */
export function printClockTime(value: string | null | undefined): string {
  const [hour = '', minutes = '00'] = (value ?? '').slice(0, 5).split(':');
  return /^\s*\d+\s*$/.test(hour) ? onTwelveHourClock(Number(hour), minutes) : orDash(value);
}
