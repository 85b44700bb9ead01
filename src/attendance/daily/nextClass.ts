import type { DailyRoster, RosterPeriod } from '../dailyRoster';
import { isUnmarked } from './rosterMarks';
import type { Selection } from './selection';
import { isOn, isOver, periodNow, rosterTaughtNow } from './storedRoster';

/** A class of today that the device knows. */
export type KeptClass = { section: { id: number; name: string }; schedules: DailyRoster['schedules'] };

type Situation = {
  /** What is shown, with its marks as they stand. */
  roster: DailyRoster;
  asked: Pick<Selection, 'section' | 'period' | 'chosenAt'>;
  /** The page has opened it by itself: nobody has asked for its marks. */
  cameByItself: boolean;
  classes: readonly KeptClass[];
  /** The user, where that is a teacher. */
  teacher: number | undefined;
  /** HH:MM */
  time: string;
};

/** `period` is one of the section that is shown already. */
export type NextClass = { section: number; name: string; period?: RosterPeriod };

/** The class to which a page that shows the present day has to go on; null while the one that is shown stays. */
export function nextClass(situation: Situation): NextClass | null {
  const { roster, asked, cameByItself, classes, teacher, time } = situation;
  const { can_edit, recording_opens_at, students, selected_schedule: shown } = roster;
  if (!can_edit && !recording_opens_at) return null;
  const hasEnded = isOver(roster, time);
  const isOfColleague = Boolean(teacher) && shown?.teacher_id !== teacher;
  // An adviser who looks before school finds the first lesson of the own class, and may teach elsewhere by then.
  const isUntouched = (isOfColleague || cameByItself) && students.every(({ status }) => !status);
  if (!isUntouched && (!hasEnded || students.some(isUnmarked))) return null;
  if (asked.period && !(hasEnded && hasOwnClassSince(situation))) return null;

  const present = rosterTaughtNow(classes, time, teacher)?.section;
  // Who turns from the own class to another one means it, such as that of an absent colleague.
  const isMeant = !hasEnded && present === rosterTaughtNow(classes, asked.chosenAt ?? '', teacher)?.section;
  if (present && present.id !== asked.section && !isMeant) return { section: present.id, name: present.name };
  const period = hasEnded ? periodNow(roster.schedules, time) : null;
  return period && isOn(period, time)
    ? { section: asked.section, name: period.subject_name ?? '', period }
    : null;
}

/** Whether another class of the user has begun since this one was looked up. */
function hasOwnClassSince({ roster, asked, classes, teacher, time }: Situation): boolean {
  const { chosenAt } = asked;
  // What a link has named stays.
  if (!chosenAt || !teacher) return false;
  const end = roster.selected_schedule?.time_end ?? '';
  return [roster, ...classes].some(({ schedules }) =>
    schedules.some(({ teacher_id, time_start, closed }) => {
      const start = time_start ?? '';
      return teacher_id === teacher && !closed && start > chosenAt && start >= end && start <= time;
    }),
  );
}
