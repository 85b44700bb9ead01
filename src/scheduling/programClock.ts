/** Times of the day in class programs: the server's clock texts, minutes after midnight, and what is shown. */

type ClockText = string | null | undefined;

/** 7:05 and 07:05:30 as 07:05; null for a text that is no time of the day. */
export function normalizeClockText(text: ClockText): string | null {
  const time = /^(\d|[01]\d|2[0-3]):([0-5]\d)(:[0-5]\d)?$/.exec((text ?? '').trim());
  return time ? `${time[1]?.padStart(2, '0')}:${time[2]}` : null;
}

/** Minutes after midnight; null for a text that is no time of the day. */
export function clockMinutes(text: ClockText): number | null {
  const time = normalizeClockText(text);
  return time ? Number(time.slice(0, 2)) * 60 + Number(time.slice(3)) : null;
}

/** The value of a time input. */
export function clockText(value: ClockText): string {
  return (value ?? '').slice(0, 5);
}

/** 750 as 12:30 PM. */
export function formatProgramMinutes(minutes: number): string {
  const hour = Math.floor(minutes / 60) % 12 || 12;
  return `${hour}:${String(minutes % 60).padStart(2, '0')} ${minutes < 720 ? 'AM' : 'PM'}`;
}

export function formatProgramClock(text: ClockText): string {
  const minutes = clockMinutes(text);
  return minutes === null ? '—' : formatProgramMinutes(minutes);
}

export function formatProgramRange(start: ClockText, end: ClockText): string {
  return `${formatProgramClock(start)}–${formatProgramClock(end)}`;
}
