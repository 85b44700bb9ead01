import type { RefObject } from 'react';
import { flushSync } from 'react-dom';
import { manilaDate, manilaTime } from '@/app/dates/clock';
import type { DailyRoster, RosterPeriod } from '../dailyRoster';
import { periodKeyOf } from '../periodKey';
import { type KeptClass, nextClass } from './nextClass';
import type { Selection } from './selection';
import { isOver } from './storedRoster';
import { useClassTimes } from './useClassTimes';

const onNow = 'This is the class that is on now:';

/** What the page knows of its user's day, and how it opens another class of it. */
export type ClassesOfDay = {
  /** The user, where that is a teacher. */
  teacher: number | undefined;
  keptClasses: () => readonly KeptClass[];
  /** With the class that is on there. */
  openSection: (id: number) => void;
  /** What was looked for in one class hides learners of the next. */
  emptySearch: () => void;
  /** Takes back what is no longer true, if a message that begins so stands there. */
  unsay: (beginning: string) => void;
};

type Options = ClassesOfDay & {
  asked: Omit<Selection, 'view'>;
  /** With the marks as they stand. */
  roster: () => DailyRoster | null;
  /** Something in it is still to be seen to. */
  isHeld: () => boolean;
  /** The class or section that has come by itself: nobody has asked for its marks. */
  cameByItself: RefObject<string | number>;
  showPeriod: (period: RosterPeriod) => void;
  say: (message: string) => void;
  /** Brings up to date what else depends on the time. */
  look: () => void;
};

/** Opens the class that is on now, once the one that is shown is done with. */
export function useNextClass(shownPeriod: string, options: Options): void {
  const { asked, isHeld, cameByItself, showPeriod, openSection, emptySearch, say, unsay, look } = options;

  const hasComeByItself = (roster: DailyRoster) =>
    [periodKeyOf(roster.selected_schedule), asked.section].includes(cameByItself.current);
  function findNext() {
    const roster = options.roster();
    if (!roster || asked.date !== manilaDate() || isHeld()) return null;
    return nextClass({
      roster,
      asked,
      cameByItself: hasComeByItself(roster),
      classes: options.keptClasses(),
      teacher: options.teacher,
      time: manilaTime(),
    });
  }
  function goOn(): void {
    const next = findNext();
    if (!next) return;
    const { section, period, name } = next;
    emptySearch();
    // The address names a period that was chosen by hand.
    const isHere = period && !asked.period;
    cameByItself.current = isHere ? periodKeyOf(period) : section;
    if (isHere) showPeriod(period);
    else flushSync(() => openSection(section));
    say(`${onNow} ${name}.`);
  }
  useClassTimes(shownPeriod, {
    isOver: () => findNext() !== null,
    goOn,
    look: () => {
      look();
      const roster = options.roster();
      // On a busy phone the class before it is still there when the message comes.
      if (roster && hasComeByItself(roster) && isOver(roster, manilaTime())) unsay(onNow);
    },
    leave: () => unsay(onNow),
  });
}
