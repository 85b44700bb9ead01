/*
 * Turns a request into the columns of an assessment, and adapts an assessment to another
 * subsection of the section. `itemFields` reads what all assessments have in common, then takes
 * the rest from `attendanceFields` or `manualFields` by the source type. Attendance assessments
 * get their highest possible score from the meetings held, through `countedMeetings`, both when
 * they are described and when they are carried elsewhere. Nothing is written here: the callers get
 * columns to insert.
 */
import { groupsProblem } from '../../src/class-record/assignmentGroups.ts';
import { rubricTotal } from '../../src/class-record/rubrics.ts';
import { invalid } from '../core/errors.ts';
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
import type { Call } from '../core/request.ts';
import { meetingsOf } from '../scheduling/loads.ts';
import { meetingsHeld } from './attendanceScores.ts';
import { examParts, gradingPolicy } from './gradingPolicy.ts';
import type { GradeItem, ItemColumns } from './items.ts';
import type { OpenLoad } from './reach.ts';

/** What stays as it was when the assessment was added. */
export type Kind = Pick<GradeItem, 'load_id' | 'period' | 'component' | 'source_type' | 'item_scope'>;

const rubric = listOf({
  id: text(100),
  criterion: text(500),
  points: number(0.01, 10_000),
  description: optional(text(2_000)),
});
/** Pairs of four subsections; whoever opens the class record reads them all. */
const groups = listOf({ name: optional(text(100)), student_ids: idsUpTo(300) }, 150);

/** An assessment as the request describes it. */
export function itemFields(call: Call, load: OpenLoad, kind: Kind): ItemColumns {
  // These come from `kind` and not from the body, so a request can't move an assessment to another
  // record, term or component.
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
  // Only a performance task scored by hand can have a rubric or groups. For others, criteria that
  // were sent are dropped and the mode becomes individual.
  const isTask = component === 'performance_task' && source_type === 'manual';
  const criteria = isTask ? (rubric_criteria ?? []) : [];
  const mode = (isTask && assignment_mode) || 'individual';
  const named = (assignment_groups ?? []).map(({ name, student_ids }) => ({ name: name ?? '', student_ids }));
  // Without a limit of its own, a group may have 50 members, the most that the field accepts. The
  // check comes before anything is returned, so a bad arrangement is refused as a whole.
  const problem = groupsProblem(mode, fields.group_size_limit ?? 50, named);
  if (problem) throw invalid({ assignment_groups: [problem] });
  // Later entries win over earlier ones, so the checked mode, groups and criteria must stay after
  // `fields`. Groups and criteria are stored as JSON text.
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
  // Where the policy has one examination a term, `term_exam` is the only answer accepted;
  // otherwise all three parts are.
  const used = examParts.filter((part) => part in gradingPolicy(load).exam_distribution);
  return readFields(body, { exam_type: oneOf(...used) }).exam_type;
}

function manualFields({ body }: Call, byCriteria: number) {
  // Read only when the criteria give no total. With criteria of 10 and 5 points the highest
  // possible score is 15, whatever the body says.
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

/** The same assessment in another subsection. What counts attendance counts the meetings of that one. */
export function itemElsewhere(
  { db, viewer, recordedAt }: Call,
  load: Parameters<typeof meetingsOf>[1],
  item: ItemColumns,
  { load_id, section_id }: OpenLoad['classes'][number],
  counted?: number | null,
): ItemColumns[] {
  // A manual assessment differs only in its record.
  if (item.source_type !== 'attendance') return [{ ...item, load_id }];
  const own = meetingsOf(db, load);
  // -1 when the period is no longer among the meetings; the choices by day and by place then find
  // nothing, and the first meeting is taken.
  const chosen = own.findIndex(({ id }) => id === item.attendance_schedule_id);
  const meetings = meetingsOf(db, { ...load, section_id });
  // Tried in this order: the meeting counted there before, one on the same day, the one at the
  // same place in the list, the first.
  const meeting =
    meetings.find(({ id }) => id === counted) ??
    meetings.find(({ day }) => day === own[chosen]?.day) ??
    meetings[chosen] ??
    meetings[0];
  // A subsection without meetings has nothing to count, so it gets no copy; callers must expect an
  // empty list.
  if (!meeting) return [];
  const span = { start: String(item.date_given), end: String(item.attendance_end_date) };
  // The counted columns come last, to replace those of the original subsection.
  return [{ ...item, load_id, ...countedMeetings({ viewer, recordedAt, db }, section_id, meeting, span) }];
}

function attendanceFields(call: Call, load: OpenLoad) {
  const fields = readFields(call.body, {
    date_given: date,
    attendance_end_date: date,
    attendance_range_type: oneOf('monthly', 'term'),
    attendance_schedule_id: id,
  });
  // Searching only this load's meetings keeps a period of another class from being counted.
  const period = meetingsOf(call.db, load).find((meeting) => meeting.id === fields.attendance_schedule_id);
  if (!period) throw invalid({ attendance_schedule_id: ['Choose a period of this class.'] });
  const span = { start: fields.date_given, end: fields.attendance_end_date };
  return { ...fields, ...countedMeetings(call, load.section_id, period, span) };
}

/** What follows from the meetings that are counted. */
export const countedFields = [
  'attendance_schedule_id',
  'time_given',
  'highest_possible_score',
  'attendance_counted_to',
  'attendance_days',
] as const;

/** Its highest possible score is the number of meetings held when the teacher saved it. */
function countedMeetings(
  { db, viewer, recordedAt }: Pick<Call, 'db' | 'viewer' | 'recordedAt'>,
  section: number,
  { id, time_start }: { id: number; time_start: string },
  span: { start: string; end: string },
) {
  // Meetings are counted up to `recordedAt`, the time the entry was recorded. The section is a
  // parameter because it may be another one than that of the open load.
  const { held, counted_to, days } = meetingsHeld(
    db,
    { id: section, school_id: viewer.school_id, school_year_id: viewer.school_year_id },
    { schedule_id: id, ...span },
    new Date(recordedAt),
  );
  // The keys must stay the same as those in `countedFields`.
  return {
    attendance_schedule_id: id,
    time_given: time_start,
    highest_possible_score: held,
    attendance_counted_to: counted_to,
    attendance_days: JSON.stringify(days),
  };
}
