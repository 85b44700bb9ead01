import { isRunning } from '../attendance/periodClock.ts';
import { momentOf } from '../attendance/recorders.ts';
import type { Call } from '../core/request.ts';
import { type SectionRow, sectionRows } from '../directory/reach.ts';
import { type Period, schoolDays } from '../scheduling/schoolDays.ts';

/** The section in which a learner is this year. */
export function sectionOf({ db, viewer }: Call, learner: number): SectionRow | undefined {
  const place = db.get<{ section_id: number }>(
    'SELECT section_id FROM stays_now WHERE learner_id = ? AND school_year_id = ?',
    [learner, viewer.school_year_id],
  );
  return place && sectionRows(db, [place.section_id])[0];
}

/** The periods that a section has today, without those that the calendar closes. */
export function todaysClasses({ db, now }: Call, section: SectionRow): Period[] {
  const { date } = momentOf(now);
  const [day] = schoolDays(db, section, date, date);
  return (day?.periods ?? []).filter(({ closed }) => !closed);
}

/** Who teaches the learner at this moment. */
export function presentTeacher(call: Call, learner: number): number | null {
  const section = sectionOf(call, learner);
  const moment = momentOf(call.now);
  const running =
    section && todaysClasses(call, section).find((period) => isRunning(moment.date, period, moment));
  return running?.teacher_id ?? null;
}
