import { isInCharge } from '../../src/directory/designationPeriod.ts';
import type { Database } from '../core/database.ts';
import { isInForceOn, isServing, isServingOn } from './employment.ts';

/** The offices whose holders sign for the school, as the designations call them. */
const offices = ['School Principal', 'Department Head'] as const;
export type Seat = { school: number; office: (typeof offices)[number] };
/**
 * Who signs until a day, since the day after the one before. For days without a signer, the next one signs. What is written
 * down also has who signed on those evenings, and when a day was typed that says otherwise.
 */
type Signer = { until: string; id: number | null; evening_id?: number | null; typed_on?: string | null };
const endOfTime = '9999';

/** In SQL: the last day on which the teacher `t` served, and that on which they could sign by the designation `d`. */
const lastServed = `iif(t.employment_status = 'active', '${endOfTime}',
  COALESCE(date(t.employment_status_date, '-1 day'), '${endOfTime}'))`;
const lastDay = `min(COALESCE(d.effective_end, '${endOfTime}'), ${lastServed})`;

const designated = 'teacher_designations d JOIN teachers t ON t.id = d.teacher_id';
/** In SQL: whether the designation `d` is the office itself, be it as officer in charge, and not another title with its words. */
const isTheOffice = (office: string) =>
  `(d.name = '${office}' COLLATE NOCASE OR (d.is_in_charge AND d.name LIKE '%${office}%'))`;

/** Who has the office on a day by designation: of several, the latest. Other titles with its words, as of an assistant, come last. */
export const holderOn = (db: Database, { school, office }: Seat, day: string) =>
  db.get<{ id: number; has_it: number; is_dated: number }>(
    `SELECT t.id, ${isTheOffice(office)} AS has_it, d.effective_start IS NOT NULL OR ${lastDay} < '${endOfTime}' AS is_dated
     FROM ${designated}
     WHERE t.school_id = :school AND d.name LIKE '%${office}%' AND ${isInForceOn(':day')} AND ${isServingOn(':day')}
     ORDER BY has_it DESC, d.effective_start DESC, ${lastDay}, d.is_in_charge, t.id LIMIT 1`,
    { school, day },
  );

/** Whether it is the position of a school head, such as "Principal III". */
export const isPrincipal = (position: unknown) => /^principal/i.test(String(position));

/** While nobody is designated, the only one with a principal's position signs, or of several the one who has left since. */
function signerByRecords(db: Database, seat: Seat, day: string): number | null {
  const holder = holderOn(db, seat, day);
  if (holder?.has_it || seat.office !== 'School Principal') return holder?.id ?? null;
  const principal = db.get<{ id: number; is_known: number }>(
    `SELECT t.id, COUNT(*) OVER () = 1 OR ${lastServed} < '${endOfTime}' AS is_known FROM teachers t
     WHERE t.school_id = :school AND t.position LIKE 'Principal%' AND ${isServingOn(':day')}
     ORDER BY ${lastServed} LIMIT 1`,
    { school: seat.school, day },
  );
  return (principal?.is_known ? principal.id : holder?.id) ?? null;
}

const todayIn = (db: Database) => db.get<{ day: string }>('SELECT today() AS day')?.day ?? '';

/** The days until yesterday after which somebody else may sign, as the records say. */
const turns = (db: Database, { school, office }: Seat) =>
  db
    .all<{ day: string }>(
      `SELECT DISTINCT value AS day
       FROM teachers t LEFT JOIN teacher_designations d ON d.teacher_id = t.id AND d.name LIKE '%${office}%',
         json_each(json_array(date(d.effective_start, '-1 day'), d.effective_end, ${lastServed}, date(today(), '-1 day')))
       WHERE t.school_id = ? AND value < today() ORDER BY value`,
      [school],
    )
    .map(({ day }) => day);

/** What is written down stays, and all days since then follow from the records. Whoever had left by a day hasn't signed. */
const signers = (db: Database, seat: Seat) =>
  db.remembered(`signers ${JSON.stringify(seat)}`, (): Signer[] => {
    const written = db.all<Signer & { written_until: string }>(
      `SELECT t.id, min(f.until, ${lastServed}) AS until, f.until AS written_until, f.evening_id, f.typed_on
       FROM former_heads f JOIN teachers t ON t.id = f.teacher_id
       WHERE f.school_id = ? AND f.office = ? ORDER BY f.until`,
      [seat.school, seat.office],
    );
    const since = written.at(-1)?.written_until ?? '';
    const days = turns(db, seat).filter((day) => day > since);
    return [
      ...written,
      ...days.map((until) => ({ until, id: signerByRecords(db, seat, until) })),
      { until: endOfTime, id: signerByRecords(db, seat, todayIn(db)) },
    ];
  });

const signerOn = (db: Database, seat: Seat, day: string) =>
  signers(db, seat).find(({ id, until }) => id && until >= day)?.id ?? null;

/** The teacher who signs for the school on that day. */
export const headOn = (db: Database, school: number, day: string) =>
  signerOn(db, { school, office: 'School Principal' }, day);
export const presentHead = (db: Database, school: number) => headOn(db, school, endOfTime);
export const departmentHeadOn = (db: Database, school: number, day: string) =>
  signerOn(db, { school, office: 'Department Head' }, day);

function write(db: Database, { school, office }: Seat, signed: Signer[]): void {
  for (const { until, id, evening_id = id, typed_on = null } of signed) {
    const row = [school, office, until, id, evening_id, typed_on];
    if (id) db.run('INSERT INTO former_heads VALUES (?, ?, ?, ?, ?, ?)', row);
  }
}

const untilYesterday = (db: Database, seat: Seat) =>
  signers(db, seat).filter(({ until }) => until < endOfTime);

/** Comes before each change of designations, positions or employment: who has signed until yesterday stays. */
export function keepFormerHeads(db: Database, school: number | null): void {
  if (!school) return;
  for (const office of offices) {
    const seat = { school, office };
    const unwritten = untilYesterday(db, seat).filter(({ evening_id }) => evening_id === undefined);
    write(db, seat, unwritten);
  }
}

/** Writes down anew who has signed until yesterday. The correction gets a day, its signer so far, and whoever signed before. */
export function correctFormerHeads(
  db: Database,
  seat: Seat,
  correct: (day: string, signer: Signer | undefined, before: number | null) => number | null,
): void {
  const past = untilYesterday(db, seat);
  const days = [...new Set([...past.map(({ until }) => until), ...turns(db, seat)])].sort();
  const signed: Signer[] = [];
  for (const until of days) {
    const former = past.find((signer) => signer.id && signer.until >= until);
    const last = signed.at(-1);
    const id = correct(until, former, last?.id ?? null);
    if (!id) continue;
    const evening_id = former?.evening_id ?? id;
    const typedNow = id === evening_id ? null : todayIn(db);
    const typed_on = id === former?.id ? former.typed_on : typedNow;
    if (last?.id === id && last.evening_id === evening_id && last.typed_on === typed_on) signed.pop();
    signed.push({ until, id, evening_id, typed_on });
  }
  db.run('DELETE FROM former_heads WHERE school_id = ? AND office = ?', [seat.school, seat.office]);
  write(db, seat, signed);
}

type Term = { name: string; start: string; until: string };
const termsOf = (db: Database, teacher: number) =>
  db.all<Term>(
    `SELECT lower(name) AS name, COALESCE(effective_start, '') AS start, COALESCE(effective_end, '${endOfTime}') AS until
     FROM teacher_designations WHERE teacher_id = ?`,
    [teacher],
  );

/** By this one tells whether a change of the teacher's designations changes who is school head, today or on a later day. */
export const headshipVersion = (db: Database, school: number, teacher: number): string =>
  JSON.stringify([
    presentHead(db, school),
    termsOf(db, teacher).filter(({ name }) => name === 'school principal' || isInCharge(name)),
  ]);

const never = { start: endOfTime, until: endOfTime };
const covers = ({ start, until }: Omit<Term, 'name'>, day: string) => start <= day && day <= until;

/** Runs a change of a teacher's designations. Only a day that was typed changes who has signed until yesterday. */
export function changeDesignations(db: Database, teacher: number, change: () => void): void {
  const { school = 0 } =
    db.get<{ school: number }>('SELECT school_id AS school FROM teachers WHERE id = ?', [teacher]) ?? {};
  keepFormerHeads(db, school);
  const former = termsOf(db, teacher);
  change();
  const terms = termsOf(db, teacher).map(({ name, start, until }) => {
    const was = former.find((term) => term.name === name) ?? never;
    // The form shows the day of the first designation: left alone, it says nothing of a new one.
    const isTyped = start !== '' && !former.some((term) => term.start === start);
    if (!isTyped && start !== was.start) takeOver(db, school, teacher, name);
    const typed = { start: isTyped ? start : was.start, until: until < endOfTime ? until : was.until };
    return { name, was, typed };
  });
  const today = todayIn(db);
  for (const office of offices) {
    const seat = { school, office };
    const isOfOffice = ({ name }: { name: string }) => name.includes(office.toLowerCase());
    const changed = terms.filter(isOfOffice);
    const isTakenOff = changed.length === 0 && former.some(isOfOffice);
    if (changed.length === 0 && !isTakenOff) continue;
    correctFormerHeads(db, seat, (day, signer, before) => {
      const present = signerByRecords(db, seat, day);
      const isNew = changed.some(({ was, typed }) => covers(typed, day) && !covers(was, day));
      if (isNew && present === teacher) return teacher;
      if (signer?.id !== teacher || present === teacher) return signer?.id ?? null;
      // Who begins after the former end, or on a day to come, has signed in the former time all the same.
      const moved = changed.find(
        ({ was, typed }) => covers(was, day) && !covers(typed, day) && typed.start <= was.until,
      );
      // On these evenings somebody else signed, and the day that said otherwise was a slip.
      const isSlip = moved || (isTakenOff && signer.typed_on === today);
      if (signer.typed_on && isSlip) return signer.evening_id ?? null;
      if (!moved || moved.typed.start >= today) return teacher;
      return present ?? (before === teacher ? null : before);
    });
  }
}

/** A new school head without a first day takes over today, unless the last day of the present one is known. */
function takeOver(db: Database, school: number, teacher: number, name: string): void {
  const isHead = `${isTheOffice('School Principal')} AND ${isInForceOn('today()')}`;
  db.run(
    `UPDATE teacher_designations AS d SET effective_start = today()
     WHERE teacher_id = :teacher AND lower(name) = :name AND ${isHead} AND EXISTS (SELECT 1 FROM ${designated}
       WHERE t.school_id = :school AND t.id <> :teacher AND ${isHead} AND ${isServing} AND ${lastDay} = '${endOfTime}')`,
    { school, teacher, name },
  );
}
