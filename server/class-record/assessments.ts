import { groupsProblem } from '../../src/class-record/assignmentGroups.ts';
import { rubricTotal } from '../../src/class-record/rubrics.ts';
import type { RubricCriterion } from '../../src/class-record/types.ts';
import { upToDateBody } from '../core/changes.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound } from '../core/errors.ts';
import {
  date,
  flag,
  id,
  idsUpTo,
  listOf,
  number,
  oneOf,
  optional,
  readFields,
  text,
  wholeNumber,
} from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { meetingsOf } from '../scheduling/loads.ts';
import { meetingsHeld } from './attendanceScores.ts';
import { components, examParts, gradingPolicy } from './gradingPolicy.ts';
import { type GradeItem, type ItemColumns, insertItem, itemsOf } from './items.ts';
import { type OpenLoad, requireOwnLoad, requireTaking, requireUnfinalized } from './reach.ts';
import { scoreAnew } from './rubricScores.ts';

const term = wholeNumber(1, 3);

/** What stays as it was when the assessment was added. */
type Kind = Pick<GradeItem, 'load_id' | 'period' | 'component' | 'source_type' | 'item_scope'>;

export function addItem(call: Call) {
  const { period } = readFields(call.body, { period: term });
  return { id: createItem(call, requireOwnLoad(call, period)) };
}

/** Answers the id of the new assessment. */
export function createItem(call: Call, load: OpenLoad): number {
  const { source_type, item_scope, component } = readFields(call.body, {
    component: oneOf(...components),
    source_type: optional(oneOf('manual', 'attendance')),
    item_scope: optional(oneOf('shared', 'subsection')),
  });
  const kind: Kind = {
    load_id: load.id,
    period: load.period,
    component,
    source_type: source_type ?? 'manual',
    item_scope: item_scope ?? 'subsection',
  };
  requireTaking(load, call.recordedAt);
  requireUnfinalized(call.db, loadsShowing(kind, load), load.period);
  const item = itemFields(call, load, kind);
  call.event.details = `${load.subject_name}, ${load.section_name}: ${item.title}`;
  return insertItem(call.db, item, call.recordedAt);
}

export function changeItem(call: Call) {
  const { db, body, formerValues } = call;
  const { load, item, recorded_at } = requireItem(call);
  if (item.source_type === 'attendance') requireCounting(db, item, load);
  const isLate = call.recordedAt < recorded_at;
  // Earlier clients don't say what their form showed: they would write all of it.
  if (isLate && formerValues.size === 0) return null;
  const recordedAt = isLate ? recorded_at : call.recordedAt;
  const isCounted = item.source_type === 'attendance';
  const { highest_possible_score } = isCounted ? body : item;
  const upToDate = upToDateBody(call, { ...item, highest_possible_score });
  const fields = itemFields({ ...call, body: upToDate, recordedAt }, load, item);
  const names = Object.keys(fields);
  db.run(
    `UPDATE grade_items SET ${names.map((name) => `${name} = :${name}`).join(', ')}, recorded_at = :recorded_at
     WHERE id = :id`,
    { ...fields, id: item.id, recorded_at: recordedAt },
  );
  if (isCounted) return null;
  const criteria: RubricCriterion[] = JSON.parse(String(fields.rubric_criteria));
  if (criteria.length > 0) {
    const within = `${load.subject_name}, ${load.section_name}, Term ${item.period}`;
    scoreAnew(call, item.id, { title: item.title, within, criteria });
  }
  const best = db.get<{ score: number; section_name: string | null }>(
    `SELECT g.score, s.section_name FROM grade_scores g
     LEFT JOIN class_places p ON p.learner_id = g.learner_id AND p.school_year_id = ?
     LEFT JOIN sections s ON s.id = p.section_id
     WHERE g.item_id = ? AND g.score IS NOT NULL ORDER BY g.score DESC LIMIT 1`,
    [call.viewer.school_year_id, item.id],
  );
  if (best && best.score > Number(fields.highest_possible_score)) {
    // Of a shared item, the score may stand in a class record that isn't open.
    const learner = best.section_name ? `A learner of ${best.section_name}` : 'A learner';
    throw invalid({ highest_possible_score: [`${learner} already has a score of ${best.score}.`] });
  }
  return null;
}

/** The scores go with it. */
export function deleteItem(call: Call) {
  const { load, item } = requireItem(call);
  call.db.run('DELETE FROM grade_items WHERE id = ?', [item.id]);
  call.event.details = `${load.subject_name}, ${load.section_name}: ${item.title}`;
  return null;
}

/** The assessment that the path names, in a term that may still change. */
function requireItem(call: Call) {
  const itemId = pathId(call, 'item');
  const stored = call.db.get<{ period: number; recorded_at: string }>(
    'SELECT period, recorded_at FROM grade_items WHERE id = ?',
    [itemId],
  );
  const load = stored && requireOwnLoad(call, stored.period);
  const item = load && itemsOf(call.db, load).find((entry) => entry.id === itemId);
  if (!item) throw notFound('This assessment was not found.');
  requireTaking(load, call.recordedAt);
  requireUnfinalized(call.db, loadsShowing(item, load), item.period);
  return { load, item, recorded_at: stored.recorded_at };
}

/** In another subsection that it is shared with, only a period could be chosen that takes the scores from its own class. */
function requireCounting(db: Database, { attendance_schedule_id, title }: GradeItem, load: OpenLoad): void {
  // Formerly that happened: the class whose meetings it counts need not be the one that it was added in.
  const counted = db.get<{ section_id: number }>('SELECT section_id FROM schedule_entries WHERE id = ?', [
    attendance_schedule_id,
  ]);
  const other = load.classes.find(({ section_id }) => section_id === counted?.section_id);
  if (!other || other.section_id === load.section_id) return;
  const place = other.section_name;
  throw invalid({
    attendance_schedule_id: [`“${title}” counts the attendance of ${place}. Change it in that class record.`],
  });
}

function loadsShowing({ item_scope, load_id }: Kind, load: OpenLoad): number[] {
  return item_scope === 'shared' ? load.classes.map((shown) => shown.load_id) : [load_id];
}

const rubric = listOf({
  id: text(100),
  criterion: text(500),
  points: number(0.01, 10_000),
  description: optional(text(2_000)),
});
/** Pairs of four subsections; whoever opens the class record reads them all. */
const groups = listOf({ name: optional(text(100)), student_ids: idsUpTo(300) }, 150);

function itemFields(call: Call, load: OpenLoad, kind: Kind): ItemColumns {
  const { load_id, period, component, source_type, item_scope } = kind;
  const { assignment_mode, assignment_groups, rubric_criteria, ...fields } = readFields(call.body, {
    title: text(),
    description: optional(text(5_000)),
    assignment_mode: optional(oneOf('individual', 'pair', 'group')),
    group_size_limit: optional(wholeNumber(2, 50)),
    assignment_groups: optional(groups),
    rubric_criteria: optional(rubric),
    allow_individual_grading: optional(flag, false),
  });
  const isTask = component === 'performance_task' && source_type === 'manual';
  const criteria = isTask ? (rubric_criteria ?? []) : [];
  const mode = (isTask && assignment_mode) || 'individual';
  const named = (assignment_groups ?? []).map(({ name, student_ids }) => ({ name: name ?? '', student_ids }));
  const problem = groupsProblem(mode, fields.group_size_limit ?? 50, named);
  if (problem) throw invalid({ assignment_groups: [problem] });
  return {
    load_id,
    period,
    component,
    source_type,
    item_scope,
    ...fields,
    exam_type: component === 'quarterly_exam' ? examType(call, load) : null,
    assignment_mode: mode,
    assignment_groups: JSON.stringify(mode === 'individual' ? [] : named),
    rubric_criteria: JSON.stringify(criteria),
    ...(source_type === 'attendance'
      ? attendanceFields(call, load)
      : manualFields(call, rubricTotal(criteria))),
  };
}

/** One of the examinations that the subject has. */
function examType({ body }: Call, load: OpenLoad): string {
  const used = examParts.filter((part) => part in gradingPolicy(load).exam_distribution);
  return readFields(body, { exam_type: oneOf(...used) }).exam_type;
}

function manualFields({ body }: Call, byCriteria: number) {
  const highest = { highest_possible_score: number(0.01, 10_000) };
  return {
    ...readFields(body, { date_given: optional(date), time_given: optional(text(8)) }),
    ...(byCriteria ? { highest_possible_score: byCriteria } : readFields(body, highest)),
    attendance_end_date: null,
    attendance_range_type: null,
    attendance_schedule_id: null,
    attendance_counted_to: null,
    attendance_days: null,
  };
}

/** Its highest possible score is the number of meetings held when the teacher saved it. */
function attendanceFields({ db, viewer, body, recordedAt }: Call, load: OpenLoad) {
  const fields = readFields(body, {
    date_given: date,
    attendance_end_date: date,
    attendance_range_type: oneOf('monthly', 'term'),
    attendance_schedule_id: id,
  });
  const period = meetingsOf(db, load).find((meeting) => meeting.id === fields.attendance_schedule_id);
  if (!period) throw invalid({ attendance_schedule_id: ['Choose a period of this class.'] });
  const { held, counted_to, days } = meetingsHeld(
    db,
    { id: load.section_id, school_id: viewer.school_id, school_year_id: viewer.school_year_id },
    { schedule_id: period.id, start: fields.date_given, end: fields.attendance_end_date },
    new Date(recordedAt),
  );
  return {
    ...fields,
    time_given: period.time_start,
    highest_possible_score: held,
    attendance_counted_to: counted_to,
    attendance_days: JSON.stringify(days),
  };
}
