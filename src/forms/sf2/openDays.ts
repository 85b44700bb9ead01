/*
 * Turns a month's report into at most two sentences: one lists the open class days up to today,
 * the other names the first open day still ahead. A day counts as open as soon as one learner who
 * is not excluded on it still has it open.
 */
import { manilaDate } from '@/app/dates/clock';
import type { Sf2Report } from '../api';
import { isExcludedDate, isOpenDate } from './dayStatus';
import { sf2MonthName } from './monthName';

const list = new Intl.ListFormat('en-GB');

/** Names the class days that still wait for marks, before someone signs the sheet; empty when there are none. */
export function openDaysText({ month, dates, students }: Pick<Sf2Report, 'month' | 'dates' | 'students'>) {
  const today = manilaDate();
  const open = dates.filter(
    ({ date, is_class_day }) =>
      is_class_day && students.some((learner) => !isExcludedDate(learner, date) && isOpenDate(learner, date)),
  );
  // Today itself counts as begun.
  const begun = open.filter(({ date }) => date <= today).map(({ number }) => String(number));
  // The next day is taken by position, so `dates` must come in ascending order. Open days 5, 6 and
  // 7 ahead name only 5, and the two left over select the plural ending.
  const [next, ...later] = open.filter(({ date }) => date > today);
  const name = sf2MonthName(month);
  return [
    begun.length > 0 && `Attendance is not complete on ${name} ${list.format(begun)}.`,
    next &&
      `${name} ${next.number} ${later.length > 0 ? 'and the class days after it are' : 'is'} still to come.`,
  ]
    .filter(Boolean)
    .join(' ');
}
