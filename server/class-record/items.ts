/*
 * Reads assessments from the database into the form that the class record shows, and writes them
 * back as plain columns. One assessment can have a row in several records, all with the same
 * number; `insertItem` keeps that number the same across them. Groups and rubric criteria are JSON
 * text in the table and are parsed on reading. `presentNumbers` translates the numbers of copies
 * that have since been united.
 */
import type { AssignmentGroup, RubricCriterion } from '../../src/class-record/types.ts';
import type { Database, SqlValue } from '../core/database.ts';
import { idList } from '../directory/reach.ts';
import type { Assessment } from './grades.ts';
import type { OpenLoad } from './reach.ts';

/** An assessment as the class record shows it. */
export type GradeItem = Assessment & {
  load_id: number;
  period: number;
  source_type: 'manual' | 'attendance';
  item_scope: 'shared' | 'subsection';
  title: string;
  description: string | null;
  date_given: string | null;
  time_given: string | null;
  attendance_end_date: string | null;
  attendance_range_type: 'monthly' | 'term' | null;
  attendance_schedule_id: number | null;
  attendance_counted_to: string | null;
  attendance_days: string | null;
  assignment_mode: 'individual' | 'pair' | 'group';
  group_size_limit: number | null;
  assignment_groups: AssignmentGroup[];
  /**
   * Not a column: it is derived on reading from whether there are criteria, and so left out of
   * `ItemColumns`.
   */
  rubric_enabled: boolean;
  rubric_criteria: RubricCriterion[];
  allow_individual_grading: boolean;
};

type ItemRow = Omit<GradeItem, 'assignment_groups' | 'rubric_criteria'> & {
  assignment_groups: string;
  rubric_criteria: string;
};

/** The record's assessments in all terms. */
export function itemsOf(db: Database, { id }: Pick<OpenLoad, 'id'>): GradeItem[] {
  // Sorting by number gives a stable order, the earliest assessment first as long as numbers rise.
  return db.all<ItemRow>('SELECT * FROM grade_items WHERE load_id = ? ORDER BY id', [id]).map((row) => {
    const rubric_criteria = JSON.parse(row.rubric_criteria) as RubricCriterion[];
    return {
      ...row,
      assignment_groups: JSON.parse(row.assignment_groups) as AssignmentGroup[],
      rubric_enabled: rubric_criteria.length > 0,
      rubric_criteria,
      allow_individual_grading: Boolean(row.allow_individual_grading),
    };
  });
}

/** The function that answers the present number of an assessment: a device may know it by that of a former copy. */
export function presentNumbers(db: Database, ids: number[]): (id: number) => number {
  // Only united numbers come back from the query; any other number is answered unchanged, even one
  // that doesn't exist.
  const united = db.all<{ id: number; present: number }>(
    `SELECT id, united_with AS present FROM assessment_numbers
     WHERE united_with IS NOT NULL AND id IN (SELECT value FROM json_each(?))`,
    [idList(ids)],
  );
  const present = new Map(united.map((one) => [one.id, one.present]));
  return (id) => present.get(id) ?? id;
}

export type ItemColumns = Record<Exclude<keyof GradeItem, 'id' | 'rubric_enabled'>, SqlValue>;

/** Adds an assessment, or a `known` one, to the records that share it. Answers its number. */
export function insertItem(
  db: Database,
  places: readonly ItemColumns[],
  recordedAt: string,
  known: number | null = null,
): number {
  // Stays null until the first row is in, unless the caller already knows the number.
  let id = known;
  for (const item of places) {
    // `id` comes after the item's own columns, so that every row after the first repeats the first
    // one's number.
    const row: Record<string, SqlValue> = { ...item, id, recorded_at: recordedAt };
    // Keys become column names in the statement and values are bound by name, so each key must be
    // a column of `grade_items`.
    const names = Object.keys(row);
    const added = db.run(
      `INSERT INTO grade_items (${names.join(', ')}) VALUES (${names.map((name) => `:${name}`).join(', ')})`,
      row,
    );
    // The insert answers a rowid, which isn't the assessment's number, so that is looked up once,
    // after the first row.
    id ??= db.get<{ id: number }>('SELECT id FROM grade_items WHERE rowid = ?', [added.id])?.id ?? null;
  }
  return Number(id);
}
