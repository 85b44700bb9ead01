import { manilaDate } from '../core/clock.ts';
import type { Database, SqlValue } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import type { Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import { type Span, yearSpan } from '../scheduling/yearLimits.ts';
import { isServing, leftOn } from './employment.ts';

/** Who was adviser on a day that a paper is about. Only former ones have dated rows; on other days, it was the present one. */

const endOfYear = '(SELECT y.end_date FROM school_years y WHERE y.id = s.school_year_id)';
/** In SQL: the last month goes on after the school year of the section `s`. */
const withinYear = (day: string) => `min(${day}, ${endOfYear})`;

/** Who leaves with the last class day of a month or term has signed for it. December and the year end in the holidays. */
const lastClassDays = (end: string) => `date(${withinYear(end)},
  iif(${end} >= ${endOfYear} OR strftime('%m', ${end}) = '12', '-14 days', '-7 days'))`;

/**
 * In SQL: the adviser of the section `s` who signs for the time up to that day; nobody, if they had left before it was over.
 * What is about a single day asks whether they were there then.
 */
export const adviserOn = (day: string, presentOn = lastClassDays(day)) => `(SELECT t.id FROM teachers t
  WHERE t.id = COALESCE((SELECT f.teacher_id FROM former_advisers f
      WHERE f.section_id = s.id AND f.until >= ${withinYear(day)} ORDER BY f.until LIMIT 1), s.adviser_id)
    AND (${isServing} OR COALESCE(t.employment_status_date, (SELECT today())) >= ${presentOn}))`;

/** In SQL: the adviser of the section `s` for what is about its whole year. */
export const adviserOfYear = adviserOn(endOfYear);

type Change = { section: number; former: SqlValue; present: SqlValue; since: string };

/** Those of the sections whose adviser hasn't left by that day. */
export function advisedSections(db: Database, sections: number[], day: string): Set<number> {
  const advised = db.all<{ id: number }>(
    `SELECT s.id FROM sections s JOIN teachers t ON t.id = s.adviser_id
     WHERE s.id IN (SELECT value FROM json_each(:sections)) AND COALESCE(${leftOn} > :day, 1)`,
    { sections: JSON.stringify(sections), day, today: day },
  );
  return new Set(advised.map(({ id }) => id));
}

/** From that day on the present adviser signs, also for months that others were entered for. */
function keepFormerAdviser(
  db: Database,
  { section, former, present, since }: Change,
  yearStart: string,
): void {
  const eve = addDays(since, -1);
  const known = db.all<{ until: string; teacher_id: number }>(
    'SELECT until, teacher_id FROM former_advisers WHERE section_id = ? ORDER BY until',
    [section],
  );
  const overtaken = known.find(({ until }) => until > eve);
  // Of an adviser who stays, the first day alone is put right: whoever came before signs until then.
  const before = overtaken?.teacher_id ?? (former === present ? known.at(-1)?.teacher_id : former);
  db.run('DELETE FROM former_advisers WHERE section_id = ? AND until > ?', [section, eve]);
  if (!before || before === present || eve < yearStart) return;
  const row = [section, eve, before];
  db.run('INSERT OR IGNORE INTO former_advisers (section_id, until, teacher_id) VALUES (?, ?, ?)', row);
}

/** From when on the last adviser of the year signs: its first day, unless others did or the present one left since. */
const lastHandover = (db: Database, section: SqlValue, adviser: SqlValue, { start, end }: Span) =>
  db.get<{ day: string | null }>(
    `SELECT MAX(day) AS day FROM (
       SELECT date(until, '+1 day') AS day FROM former_advisers WHERE section_id = :section
       UNION SELECT employment_status_date FROM teachers WHERE id = :adviser AND employment_status <> 'active')
     WHERE day BETWEEN :start AND :end`,
    { section, adviser, start, end },
  )?.day ?? start;

/** Since when nobody has advised the section, or only who was chosen for that time: the last adviser left the school then. */
const vacantSince = (db: Database, section: SqlValue, adviser: SqlValue, { start, end }: Span) =>
  db.get<{ day: string | null }>(
    `SELECT MAX(t.employment_status_date) AS day FROM teachers t
     WHERE t.employment_status <> 'active' AND t.employment_status_date BETWEEN :start AND :end
       AND (t.id = :adviser OR EXISTS (SELECT 1 FROM former_advisers f WHERE f.section_id = :section
         AND f.teacher_id = t.id AND date(f.until, '+1 day') = t.employment_status_date))`,
    { section, adviser, start, end },
  )?.day;

/**
 * After a section was changed: without a day, the new adviser is it from today on; in a year that is over, in place of its
 * last one. But until the next year is open, whoever is chosen may be meant for that.
 */
export function adviserChanged({ db, now }: Call, { adviser_id, adviser_since }: Row, section: Row): void {
  const former = section.adviser_id ?? null;
  const present = adviser_id === undefined ? former : adviser_id;
  if (present === former && !adviser_since) return;
  const today = manilaDate(now);
  const year = yearSpan(db, Number(section.school_year_id));
  const isNewest = !db.get('SELECT 1 FROM school_years WHERE start_date > ?', [year.end]);
  const dayOfLast = isNewest ? vacantSince : lastHandover;
  const handover = (today > year.end && dayOfLast(db, section.id ?? null, former, year)) || today;
  const since = adviser_since ? String(adviser_since) : handover;
  if (since > today) throw invalid({ adviser_since: ['Choose today or an earlier day.'] });
  keepFormerAdviser(db, { section: Number(section.id), former, present, since }, year.start);
}
