import { isTimeKnown, schoolTime } from './schoolTime';

/** The one place that knows what time it is: the school's, whatever this device shows. */
const school = () => new Date(schoolTime());
let read = school;
let isKnown = isTimeKnown;

export function now(): Date {
  return read();
}

export function nowIso(): string {
  return read().toISOString();
}

/** The time of a change: now, but always later than that of the value that it replaces. */
export function stampAfter(former?: string): string {
  const earliest = Date.parse(former ?? '') + 1;
  return new Date(Math.max(now().getTime(), earliest || 0)).toISOString();
}

/** The school's time at a moment that this device has named by its own clock. */
export function fromDeviceTime(moment: number): Date {
  const behind = read === school ? schoolTime() - Date.now() : 0;
  return new Date(moment + behind);
}

/** False once the device has lost its clock, until that is set right or the school tells the time. */
export const isDayKnown = (): boolean => isKnown();

export const wrongClockText = 'This phone’s clock is wrong. Set it right to take attendance.';

/** For tests. Returns the function that puts the real clock back. */
export function setClock(clock: () => Date, isRight = true): () => void {
  read = clock;
  isKnown = () => isRight;
  return () => {
    read = school;
    isKnown = isTimeKnown;
  };
}

const manilaClock = new Intl.DateTimeFormat('en', {
  timeZone: 'Asia/Manila',
  hourCycle: 'h23',
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
});

/** Only the parts are certain: in which order a browser writes them changes with its releases. */
function manilaParts(at: Date): Partial<Record<Intl.DateTimeFormatPartTypes, string>> {
  return Object.fromEntries(manilaClock.formatToParts(at).map(({ type, value }) => [type, value]));
}

/** The calendar date of record (YYYY-MM-DD) in the Philippines. */
export function manilaDate(at: Date = now()): string {
  const { year, month, day } = manilaParts(at);
  return `${year}-${month}-${day}`;
}

/** The time of day (HH:MM, 24 hours) in the Philippines. */
export function manilaTime(at: Date = now()): string {
  const { hour, minute } = manilaParts(at);
  return `${hour}:${minute}`;
}

/** The calendar date (YYYY-MM-DD) on this device's own clock. */
export function deviceDate(at: Date = now()): string {
  const month = String(at.getMonth() + 1).padStart(2, '0');
  const day = String(at.getDate()).padStart(2, '0');
  return `${at.getFullYear()}-${month}-${day}`;
}

const momentFormat = new Intl.DateTimeFormat('en-PH', {
  dateStyle: 'medium',
  timeStyle: 'short',
  timeZone: 'Asia/Manila',
});

/** When something was recorded or kept, as screens write it. */
export function momentText(iso: string): string {
  return momentFormat.format(new Date(iso));
}
