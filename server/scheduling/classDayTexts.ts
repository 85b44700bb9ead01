import { longMonthDayLabel, weekdayName } from '../../src/app/dates/calendarDates.ts';
import { addDays, weekday } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import type { ClassSession } from './calendar.ts';

/** What a class has on a day, and the event that makes it so. */
export type ClassDay = { name: string; date: string; session: ClassSession; reason: string | null };

const hours: Record<ClassSession, string> = {
  full_day: 'classes as usual',
  morning: 'classes in the morning only',
  afternoon: 'classes in the afternoon only',
  none: 'no classes all day',
};

/** What a notice says of some days. They are in order, and of all classes that its reader has to do with. */
export function textOfClassDays(days: ClassDay[]): { title: string; body: string } {
  const classes = groupedBy(days, ({ name }) => name);
  const alike = groupedBy(classes.keys(), (name) => stretchesOf(classes.get(name) ?? []).join('; '));
  const lines = [...alike].map(([stretches, names]) => ({ stretches, names: names.join(', ') }));
  const [only, other] = lines;
  if (only && !other && !only.stretches.includes(';')) {
    const reason = days.find(({ session }) => session !== 'full_day')?.reason;
    return { title: only.stretches, body: [only.names, reason].filter(Boolean).join(' · ') };
  }
  return {
    title: 'Class days have changed',
    body: lines.map(({ stretches, names }) => `${names} – ${stretches}.`).join(' '),
  };
}

/** "Wednesday, October 7 and Friday, October 9, to Monday, October 12: no classes all day" */
function stretchesOf(days: ClassDay[]): string[] {
  const stretches: { start: string; end: string; session: ClassSession }[] = [];
  for (const { date, session } of days) {
    const last = stretches.at(-1);
    const isNext = last && addDays(last.end, weekday(last.end) === 5 && weekday(date) === 1 ? 3 : 1) === date;
    if (isNext && last.session === session) last.end = date;
    else stretches.push({ start: date, end: date, session });
  }
  return [...groupedBy(stretches, ({ session }) => session)].map(([session, those]) => {
    const names = those.map(({ start, end }) =>
      end > start ? `${dayName(start)}, to ${dayName(end)}` : dayName(start),
    );
    return `${names.join(' and ')}: ${hours[session]}`;
  });
}

const dayName = (date: string) => `${weekdayName(date)}, ${longMonthDayLabel(date)}`;
