import type { Database } from '../core/database.ts';
import { addDays, earliest } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import { always, type ClassPlan, differencesOf, type Exception, hourOn, stretchesOf } from './classPlan.ts';
import type { ClassRow } from './storedClass.ts';
import { changedFrom, hourOf, keepPlan, planByRows } from './storedPlan.ts';

type FormerRow = ClassRow & {
  /** Another class that goes on in this one. */
  follows: number | null;
  /** The first day on which it no longer met. */
  archived_on: string | null;
  updated_at: string | null;
};

/**
 * Until the release of December 2026, the program had a row for each change, which named the one before it. They become one
 * class with its plan, and each day stays as it was.
 */
export function plansOfFormerTables(db: Database): void {
  const rows = db.all<FormerRow>(
    "SELECT * FROM former.schedule_entries ORDER BY COALESCE(effective_start, ''), id",
  );
  const byId = new Map(rows.map((row) => [row.id, row]));
  const classes = groupedBy(rows, (row) => firstOf(row, byId));
  for (const [first, own] of classes) {
    const met = own.map((row) => ({ ...row, effective_end: lastDayOf(row) })).filter(hasDays);
    const isOneAtATime = met.every(
      (row, at) => at === 0 || (met[at - 1]?.effective_end ?? always) < (row.effective_start ?? ''),
    );
    for (const row of own) {
      db.run('UPDATE schedule_entries SET class_id = ?, effective_end = ? WHERE id = ?', [
        isOneAtATime ? first : row.id,
        lastDayOf(row),
        row.id,
      ]);
    }
    const plan = isOneAtATime && planWithExceptions(met, byId);
    if (plan) keepPlan(db, first, plan);
  }
  db.run(
    `UPDATE grade_items SET attendance_schedule_id = (SELECT MIN(o.id) FROM schedule_entries e JOIN schedule_entries o
         ON o.class_id = e.class_id AND o.subject_id = e.subject_id WHERE e.id = attendance_schedule_id)
     WHERE attendance_schedule_id IS NOT NULL`,
  );
}

/** The first row of the same weekly hour, in its section and term. */
function firstOf(row: FormerRow, byId: Map<number, FormerRow>): number {
  const before = row.follows === null ? undefined : byId.get(row.follows);
  const isOneClass = before && before.section_id === row.section_id && before.term === row.term;
  return isOneClass ? firstOf(before, byId) : row.id;
}

const lastDayOf = ({ archived_on, effective_end }: FormerRow): string | null =>
  archived_on ? earliest(addDays(archived_on, -1), effective_end ?? always) : effective_end;

const hasDays = ({ effective_start, effective_end }: ClassRow) =>
  (effective_start ?? '') <= (effective_end ?? always);

/** A row with a last day of its own, after which the class was to go on, stood for some days only. */
function planWithExceptions(rows: FormerRow[], byId: Map<number, FormerRow>): ClassPlan | undefined {
  const usual: FormerRow[] = [];
  const others: FormerRow[] = [];
  let lent: FormerRow[] = [];
  for (const [at, row] of rows.entries()) {
    const isException =
      byId.get(row.id)?.effective_end === row.effective_end && rows[at + 1]?.effective_start === nextDay(row);
    if (isException) {
      lent.push(row);
      continue;
    }
    const [before, first, last] = [usual.at(-1), lent[0], lent.at(-1)];
    const start = first ? first.effective_start : row.effective_start;
    // These days are those of the class as it is after them, unless that was planned later.
    const isLater =
      last && before && nextDay(before) === start && (row.updated_at ?? '') > (last.updated_at ?? '');
    if (isLater) before.effective_end = last.effective_end;
    usual.push({ ...row, effective_start: isLater ? row.effective_start : start });
    others.push(...lent);
    lent = [];
  }
  const { phases } = planByRows(usual);
  const exceptions = others.flatMap((row): Exception[] => {
    const [from, to] = [row.effective_start ?? '', row.effective_end];
    const hour = hourOn({ phases, exceptions: [] }, from);
    return hour && to ? [{ from, to, set: changedFrom(hour, row) }] : [];
  });
  const plan = { phases, exceptions };
  const stored = rows.map((row) => ({
    start: row.effective_start ?? '',
    end: row.effective_end,
    hour: hourOf(row),
  }));
  const isSame = differencesOf(stored, stretchesOf(plan, '', always)).length === 0;
  return isSame && exceptions.length > 0 ? plan : undefined;
}

const nextDay = ({ effective_end }: ClassRow) => effective_end && addDays(effective_end, 1);
