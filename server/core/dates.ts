const day = 86_400_000;

/** All dates here are texts, YYYY-MM-DD. */
export function addDays(date: string, days: number): string {
  return new Date(Date.parse(date) + days * day).toISOString().slice(0, 10);
}

/** Counted, so that no pair of dates can keep the server busy for ever. */
export function datesBetween(start: string, end: string): string[] {
  return Array.from({ length: Math.max(0, daysBetween(start, end) + 1) }, (_, day) => addDays(start, day));
}

export function daysBetween(from: string, to: string): number {
  return (Date.parse(to) - Date.parse(from)) / day;
}

/** 1 for Monday to 7 for Sunday. */
export function weekday(date: string): number {
  return new Date(date).getUTCDay() || 7;
}

export function mondayOf(date: string): string {
  return addDays(date, 1 - weekday(date));
}

export function yearOf(date: string): number {
  return Number(date.slice(0, 4));
}

export function earliest(date: string, other: string): string {
  return date < other ? date : other;
}

export function latest(date: string, other: string): string {
  return date > other ? date : other;
}

/** Minutes after midnight of HH:MM. */
export function minutesOf(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 60 + minutes;
}
