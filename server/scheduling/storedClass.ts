import { lessonFrom } from '../../src/scheduling/scheduleOverlaps.ts';
import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays, earliest, latest, weekday } from '../core/dates.ts';
import { notFound } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { type Term, termsOf } from '../directory/schoolYear.ts';
import { always, type Card, type ClassPlan, exceptionOn, type Hour } from './classPlan.ts';
import { weekdayNames } from './schoolDays.ts';
import { isStanding } from './standing.ts';
import { planOf } from './storedPlan.ts';

/** A stretch of days of a class. */
export type ClassRow = Hour & {
  id: number;
  class_id: number;
  section_id: number;
  term: number;
  effective_start: string | null;
  effective_end: string | null;
  added_on: string | null;
};

/** One weekly hour of a section in a term. */
export type StoredClass = {
  section_id: number;
  term: Term;
  /** None yet of a new class. */
  rows: ClassRow[];
  plan: ClassPlan;
  /** The first day that may still become another one; none while the class has not begun. */
  open: string;
  /** The class that a new one takes the place of in another section or term. */
  former?: ClassRow;
  /** The row of a card that is taken out. */
  takenOut?: number;
};

const columns = `e.id, e.class_id, e.section_id, e.term, e.subject_id, e.teacher_id, e.day, e.time_start, e.time_end, e.room,
  e.effective_start, e.effective_end, e.added_on`;

/** A class of the program that somebody has on the page. */
export function requireSchedule({ db, viewer }: Call, id: number): ClassRow {
  const row = db.get<ClassRow>(
    `SELECT ${columns} FROM schedule_entries e JOIN sections s ON s.id = e.section_id
     WHERE e.id = ? AND ${isStanding} AND s.school_id = ?`,
    [id, viewer.school_id],
  );
  if (!row)
    throw notFound('This class has changed or ended meanwhile. Refresh the page and look at it again.');
  return row;
}

/**
 * The class of a page that is still open: with another room or hour it goes on under another id, with its teacher. What is
 * planned for some days only doesn't go on in what is planned for others.
 */
export function requireShown(call: Call, id: number): ClassRow {
  const standing = call.db.all<ClassRow & { goes_on: number }>(
    `SELECT ${columns}, e.effective_start = (
         SELECT max(COALESCE(effective_start, ''), date(effective_end, '+1 day')) FROM schedule_entries WHERE id = :id
       ) AS goes_on
     FROM schedule_entries e
     WHERE ${isStanding} AND (class_id, teacher_id) IS (SELECT class_id, teacher_id FROM schedule_entries WHERE id = :id)
     ORDER BY id <> :id, COALESCE(effective_start, '')`,
    { id },
  );
  const present = standing.find((row) => row.id === id || row.goes_on || isUsual(call, row));
  return requireSchedule(call, present?.id ?? id);
}

/** The class as the section has it, and not as it is for some days only. */
export function isUsual(call: Call, row: ClassRow): boolean {
  const stored = storedClassOf(call, row);
  return !exceptionOn(stored.plan, cardOf(call, row, stored).date);
}

export function termOfClass({ db, viewer }: Call, term: number): Term {
  const found = termsOf(db, viewer.school_year_id).find((one) => one.term === term);
  return found ?? { term, start_date: '', end_date: always };
}

export function storedClassOf(call: Call, { class_id, section_id, term: number }: ClassRow): StoredClass {
  const rows = call.db.all<ClassRow>(
    `SELECT ${columns} FROM schedule_entries e WHERE e.class_id = ?
       AND COALESCE(e.effective_start <= e.effective_end, 1) ORDER BY COALESCE(e.effective_start, ''), e.id`,
    [class_id],
  );
  const term = termOfClass(call, number);
  return { section_id, term, rows, plan: planOf(call.db, class_id, rows), open: openDay(call, rows, term) };
}

/** All that has been stored of the class to which an entry belongs. */
export const storedRowsOf = (db: Database, id: number): Record<string, unknown>[] =>
  db.all(
    'SELECT * FROM schedule_entries WHERE class_id = (SELECT class_id FROM schedule_entries WHERE id = ?) ORDER BY id',
    [id],
  );

/** Days that are over stay as they were, and so does today once the class has begun: its attendance may be on a device. */
function openDay(call: Call, rows: ClassRow[], term: Term): string {
  const today = manilaDate(call.now);
  const first = latest(rows[0]?.effective_start ?? '', term.start_date);
  const wasEntered = rows.every(({ added_on }) => added_on && added_on >= today) || term.end_date < today;
  if (wasEntered && !isMarked(call.db, rows)) return '';
  const open = rows.some((row) => hasBegun(call, row, today)) ? addDays(today, 1) : today;
  if (term.end_date < open) return always;
  return first < open ? open : '';
}

function isMarked(db: Database, rows: ClassRow[]): boolean {
  const ids = idList(rows.map(({ id }) => id));
  const marked = `SELECT 1 FROM attendance_marks WHERE schedule_id IN (SELECT value FROM json_each(:ids))
    UNION ALL SELECT 1 FROM attendance_requests WHERE schedule_id IN (SELECT value FROM json_each(:ids)) LIMIT 1`;
  return db.get(marked, { ids }) !== undefined;
}

function hasBegun({ db, now }: Call, row: ClassRow, today: string): boolean {
  const { effective_start: start, effective_end: end } = row;
  if ((start ?? '') > today || (end ?? always) < today) return false;
  if (isLateFor(now, row)) return true;
  const marked = 'SELECT 1 FROM attendance_marks WHERE schedule_id = ? AND date = ? LIMIT 1';
  return db.get(marked, [row.id, today]) !== undefined;
}

/** Whether an hour has begun today. */
export const isLateFor = (now: Date, { day, time_start }: Pick<Hour, 'day' | 'time_start'>): boolean =>
  day === weekdayNames[weekday(manilaDate(now)) - 1] && time_start <= manilaTime(now);

/** The next lesson of a row, if one is left. */
export function nextLesson(call: Call, row: ClassRow, term: Term): string | null {
  const today = manilaDate(call.now);
  const from = hasBegun(call, row, today) ? addDays(today, 1) : today;
  const first = latest(latest(row.effective_start ?? '', term.start_date), from);
  const lesson = lessonFrom(row, first);
  return lesson <= (row.effective_end ?? term.end_date) ? lesson : null;
}

/** The card that stands for a row. After its last lesson, a substitute still has one until the last day. */
export function cardOf(call: Call, row: ClassRow, { open, term }: Pick<StoredClass, 'open' | 'term'>): Card {
  const today = manilaDate(call.now);
  const first = latest(latest(row.effective_start ?? '', term.start_date), today);
  return {
    date: nextLesson(call, row, term) ?? earliest(first, row.effective_end ?? term.end_date),
    today,
    open,
  };
}
