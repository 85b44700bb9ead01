import { manilaDate } from '../core/clock.ts';
import type { Database, SqlValue } from '../core/database.ts';
import { addDays, earliest } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import type { Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import { type Span, yearSpan } from '../scheduling/yearLimits.ts';
import { isInForceOn, isServing, isServingOn, leftOn } from './employment.ts';

/**
 * Who was adviser or school head on a day that a paper is about. Only former ones have dated rows; on days that none of these
 * covers, it was the present one.
 */

const endOfYear = '(SELECT y.end_date FROM school_years y WHERE y.id = s.school_year_id)';
/** In SQL: the last month goes on after the school year of the section `s`. */
const withinYear = (day: string) => `min(${day}, ${endOfYear})`;

/** A month, term or year may end in the holidays: who leaves with its last class day has signed for it. */
const beforeHolidays = (end: string) => `date(${withinYear(end)}, '-14 days')`;

/**
 * In SQL: the adviser of the section `s` who signs for the time up to that day; nobody, if they had left before it was over.
 * What is about a single day asks whether they were there then.
 */
export const adviserOn = (day: string, presentOn = beforeHolidays(day)) => `(SELECT t.id FROM teachers t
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

/** After a section was changed: without a day, the new adviser is it from today on; in a year that is over, in place of its last one. */
export function adviserChanged({ db, now }: Call, { adviser_id, adviser_since }: Row, section: Row): void {
  const former = section.adviser_id ?? null;
  const present = adviser_id === undefined ? former : adviser_id;
  if (present === former && !adviser_since) return;
  const today = manilaDate(now);
  const year = yearSpan(db, Number(section.school_year_id));
  const handover = today > year.end ? lastHandover(db, section.id ?? null, former, year) : today;
  const since = adviser_since ? String(adviser_since) : handover;
  if (since > today) throw invalid({ adviser_since: ['Choose today or an earlier day.'] });
  keepFormerAdviser(db, { section: Number(section.id), former, present, since }, year.start);
}

/** The offices whose holders sign for the school, as the designations call them. */
const offices = ['School Principal', 'Department Head'] as const;
type Office = (typeof offices)[number];

/** In SQL: the last day on which the teacher `t` could sign by the designation `d`. */
const lastDay = `min(COALESCE(d.effective_end, '9999'),
  iif(t.employment_status = 'active', '9999', date(t.employment_status_date, '-1 day')))`;

const designated = 'teacher_designations d JOIN teachers t ON t.id = d.teacher_id';
const isValidOn = (day: string) => `${isInForceOn(day)} AND ${isServingOn(day)}`;
/** In SQL: whether the designation `d` is the office itself, be it as officer in charge, and not another title with its words. */
const isTheOffice = (office: Office) =>
  `(d.name = '${office}' COLLATE NOCASE OR (d.is_in_charge AND d.name LIKE '%${office}%'))`;

/** Whether a designation is that of an officer in charge, who signs for the school even while the former head is on record. */
export const isInCharge = (name: string) =>
  /school principal/i.test(name) && /\boic\b|officer.+in.+charge/i.test(name) && !/assistant/i.test(name);

/**
 * In SQL: whether the teacher `t` holds the office by the designation `d` on a day. Another title with its words, such as that
 * of an assistant, counts while nobody in the school has the office itself.
 */
const holds = (office: Office, day: string) => `d.name LIKE '%${office}%' AND ${isValidOn(day)}
  AND (${isTheOffice(office)} OR t.school_id NOT IN (
    SELECT t.school_id FROM ${designated} WHERE ${isTheOffice(office)} AND ${isValidOn(day)}))`;

type Former = { id: number; until: string };

/** By this one tells whether a change of the teacher's designations changes who is school head, today or on a later day. */
export const headshipVersion = (db: Database, school: number, teacher: number): string =>
  JSON.stringify([
    presentHead(db, school),
    db.all(
      `SELECT d.effective_start, d.effective_end FROM ${designated} WHERE t.id = ? AND ${isTheOffice('School Principal')}`,
      [teacher],
    ),
  ]);

/** Who held the office on a day that is over, as far as its order or the date of leaving says. */
const datedHolder = (db: Database, school: number, office: Office, day: string) =>
  db.get<{ id: number; has_it: number }>(
    `SELECT t.id, ${isTheOffice(office)} AS has_it FROM ${designated}
     WHERE t.school_id = :school AND ${holds(office, ':day')} AND (d.effective_start IS NOT NULL OR ${lastDay} < '9999')
     ORDER BY d.effective_start DESC, ${lastDay}, d.is_in_charge, t.id LIMIT 1`,
    { school, day },
  );

/** Of several holders, one who was in office by that day comes first, and then the latest. */
const presentHolder = (db: Database, school: number, office: Office, day = '9999') =>
  db.get<Former>(
    `SELECT t.id, ${lastDay} AS until FROM ${designated}
     WHERE t.school_id = :school AND ${holds(office, '(SELECT today())')}
     ORDER BY COALESCE(d.effective_start, '') <= :day DESC, d.effective_start DESC, ${lastDay}, d.is_in_charge,
       t.id LIMIT 1`,
    { school, day },
  );

function holderOn(db: Database, school: number, office: Office, day: string): number | null {
  const today = db.get<{ today: string }>('SELECT today() AS today')?.today ?? day;
  if (day >= today) return presentHolder(db, school, office)?.id ?? null;
  const dated = datedHolder(db, school, office, day);
  // A former head whose first day is known signed nothing before it.
  const former = db.get<{ id: number }>(
    `SELECT teacher_id AS id FROM former_heads f WHERE school_id = :school AND office = :office AND until >= :day
       AND NOT EXISTS (SELECT 1 FROM teacher_designations d WHERE d.teacher_id = f.teacher_id
         AND d.name LIKE '%${office}%' AND d.effective_start > :day AND d.effective_start <= f.until)
     ORDER BY until LIMIT 1`,
    { school, office, day },
  );
  // The day of a designation says more than the day on which a change was entered; but not that of an assistant, while
  // someone else was head.
  const known = dated?.has_it ? dated : (former ?? dated);
  return (known ?? presentHolder(db, school, office, day))?.id ?? null;
}

/** The teacher who signs for the school on that day. */
export const headOn = (db: Database, school: number, day: string) =>
  holderOn(db, school, 'School Principal', day);
export const presentHead = (db: Database, school: number) =>
  presentHolder(db, school, 'School Principal')?.id ?? null;
export const departmentHeadOn = (db: Database, school: number, day: string) =>
  holderOn(db, school, 'Department Head', day);

/** The holder whose time in the office ran out last. */
const latestHolder = (db: Database, school: number, office: Office) =>
  db.get<Former>(
    `SELECT t.id, ${lastDay} AS until FROM ${designated}
     WHERE t.school_id = ? AND d.name LIKE '%${office}%' AND ${lastDay} < (SELECT today()) ORDER BY until DESC LIMIT 1`,
    [school],
  );

const headsNow = `FROM ${designated} WHERE ${isTheOffice('School Principal')} AND ${isValidOn('(SELECT today())')}`;

/** The teacher's designation as school head, if it is in force. */
const headship = (db: Database, teacher: number) =>
  db.get<{ place: number; since: string | null; is_in_charge: number }>(
    `SELECT d.place, d.effective_start AS since, d.is_in_charge ${headsNow} AND t.id = ? ORDER BY d.is_in_charge`,
    [teacher],
  );

const asHead = (db: Database, school: number, teacher: number) => ({
  signs: presentHead(db, school) === teacher,
  headship: headship(db, teacher),
  firstStart: db.get<{ day: string | null }>(
    'SELECT effective_start AS day FROM teacher_designations WHERE teacher_id = ? ORDER BY place',
    [teacher],
  )?.day,
});

/** A new school head without a first day takes over today, unless the last day of the present one is known. */
function takeOver(db: Database, teacher: number, former: ReturnType<typeof asHead>, today: string): void {
  const present = headship(db, teacher);
  if (!present) return;
  const isNew = !former.signs && present.is_in_charge !== former.headship?.is_in_charge;
  // The form shows the day of the first designation: left alone, it says nothing of a new one.
  const isDated = present.since && !(isNew && present.since === former.firstStart);
  if (isDated || !(isNew || former.signs)) return;
  db.run(
    `UPDATE teacher_designations SET effective_start = :since WHERE teacher_id = :teacher AND place = :place
       AND EXISTS (SELECT 1 ${headsNow} AND t.id <> :teacher AND ${lastDay} = '9999'
         AND t.school_id = (SELECT school_id FROM teachers WHERE id = :teacher))`,
    { since: isNew ? today : (former.headship?.since ?? null), teacher, place: present.place },
  );
}

/** Runs a change of a teacher's designations; a head whom it replaces has signed until yesterday, or their last day. */
export function keepFormerHeads(db: Database, teacher: number, change: () => void): void {
  const place = db.get<{ school: number; today: string }>(
    'SELECT school_id AS school, today() AS today FROM teachers WHERE id = ?',
    [teacher],
  );
  if (!place) {
    change();
    return;
  }
  const { school, today } = place;
  const before = offices.flatMap((office) => {
    const holder = presentHolder(db, school, office) ?? latestHolder(db, school, office);
    return holder ? [{ office, ...holder }] : [];
  });
  const former = asHead(db, school, teacher);
  change();
  takeOver(db, teacher, former, today);
  for (const { office, id, until } of before) {
    if (presentHolder(db, school, office)?.id === id) continue;
    const ended = db.get<{ day: string | null }>(
      `SELECT MAX(${lastDay}) AS day FROM ${designated} WHERE t.id = ? AND d.name LIKE '%${office}%'`,
      [id],
    );
    db.run('INSERT OR IGNORE INTO former_heads (school_id, office, until, teacher_id) VALUES (?, ?, ?, ?)', [
      school,
      office,
      earliest(ended?.day ?? until, addDays(today, -1)),
      id,
    ]);
  }
}
