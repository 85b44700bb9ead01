import { notify } from '../app/notify.ts';
import { worksHere } from '../app/staffNotices.ts';
import { manilaDate } from '../core/clock.ts';
import type { Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import { tellNextReviewer } from '../family/nextReviewer.ts';
import { tellOfOpenRecords } from '../support/anecdotal/newAdviser.ts';

/** The school year that the office is at, unless it is over. */
const yearToTellOf = ({ db, viewer, now }: Call) =>
  db.get<{ label: string; is_current: number }>(
    'SELECT label, is_current FROM school_years WHERE id = ? AND end_date >= ?',
    [viewer.school_year_id, manilaDate(now)],
  );

/** Whoever has lost the class by a slip of the office is the first who can say so. */
export function tellFormerAdviser(call: Call, teacher: number, { section_name }: Row): void {
  const account = call.db.get<{ id: number }>(
    `SELECT u.id FROM users u WHERE u.teacher_id = ? AND ${worksHere}`,
    [teacher],
  );
  const year = yearToTellOf(call);
  if (!account || !year) return;
  // Next year's class may have the name of the one that the teacher has now.
  const title = year.is_current
    ? `You are no longer the adviser of ${section_name}`
    : `You won’t be the adviser of ${section_name} in ${year.label}`;
  const body = 'If that is a mistake, tell the school office.';
  notify(call, { user: account.id }, { title, body, path: '/students' });
}

/** The office has named the teacher, who may not look at the list of sections. */
export function tellAdviser(call: Call, teacher: number, section: Row): void {
  const account = call.db.get<{ id: number }>('SELECT id FROM users WHERE teacher_id = ?', [teacher]);
  const year = yearToTellOf(call);
  if (!account || !year) return;
  const { id, section_name } = section;
  if (id && year.is_current) tellOfOpenRecords(call, account.id, Number(id));
  if (id) tellNextReviewer(call, Number(id), { adviser: teacher });
  const news = year.is_current
    ? { title: `You are the adviser of ${section_name}`, body: 'See who is in your class.' }
    : { title: `You will be the adviser of ${section_name}`, body: `The class begins in ${year.label}.` };
  // A class that is entered together with its adviser has no id yet, and no learners.
  const present = id
    ? `/students?section_id=${id}`
    : `/sections?${new URLSearchParams({ search: String(section_name) })}`;
  notify(call, { user: account.id }, { ...news, path: year.is_current ? present : '/sections' });
}

/** For a teacher whose account is opened only now: the office may have named the adviser of this year or the next before. */
export function tellOfAdvisoryClasses(call: Call, teacher: number): void {
  const sections = call.db.all<{ id: number; section_name: string; school_year_id: number }>(
    'SELECT id, section_name, school_year_id FROM sections WHERE adviser_id = ? AND is_active = 1',
    [teacher],
  );
  for (const { school_year_id, ...section } of sections) {
    tellAdviser({ ...call, viewer: { ...call.viewer, school_year_id } }, teacher, section);
  }
}
