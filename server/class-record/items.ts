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
  rubric_enabled: boolean;
  rubric_criteria: RubricCriterion[];
  allow_individual_grading: boolean;
};

type ItemRow = Omit<GradeItem, 'assignment_groups' | 'rubric_criteria'> & {
  assignment_groups: string;
  rubric_criteria: string;
};

/** The load's assessments in all terms: its own and those that it shares with other subsections. */
export function itemsOf(db: Database, { id, classes }: Pick<OpenLoad, 'id' | 'classes'>): GradeItem[] {
  return db
    .all<ItemRow>(
      `SELECT * FROM grade_items
       WHERE load_id = :id
         OR (item_scope = 'shared' AND load_id IN (SELECT value FROM json_each(:shared)))
       ORDER BY id`,
      { id, shared: idList(classes.map(({ load_id }) => load_id)) },
    )
    .map((row) => {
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

export type ItemColumns = Record<Exclude<keyof GradeItem, 'id' | 'rubric_enabled'>, SqlValue>;

export function insertItem(db: Database, item: ItemColumns, recordedAt: string): number {
  const row = { ...item, recorded_at: recordedAt };
  const names = Object.keys(row);
  return db.run(
    `INSERT INTO grade_items (${names.join(', ')}) VALUES (${names.map((name) => `:${name}`).join(', ')})`,
    row,
  ).id;
}
