import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { formatClockTime } from '../../src/app/dates/clockText.ts';
import { manilaTimestamp } from '../core/clock.ts';
import type { Check } from '../core/fields.ts';

/**
 * The inventory's records hold times as people in Manila write them, `2026-10-06T09:05:00+08:00`: they compare as
 * texts, and their first ten letters are the day there.
 */
export const stampOf = (time: Date | string): string => manilaTimestamp(new Date(time));

export const minutesAfter = (stamp: string, minutes: number): string =>
  stampOf(new Date(Date.parse(stamp) + minutes * 60_000));

/** As people read it: the time of day alone, or with its date. */
export const clockTime = (stamp: string): string => formatClockTime(stamp.slice(11, 16));
export const dayAndTime = (stamp: string): string => `${dateLabel(stamp.slice(0, 10))}, ${clockTime(stamp)}`;

/** A date and time; one without a zone is Manila's. */
export const localTime: Check<string> = (value) => {
  const [, time = '', zone = '+08:00'] =
    (typeof value === 'string' &&
      /^(\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d(?:\.\d+)?)?)(Z|[+-]\d\d:\d\d)?$/.exec(value)) ||
    [];
  return Number.isNaN(Date.parse(`${time}${zone}`))
    ? { problem: 'must be a date and time' }
    : { value: stampOf(`${time}${zone}`) };
};

/** When something must be back that goes out now: never before it could be used. */
export function dueTime(planned: string, goesOut: string): string {
  const earliest = minutesAfter(goesOut, 60);
  return planned > goesOut ? planned : earliest;
}
