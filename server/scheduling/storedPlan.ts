/*
 * Turns the stored plan of a class into phases, which hold from a day on, and exceptions, which
 * hold between two days, and writes it back. A class without a stored plan gets one worked out
 * from its schedule rows, by comparing each with the one before. Those rows must therefore come in
 * the order of their first days.
 */
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import type { ClassPlan, Hour } from './classPlan.ts';
import type { ClassRow } from './storedClass.ts';

/**
 * A `last_day` makes it an exception, null a phase. `changes` is the JSON of the fields of the
 * hour that differ.
 */
type PlanRow = { first_day: string; last_day: string | null; changes: string; is_out: number };

export function planOf(db: Database, classId: number, rows: ClassRow[]): ClassPlan {
  const stored = db.all<PlanRow>(
    'SELECT first_day, last_day, changes, is_out FROM class_plans WHERE class_id = ? ORDER BY id',
    [classId],
  );
  // A single stored row is enough for the schedule rows to be ignored.
  if (stored.length === 0) return planByRows(rows);
  const plan: ClassPlan = { phases: [], exceptions: [] };
  for (const { first_day: from, last_day: to, changes, is_out } of stored) {
    const set = JSON.parse(changes) as Partial<Hour>;
    if (to) plan.exceptions.push({ from, to, set });
    else plan.phases.push({ from, set, ...(is_out && { isOut: true }) });
  }
  return plan;
}

/** What the rows themselves say: each begins a phase, and after a gap the class meets again. */
export function planByRows(
  rows: Pick<ClassRow, keyof Hour | 'effective_start' | 'effective_end'>[],
): ClassPlan {
  // If a row ends on 2026-10-11 and the next, with the same hour, starts on 2026-10-19, the class
  // is out from 2026-10-12 and a phase with an empty `set` brings it back on the 19th. Had the
  // next started on the 12th, it would add no phase.
  const phases = rows.flatMap((row, at) => {
    const before = rows[at - 1];
    const from = row.effective_start ?? '';
    const phase = { from, set: before ? changedFrom(before, row) : hourOf(row) };
    // A row without an end has no next day, and so never takes the class out.
    const next = row.effective_end && addDays(row.effective_end, 1);
    const isLast = next && rows[at + 1]?.effective_start !== next;
    const goesOn = before?.effective_end && addDays(before.effective_end, 1) === from;
    const isNew = !goesOn || Object.keys(phase.set).length > 0;
    return [...(isNew ? [phase] : []), ...(isLast ? [{ from: next, set: {}, isOut: true }] : [])];
  });
  return { phases, exceptions: [] };
}

/** What is another than before, the hour as a whole. */
export function changedFrom(before: Hour, after: Hour): Partial<Hour> {
  const { subject_id, teacher_id, day, time_start, time_end, room } = after;
  const isMoved = day !== before.day || time_start !== before.time_start || time_end !== before.time_end;
  return {
    ...(subject_id !== before.subject_id && { subject_id }),
    ...(teacher_id !== before.teacher_id && { teacher_id }),
    ...(isMoved && { day, time_start, time_end }),
    ...(room !== before.room && { room }),
  };
}

export const hourOf = ({ subject_id, teacher_id, day, time_start, time_end, room }: Hour): Hour => ({
  subject_id,
  teacher_id,
  day,
  time_start,
  time_end,
  room,
});

export function keepPlan(db: Database, classId: number, { phases, exceptions }: ClassPlan): void {
  // The whole plan is replaced. If it is empty no row is left, and `planOf` goes by the schedule
  // rows again.
  db.run('DELETE FROM class_plans WHERE class_id = ?', [classId]);
  for (const one of [...phases, ...exceptions]) {
    const [last_day, is_out] = 'to' in one ? [one.to, false] : [null, one.isOut ?? false];
    db.run(
      'INSERT INTO class_plans (class_id, first_day, last_day, changes, is_out) VALUES (?, ?, ?, ?, ?)',
      [classId, one.from, last_day, JSON.stringify(one.set), is_out],
    );
  }
}
