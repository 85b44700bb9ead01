import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { notify } from '../app/notify.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import { type Difference, differencesOf, type Hour, type Stretch } from './classPlan.ts';
import { accountsOf, namesOf, programPath } from './programNews.ts';
import type { StoredClass } from './storedClass.ts';

type Class = Pick<StoredClass, 'section_id' | 'term'>;

/** Tells the teachers whose week is another one by what the office has planned, at once or for some day. */
export function tellOfPlan(call: Call, of: Class, before: Stretch[], after: Stretch[]): void {
  for (const { start, end, was, is } of differencesOf(before, after)) {
    const days = daysText(manilaDate(call.now), { start, end });
    const isOwn = was && is && was.teacher_id === is.teacher_id && was.subject_id === is.subject_id;
    if (isOwn) {
      // Another notice may have told of the hour that this one replaces: later days still have it.
      const later = after.find((one) => one.hour.time_start === was.time_start && end && one.start > end);
      const still = later && placeText(of, was) + daysText('', later);
      tellOfHour(call, of, 'Changed in your program', is, days, { was, still });
    } else {
      if (was) tellOfHour(call, of, 'No longer in your program', was, days);
      if (is) tellOfHour(call, of, 'New in your program', is, days);
    }
  }
}

function daysText(today: string, { start, end }: Pick<Difference, 'start' | 'end'>): string {
  if (end) return `, from ${dateLabel(start > today ? start : today)} to ${dateLabel(end)}`;
  return start > today ? `, from ${dateLabel(start)}` : '';
}

const placeText = ({ term: { term } }: Class, { day, time_start, time_end, room }: Hour) =>
  [`Term ${term}, ${day} ${time_start}–${time_end}`, room].filter(Boolean).join(', ');

/**
 * The hours of a class are often changed one after another: until they are read, the newest notice has them all, and of an
 * hour that was moved twice the last place alone.
 */
function tellOfHour(
  call: Call,
  of: Class,
  what: string,
  hour: Hour,
  days: string,
  replaced?: { was: Hour; still?: string },
): void {
  const { db, viewer, now } = call;
  const isOver = of.term.end_date < manilaDate(now);
  if (!hour.teacher_id || hour.teacher_id === viewer.account.teacher_id || isOver) return;
  const { subject, section } = namesOf(call, { ...of, subject_id: hour.subject_id });
  const title = `${what}: ${subject}, ${section}`;
  const text = placeText(of, hour) + days;
  for (const user of accountsOf(call, hour.teacher_id)) {
    const unread = db.get<{ id: number; body: string }>(
      'SELECT id, body FROM notifications WHERE user_id = ? AND path = ? AND title = ? AND read_at IS NULL',
      [user, programPath, title],
    );
    if (unread) db.run('UPDATE notifications SET read_at = ? WHERE id = ?', [now.toISOString(), unread.id]);
    const told = unread?.body.split('; ') ?? [];
    const isReplaced = (one: string) =>
      replaced !== undefined && `${one}, from `.startsWith(`${placeText(of, replaced.was)}, from `);
    const known = told.filter((one) => one !== text && !isReplaced(one));
    const still = told.some(isReplaced) && replaced?.still ? [replaced.still] : [];
    notify(call, { user }, { title, body: [...known, text, ...still].join('; '), path: programPath });
  }
}
