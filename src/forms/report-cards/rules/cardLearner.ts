import { addDays } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';

type Text = string | null | undefined;

/** True for a day that the calendar has, written YYYY-MM-DD. */
export function isCalendarDate(text: Text): text is string {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(text ?? '')) return false;
  return !Number.isNaN(Date.parse(`${text}T00:00:00Z`)) && addDays(text ?? '', 0) === text;
}

/** Completed years; without a reference date, today's. */
export function ageOnDate(birthdate: Text, reference: Text): number | null {
  const day = reference || manilaDate();
  if (!isCalendarDate(birthdate) || !isCalendarDate(day) || birthdate > day) return null;
  const years = Number(day.slice(0, 4)) - Number(birthdate.slice(0, 4));
  return day.slice(5) < birthdate.slice(5) ? years - 1 : years;
}

export function sexHeading(sex: Text): 'MALE' | 'FEMALE' | '—' {
  const text = (sex ?? '').trim().toLowerCase();
  if (text === 'm' || text === 'male') return 'MALE';
  return text === 'f' || text === 'female' ? 'FEMALE' : '—';
}
