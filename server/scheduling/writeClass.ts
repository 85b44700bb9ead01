import { lessonFrom } from '../../src/scheduling/scheduleOverlaps.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays, latest } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { isServingOn } from '../directory/employment.ts';
import { idList } from '../directory/reach.ts';
import {
  always,
  type ClassPlan,
  type Hour,
  hourOn,
  isSameHour,
  type Stretch,
  stretchesOf,
} from './classPlan.ts';
import { type Obstacle, obstaclesOf, refusalOf } from './obstacles.ts';
import type { ClassRow, StoredClass } from './storedClass.ts';
import { hourOf, keepPlan } from './storedPlan.ts';

/** The days to come as they were planned, and as they are to be. */
export type Written = { before: Stretch[]; after: Stretch[] };

export function compare(
  call: Call,
  stored: StoredClass,
  plan: ClassPlan,
): Written & { obstacles: Obstacle[] } {
  const { open, term } = stored;
  if (open === always) {
    throw invalid({
      semester: [
        `Term ${term.term} is over. Its classes stay as they were. If their teacher has left without releasing the grades, add a class for a colleague, who can then do it.`,
      ],
    });
  }
  const before = stored.rows.length > 0 ? stretchesOf(stored.plan, open, term.end_date) : [];
  const after = afterFormerClass(call, stored, stretchesOf(plan, open, term.end_date));
  return { before, after, obstacles: obstaclesOf(call, stored, before, after) };
}

/** Writes what follows from the plan, unless it would get in the way of another class. */
export function writeClass(
  call: Call,
  stored: StoredClass,
  plan: ClassPlan,
  { mayOverlap = false } = {},
): Written {
  const { before, after, obstacles } = compare(call, stored, plan);
  if (obstacles.length > 0 && !mayOverlap) throw refusalOf(call, obstacles);
  const [first] = stored.rows;
  writeRows(call, stored, withReturn(call, after, plan, stored.term.end_date), addedOn(call, stored, plan));
  if (first) keepPlan(call.db, first.class_id, plan);
  return { before, after };
}

/**
 * After the term, a class is its teacher's again, who has yet to release the grades: a substitute had it until the last day.
 * Whoever replaces a teacher who has left the school keeps it.
 */
function withReturn({ db }: Call, stretches: Stretch[], plan: ClassPlan, lastDay: string): Stretch[] {
  const last = stretches.at(-1);
  const usual = hourOn({ ...plan, exceptions: [] }, lastDay);
  if (!last || last.end || !usual || isSameHour(last.hour, usual)) return stretches;
  const hasLeft = `SELECT 1 FROM teachers t WHERE t.id = :teacher AND NOT ${isServingOn(':lastDay')}`;
  if (db.get(hasLeft, { teacher: usual.teacher_id, lastDay })) return stretches;
  const next = { start: addDays(lastDay, 1), end: null, hour: usual };
  return [...stretches.slice(0, -1), { ...last, end: lastDay }, next];
}

/** At an hour at which the section had another class before, one that is entered now begins when that one ended. */
function afterFormerClass({ db, now }: Call, stored: StoredClass, stretches: Stretch[]): Stretch[] {
  const [first, ...later] = stretches;
  const today = manilaDate(now);
  if (!first || stored.open || first.start >= today) return stretches;
  // One that was taken out of the program without having met was entered by mistake.
  const former = db.get<{ ended: string | null }>(
    `SELECT date(MAX(e.effective_end), '+1 day') AS ended FROM schedule_entries e
     WHERE e.section_id = :section AND e.term = :term AND e.day = :day AND e.time_start < :end AND e.time_end > :start
       AND e.is_async = 0 AND e.id NOT IN (SELECT value FROM json_each(:own)) AND e.effective_end <= :today
       AND COALESCE(e.effective_start <= e.effective_end, 1)
       AND (COALESCE(e.added_on <= e.effective_end, 1) OR EXISTS (SELECT 1 FROM attendance_marks m WHERE m.schedule_id = e.id))`,
    {
      section: stored.section_id,
      term: stored.term.term,
      day: first.hour.day,
      start: first.hour.time_start,
      end: first.hour.time_end,
      own: idList(stored.rows.map(({ id }) => id)),
      today,
    },
  );
  const start = latest(first.start, former?.ended ?? '');
  return start <= (first.end ?? always) ? [{ ...first, start }, ...later] : later;
}

/**
 * From when on attendance asks for the class, unless that stays as it was: from the first day that was asked for, else from
 * today. The days that are over were complete without it, and so were those that were marked as a whole.
 */
function addedOn({ db, now }: Call, stored: StoredClass, plan: ClassPlan): string | undefined {
  const [first] = stored.rows;
  const [phase] = plan.phases;
  const from = phase?.from ?? '';
  if (first && (stored.open || from === stored.plan.phases[0]?.from)) return undefined;
  const today = manilaDate(now);
  if (!from) return today;
  if (first && from >= (first.added_on ?? '')) return undefined;
  const lesson = lessonFrom({ day: phase?.set.day ?? '' }, from);
  const whole = db.get<{ ended: string | null }>(
    `SELECT min(date(MAX(date), '+1 day'), :today) AS ended FROM attendance_marks
     WHERE schedule_id = 0 AND section_id = :section AND status IS NOT NULL
       AND date >= :lesson AND strftime('%w', date) = strftime('%w', :lesson)`,
    { section: stored.section_id, lesson, today },
  );
  return latest(from, whole?.ended ?? '');
}

/**
 * The row of each stretch: the one that begins with it, else one that has moved. What was taken out stands for no other
 * days, as somebody may still have it on the page.
 */
function rowsOf(stretches: Stretch[], rows: ClassRow[], { open, takenOut }: StoredClass) {
  const firstDay = ({ effective_start }: ClassRow) => latest(effective_start ?? '', open);
  const isOf = (hour: Hour) => (row: ClassRow) => isSameHour(hourOf(row), hour);
  const own = stretches.map(({ start, hour }) =>
    rows.filter((row) => firstDay(row) === start).find(isOf(hour)),
  );
  const moved = rows.filter((row) => !own.includes(row) && !hasBegun(row, open) && row.id !== takenOut);
  return stretches.map(({ hour }, at) => {
    const next = own[at] ? -1 : moved.findIndex(isOf(hour));
    return next < 0 ? own[at] : moved.splice(next, 1)[0];
  });
}

const hasBegun = ({ effective_start }: ClassRow, open: string) => (effective_start ?? '') < open;

/** Each stretch keeps the row that it had. Those that are over, or were called off, remain for what hangs on them. */
function writeRows({ db, now }: Call, stored: StoredClass, stretches: Stretch[], added_on?: string): void {
  const { section_id, term, rows, open, former } = stored;
  const [stampedAt, today] = [now.toISOString(), manilaDate(now)];
  const left = rows.filter(({ effective_end }) => (effective_end ?? always) >= open);
  const known = rowsOf(stretches, left, stored);
  for (const [at, { start, end, hour }] of stretches.entries()) {
    const own = known[at];
    const days = {
      start: own && hasBegun(own, open) ? own.effective_start : start || null,
      end,
      added_on: added_on ?? (own ?? rows[0])?.added_on ?? null,
      stampedAt,
    };
    if (own) {
      db.run(
        `UPDATE schedule_entries SET effective_start = :start, effective_end = :end, staffing_marked = 0,
           added_on = :added_on, updated_at = :stampedAt
         WHERE id = :id`,
        { ...days, id: own.id },
      );
      continue;
    }
    const [first = former] = rows;
    const { id } = db.run(
      `INSERT INTO schedule_entries (class_id, section_id, term, subject_id, teacher_id, day, time_start, time_end, room,
         effective_start, effective_end, added_on, updated_at)
       VALUES (:class_id, :section_id, :term, :subject_id, :teacher_id, :day, :time_start, :time_end, :room, :start, :end,
         :added_on, :stampedAt)`,
      { ...hour, ...days, class_id: rows[0]?.class_id ?? null, section_id, term: term.term },
    );
    if (first) keepDetails(db, id, first.id);
  }
  for (const row of left.filter((one) => !known.includes(one))) {
    const days = hasBegun(row, open)
      ? { start: row.effective_start, end: addDays(open, -1) }
      : { start: latest(row.effective_start ?? '', today), end: addDays(today, -1) };
    db.run(
      'UPDATE schedule_entries SET effective_start = :start, effective_end = :end, updated_at = :stampedAt WHERE id = :id',
      { ...days, stampedAt, id: row.id },
    );
  }
}

/** What no form shows belongs to the class and stays as it was. */
function keepDetails(db: Database, id: number, former: number): void {
  db.run(
    `UPDATE schedule_entries SET (is_async, weekly_hours, async_availability) =
       (SELECT is_async, weekly_hours, async_availability FROM schedule_entries WHERE id = :former)
     WHERE id = :id`,
    { id, former },
  );
}
