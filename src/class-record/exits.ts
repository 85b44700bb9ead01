import { dateLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import type { ClassRecordLearner, GradeItem } from './types';

export type Exit = Pick<ClassRecordLearner, 'exit_type' | 'attendance_end_date' | 'times_away'>;

const exits: Record<string, string> = {
  transferred_out: 'Transferred out',
  moved_out: 'Moved out',
  dropped_out: 'Dropped out',
  moved_section: 'Moved to another section',
};

/** Of a former term: the time after which the learner has come back to the class or the school. */
const timeAway = ({ attendance_end_date, times_away }: Exit) =>
  times_away?.find(({ last, back }) => last === attendance_end_date && back <= manilaDate());

/** Why a learner has no further scores in a class; empty for those who are in it, also until a planned move. */
export function exitNote(learner: Exit): string {
  const { exit_type, attendance_end_date: last } = learner;
  const today = manilaDate();
  // Who moves is still in the class on the last day; who leaves the school is off the register.
  if (!last || last > today || (last === today && exit_type === 'moved_section')) return '';
  const away = timeAway(learner);
  if (away) return `Away after ${dateLabel(last)}, back on ${dateLabel(away.back)}`;
  return `${exits[exit_type ?? ''] ?? 'Left'} · ${dateLabel(last)}`;
}

/** Of a former term, a learner who is in another section now still gets the grade here. */
export const hasLeftSchool = (learner: Exit): boolean =>
  learner.exit_type !== 'moved_section' && exitNote(learner) !== '' && !timeAway(learner);

/** Who wasn't in the class any more when the item was given has no paper in the pile, also after coming back. */
export function hadLeftBefore(learner: Exit, { date_given: given }: Pick<GradeItem, 'date_given'>): boolean {
  const { attendance_end_date: last, times_away } = learner;
  if (!given) return false;
  const wasAway = times_away?.some((time) => time.last < given && given < time.back);
  const away = timeAway(learner);
  const isBackHere = away && !away.is_elsewhere;
  return Boolean(wasAway || (last && last < given && exitNote(learner) && !isBackHere));
}
