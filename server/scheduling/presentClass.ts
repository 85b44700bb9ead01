import { isRunning, type Moment, periodAt } from '../attendance/periodClock.ts';
import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import type { SectionRow } from '../directory/reach.ts';
import { programOfTeacher, schoolDays } from './schoolDays.ts';

/**
 * The sections with the one first that pages open with: the viewer's class of this moment or the next one, after the
 * last class the day's last. An adviser without a class now gets the advisory class.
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
  const program = programOfTeacher(db, teacherId, open);
  const classes = open
    .flatMap((section) => {
      const own = program.filter(({ section_id }) => section_id === section.id);
      if (own.length === 0) return [];
      const [day] = schoolDays(db, section, moment.date, moment.date, own);
      return (day?.periods ?? []).filter(({ closed }) => !closed).map((period) => ({ ...period, section }));
    })
    .sort((one, other) => (one.time_start < other.time_start ? -1 : 1));
  const present = periodAt(classes, moment.time);
  if (present && isRunning(moment.date, present, moment)) return present.section;
  const advisory = viewer.reach.has('advisory')
    ? open.find(({ adviser_id }) => adviser_id === teacherId)
    : undefined;
  return advisory ?? present?.section;
}
