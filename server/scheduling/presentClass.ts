import { isRunning, type Moment, periodAt } from '../attendance/periodClock.ts';
import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import type { SectionRow } from '../directory/reach.ts';
import { type ProgramEntry, programOf, programOfTeacher, schoolDays } from './schoolDays.ts';

/**
 * The sections with the one first that pages open with: the viewer's class of this moment or the next one, after the
 * last class the day's last. An adviser without a class now gets the advisory class; of one in the morning and one in the
 * afternoon, that which is at school.
 */
export function presentClassFirst(call: Call, sections: SectionRow[]): SectionRow[] {
  const first = openingSection(call, sections);
  return first ? [first, ...sections.filter((section) => section !== first)] : sections;
}

function openingSection({ db, viewer, now }: Call, sections: SectionRow[]): SectionRow | undefined {
  const teacherId = viewer.reach.has('classes') ? viewer.account.teacher_id : null;
  if (!teacherId) return undefined;
  const moment: Moment = { date: manilaDate(now), time: manilaTime(now) };
  const open = sections.filter(({ is_active }) => is_active);
  const classAtPresent = (program: (section: SectionRow) => ProgramEntry[]) => {
    const classes = open.flatMap((section) => {
      const entries = program(section);
      if (entries.length === 0) return [];
      const [day] = schoolDays(db, section, moment.date, moment.date, entries);
      return (day?.periods ?? []).filter(({ closed }) => !closed).map((period) => ({ ...period, section }));
    });
    classes.sort((one, other) => (one.time_start < other.time_start ? -1 : 1));
    return periodAt(classes, moment.time);
  };
  const taught = programOfTeacher(db, teacherId, open);
  const present = classAtPresent(({ id }) => taught.filter(({ section_id }) => section_id === id));
  if (present && isRunning(moment.date, present, moment)) return present.section;
  const advised = viewer.reach.has('advisory')
    ? open.filter(({ adviser_id }) => adviser_id === teacherId)
    : [];
  const atSchool = classAtPresent((section) => (advised.includes(section) ? programOf(db, section.id) : []));
  return atSchool?.section ?? advised[0] ?? present?.section;
}
