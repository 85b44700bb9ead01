/*
 * Works out a learner's age and the sex heading for a card, giving null or a dash where the input
 * can't be read.
 */
import { isCalendarDate } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';

type Text = string | null | undefined;

/** Completed years; without a reference date, today's. */
export function ageOnDate(birthdate: Text, reference: Text): number | null {
  const day = reference || manilaDate();
  if (!isCalendarDate(birthdate) || !isCalendarDate(day) || birthdate > day) return null;
  const years = Number(day.slice(0, 4)) - Number(birthdate.slice(0, 4));
  // Month and day compare as text: 02-28 comes before 02-29, so the birthday is still ahead and a
  // year comes off.
  return day.slice(5) < birthdate.slice(5) ? years - 1 : years;
}

export function sexHeading(sex: Text): 'MALE' | 'FEMALE' | '—' {
  const text = (sex ?? '').trim().toLowerCase();
  if (text === 'm' || text === 'male') return 'MALE';
  return text === 'f' || text === 'female' ? 'FEMALE' : '—';
}
