/*
 * Turns the difference between two plans of a class into notices for the teachers concerned.
 * `tellOfPlan` walks the spans on which the plans differ and decides for each whether a class has
 * changed, was lost or was gained; `tellOfHour` then merges that news with what the same account
 * hasn't read yet. The texts double as data: unread bodies are split at "; " and their items
 * compared by wording, so `placeText` and `daysText` have to keep the forms that `outdatedItems`
 * looks for.
 */
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { formatTimeRange } from '../../src/app/dates/clockText.ts';
import { lessonFrom } from '../../src/scheduling/scheduleOverlaps.ts';
import { notify } from '../app/notify.ts';
import { manilaDate } from '../core/clock.ts';
import { latest } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import { differencesOf, type Hour, type Stretch } from './classPlan.ts';
import { accountsOf, namesOf, programPath } from './programNews.ts';
import type { StoredClass } from './storedClass.ts';

type Class = Pick<StoredClass, 'section_id' | 'term'>;
type Days = { start: string; end: string | null };
type Weeks = { before: Stretch[]; after: Stretch[] };

/**
 * Unread notices are found again by their titles, which begin with these words: with other words
 * here, those already stored would no longer be gathered.
 */
const changed = 'Changed in your program';
const lost = 'No longer in your program';
const gained = 'New in your program';

/** Tells the teachers whose week is another one by what the office has planned, at once or for some day. */
export function tellOfPlan(call: Call, of: Class, before: Stretch[], after: Stretch[]): void {
  const today = manilaDate(call.now);
  if (of.term.end_date < today) return;
  for (const { start, end, was, is } of differencesOf(before, after)) {
    const days = { start: latest(start, today), end };
    const tell = (what: string, hour: Hour) =>
      tellOfHour(call, of, what, hour, placeText(of, hour) + daysText(today, days), { before, after });
    // An hour counts only if its weekday falls within the span: for a span from Monday to
    // Wednesday, a Friday class first meets after the end, so nobody hears of it.
    const meets = (hour: Hour | null): hour is Hour =>
      hour !== null && lessonFrom(hour, days.start) <= (end ?? of.term.end_date);
    // Another subject with the same teacher isn't a change but one class lost and one gained,
    // since the title names the subject.
    const isOwn = was && is && was.teacher_id === is.teacher_id && was.subject_id === is.subject_id;
    if (isOwn) {
      if (meets(was) || meets(is)) tell(changed, is);
    } else {
      if (meets(was)) tell(lost, was);
      if (meets(is)) tell(gained, is);
    }
  }
}

function daysText(today: string, { start, end }: Days): string {
  if (start === end) return `, on ${dateLabel(start)}`;
  if (end) return `, from ${dateLabel(start)} to ${dateLabel(end)}`;
  // A change without an end that has already begun gets no days at all, so its item is the bare
  // place; `outdatedItems` compares for that form too.
  return start > today ? `, from ${dateLabel(start)}` : '';
}

const placeText = ({ term: { term } }: Class, { day, time_start, time_end, room }: Hour) =>
  [`Term ${term}, ${day} ${formatTimeRange(time_start, time_end)}`, room].filter(Boolean).join(', ');

/** Earlier releases wrote 16:00–16:45. */
const inPresentForm = (body: string) =>
  body.replace(/(\d\d:\d\d)–(\d\d:\d\d)/g, (_, start, end) => formatTimeRange(start, end));

/**
 * The hours of a class are often changed one after another: until they are read, the newest notice has all of a day. What
 * an unread one says of an hour that has changed again goes out of it.
 */
function tellOfHour(call: Call, of: Class, what: string, hour: Hour, text: string, weeks: Weeks): void {
  const { db, viewer, now } = call;
  const { teacher_id, subject_id } = hour;
  // Whoever makes the change needs no notice of it.
  if (!teacher_id || teacher_id === viewer.account.teacher_id) return;
  const { subject, section } = namesOf(call, { ...of, subject_id });
  const titleOf = (news: string) => `${news}: ${subject}, ${section}`;
  const isOutdated = outdatedItems(of, hour, weeks);
  for (const user of accountsOf(call, teacher_id)) {
    const unread = db.all<{ id: number; title: string; body: string; created_at: string }>(
      `SELECT id, title, body, created_at FROM notifications WHERE user_id = ? AND path = ? AND read_at IS NULL
         AND title IN (SELECT value FROM json_each(?))`,
      [user, programPath, JSON.stringify([changed, lost, gained].map(titleOf))],
    );
    const told: string[] = [];
    for (const { id, title, body, created_at } of unread) {
      const isGathered = title === titleOf(what) && manilaDate(new Date(created_at)) === manilaDate(now);
      const items = inPresentForm(body).split('; ');
      // The new text is dropped from the old items because it is added again at the end, so a
      // repeated change is listed once.
      const known = items.filter((one) => one !== text && !isOutdated(one, title === titleOf(lost)));
      if (isGathered) told.push(...known);
      // A gathered notice is closed since its items move into the new one, and so is one of which
      // nothing is left.
      if (isGathered || known.length === 0) {
        db.run('UPDATE notifications SET read_at = ? WHERE id = ?', [now.toISOString(), id]);
      } else if (known.length < items.length) {
        db.run('UPDATE notifications SET body = ? WHERE id = ?', [known.join('; '), id]);
      }
    }
    notify(call, { user }, { title: titleOf(what), body: [...told, text].join('; '), path: programPath });
  }
}

/** An hour that the teacher has on no day any more, or one that was lost and is back on all days. */
function outdatedItems(of: Class, { teacher_id, subject_id }: Hour, { before, after }: Weeks) {
  const placesIn = (stretches: Stretch[]) =>
    stretches
      .filter(({ hour }) => hour.teacher_id === teacher_id && hour.subject_id === subject_id)
      .map(({ hour }) => placeText(of, hour));
  const own = placesIn(after);
  const gone = placesIn(before).filter((place) => !own.includes(place));
  // Lost hours count as back only when every stretch of the new plan belongs to this teacher and
  // subject.
  const back = own.length === after.length ? own : [];
  // The words after the comma keep a place without a room from matching the same hour with one.
  const names = (item: string) => (place: string) =>
    item === place || item.startsWith(`${place}, from `) || item.startsWith(`${place}, on `);
  return (item: string, isLost: boolean) => (isLost ? back : gone).some(names(item));
}
