import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { notifyStaff, settleNotices } from '../app/staffNotices.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import { officeAnswersFor } from './reach.ts';
import { linkInYear } from './schoolYear.ts';

type Vacant = {
  id: number;
  name: string;
  year: number;
  label: string;
  is_current: number;
  end_date: string;
  adviser: string;
};

const pathOf = (section: number, year: number) => linkInYear(`/sections?section_id=${section}`, year);

/** After a teacher's day of leaving was entered, changed or, with null, taken back: the office chooses who has the class next. */
export function askForNextAdviser(call: Call, teacher: number, day: string | null): void {
  const { db, viewer } = call;
  const today = manilaDate(call.now);
  const sections = db.all<Vacant>(
    `SELECT s.id, s.section_name AS name, y.id AS year, y.label, y.is_current, y.end_date, t.spoken_name AS adviser
     FROM sections s JOIN school_years y ON y.id = s.school_year_id JOIN teachers t ON t.id = s.adviser_id
     WHERE t.id = :teacher AND s.is_active = 1 AND y.end_date > :today ORDER BY s.id`,
    { teacher, today },
  );
  for (const { id, name, year, label, is_current, end_date, adviser } of sections) {
    settleNotices(call, pathOf(id, year));
    if (!day || day >= end_date) continue;
    const section = is_current ? name : `${name} (${label})`;
    // Whoever is chosen has the class at once: the day tells when to.
    const news =
      day > today
        ? {
            title: `${section} needs a new adviser from ${dateLabel(day)} on`,
            body: `${adviser} leaves then.`,
          }
        : { title: `${section} needs a new adviser`, body: `${adviser} left on ${dateLabel(day)}.` };
    notifyStaff(
      call,
      viewer.school_id,
      (standing) =>
        standing.capabilities.has('tavrel.master_data.write') && officeAnswersFor(db, standing, id),
      { ...news, path: pathOf(id, year), tone: 'warning' },
    );
  }
}

/** Its adviser was chosen, or the class closed. */
export const settleVacancy = (call: Call, section: number) =>
  settleNotices(call, pathOf(section, call.viewer.school_year_id));
