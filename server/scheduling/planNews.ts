import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { notify } from '../app/notify.ts';
import { manilaDate } from '../core/clock.ts';
import { addDays, latest } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import { termsOf } from '../directory/schoolYear.ts';
import type { StoredClass } from './placeClass.ts';
import { accountsOf, namesOf, programPath } from './programNews.ts';

type Hour = Omit<StoredClass, 'id'>;
type Change = {
  before?: Hour;
  after?: Hour;
  since: string | null;
  /** The day from which on it is as before. */
  back?: string | null;
};

/** Tells the teachers whose week is another one by what the office has planned, at once or for a later day. */
export function tellOfPlan(call: Call, { before, after, since, back }: Change): void {
  const days = daysText(manilaDate(call.now), since, back);
  const isSameClass =
    before?.teacher_id === after?.teacher_id &&
    before?.section_id === after?.section_id &&
    before?.subject_id === after?.subject_id;
  if (!before || !after || !isSameClass) {
    if (before) tellOfHour(call, 'No longer in your program', before, days);
    if (after) tellOfHour(call, 'New in your program', after, days);
  } else if (
    back ||
    hourText(before) !== hourText(after) ||
    before.effective_start !== after.effective_start
  ) {
    tellOfHour(call, 'Changed in your program', after, days, before);
  }
}

function daysText(today: string, since: string | null, back: string | null | undefined): string {
  if (back) return `, from ${dateLabel(latest(since ?? '', today))} to ${dateLabel(addDays(back, -1))}`;
  return since && since > today ? `, from ${dateLabel(since)}` : '';
}

const hourText = ({ term, day, time_start, time_end, room }: Hour) =>
  [`Term ${term}, ${day} ${time_start}–${time_end}`, room].filter(Boolean).join(', ');

/** Whether a notice tells of that hour, planned for some day or not. */
const isOf = (hour: Hour, text: string) => `${text}, from `.startsWith(`${hourText(hour)}, from `);

/**
 * The hours of a class are often changed one after another: until they are read, the newest notice has them all, and of an
 * hour that was moved twice the last place alone.
 */
function tellOfHour(call: Call, what: string, hour: Hour, days: string, before?: Hour): void {
  const { db, viewer, now } = call;
  const today = manilaDate(now);
  const isOver = termsOf(db, viewer.school_year_id).some(
    ({ term, end_date }) => term === hour.term && end_date < today,
  );
  if (!hour.teacher_id || hour.teacher_id === viewer.account.teacher_id || isOver) return;
  const { subject, section } = namesOf(call, hour);
  const title = `${what}: ${subject}, ${section}`;
  const text = hourText(hour) + days;
  for (const user of accountsOf(call, hour.teacher_id)) {
    const unread = db.get<{ id: number; body: string }>(
      'SELECT id, body FROM notifications WHERE user_id = ? AND path = ? AND title = ? AND read_at IS NULL',
      [user, programPath, title],
    );
    if (unread) db.run('UPDATE notifications SET read_at = ? WHERE id = ?', [now.toISOString(), unread.id]);
    const known =
      unread?.body.split('; ').filter((one) => one !== text && !(before && isOf(before, one))) ?? [];
    const hours = [...known, text];
    notify(call, { user }, { title, body: hours.join('; '), path: programPath });
  }
}
