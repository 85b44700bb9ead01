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
import { idList } from '../directory/reach.ts';
import { meetingsOf } from '../scheduling/loads.ts';
import { meetingsHeld } from './attendanceScores.ts';
import { components, examParts, gradingPolicy } from './gradingPolicy.ts';
import { type GradeItem, type ItemColumns, insertItem, itemsOf, presentNumbers } from './items.ts';
import { type OpenLoad, requireOwnLoad, requireTaking, requireUnfinalized } from './reach.ts';
import { scoreAnew } from './rubricScores.ts';
import { placesOf, removeItem, scoredIn } from './sharedItems.ts';
import { requireTypedLoad } from './typedLoad.ts';

const term = wholeNumber(1, 3);

/** What stays as it was when the assessment was added. */
type Kind = Pick<GradeItem, 'load_id' | 'period' | 'component' | 'source_type' | 'item_scope'>;

export function addItem(call: Call) {
  const { period } = readFields(call.body, { period: term });
  return { id: createItem(call, requireTypedLoad(call, period)) };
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
  const others = item_scope === 'shared' ? load.classes.filter(({ load_id }) => load_id !== load.id) : [];
  requireTaking(load, call.recordedAt);
  requireUnfinalized(call.db, [load.id, ...others.map(({ load_id }) => load_id)], load.period);
  const item = itemFields(call, load, kind);
  call.event.details = `${load.subject_name}, ${load.section_name}: ${item.title}`;
  const shared = others.flatMap((place) => itemElsewhere(call, load, item, place));
  return insertItem(call.db, [item, ...shared], call.recordedAt);
}

export function changeItem(call: Call) {
  const { db, body, formerValues } = call;
  const { load, item, stored } = requireItem(call, requireTypedLoad);
  const isLate = call.recordedAt < stored.recorded_at;
  // Earlier clients don't say what their form showed: they would write all of it. Nor does a former teacher replace what the next one has changed.
  if (isLate && (formerValues.size === 0 || !load.present)) return null;
  const recordedAt = isLate ? stored.recorded_at : call.recordedAt;
  const places = placesOf(db, item, load, call.recordedAt);
  const isCounted = item.source_type === 'attendance';
  const { highest_possible_score } = isCounted ? body : item;
  const upToDate = upToDateBody(call, { ...item, highest_possible_score });
  const fields = itemFields({ ...call, body: upToDate, recordedAt }, load, item);
  const changed = (Object.keys(fields) as (keyof ItemColumns)[]).filter(
    (name) => fields[name] !== stored[name],
  );
  if (!isCounted && (changed.includes('highest_possible_score') || changed.includes('rubric_criteria')))
    changeScores(call, load, item, places, fields);
  const isMoved = changed.includes('attendance_schedule_id');
  for (const place of places.own) {
    const isHere = place.load_id === load.id;
    const counted = isMoved ? undefined : scheduleIn(db, item, place);
    const [own] = isHere ? [fields] : itemElsewhere(call, load, fields, place, counted);
    // In a class that was a colleague's, the rest may be another.
    if (own) writeFields(db, item.id, own, isCounted ? [...changed, ...countedFields] : changed, recordedAt);
  }
  return null;
}

/** A score that a learner has brought from a colleague's class keeps the highest score under which it was given there. */
function changeScores(
  call: Call,
  load: OpenLoad,
  item: GradeItem,
  places: ReturnType<typeof placesOf>,
  { highest_possible_score: highest, rubric_criteria }: ItemColumns,
): void {
  const { db, viewer } = call;
  const rows = db.all<{ id: number }>(
    `SELECT learner_id AS id FROM grade_scores
     WHERE item_id = :item AND learner_id IN (SELECT value FROM json_each(:learners))
       AND COALESCE(highest_possible_score IN (SELECT highest_possible_score FROM grade_items
         WHERE id = :item AND load_id IN (SELECT value FROM json_each(:own))), 1)`,
    {
      item: item.id,
      learners: idList(scoredIn(db, viewer, item, places)),
      own: idList(places.own.map(({ load_id }) => load_id)),
    },
  );
  const learners = rows.map(({ id }) => id);
  const criteria: RubricCriterion[] = JSON.parse(String(rubric_criteria));
  if (criteria.length > 0) {
    const within = `${load.subject_name}, ${load.section_name}, Term ${item.period}`;
    scoreAnew(call, item.id, learners, { title: item.title, within, criteria });
  }
  const scored = { item: item.id, learners: idList(learners), highest };
  db.run(
    `UPDATE grade_scores SET highest_possible_score = :highest
     WHERE item_id = :item AND highest_possible_score IS NOT NULL AND learner_id IN (SELECT value FROM json_each(:learners))`,
    scored,
  );
  const best = db.get<{ score: number; section_name: string | null }>(
    `SELECT g.score, s.section_name FROM grade_scores g
     LEFT JOIN class_places p ON p.learner_id = g.learner_id AND p.school_year_id = :year
     LEFT JOIN sections s ON s.id = p.section_id
     WHERE g.item_id = :item AND g.learner_id IN (SELECT value FROM json_each(:learners)) AND g.score > :highest
     ORDER BY g.score DESC LIMIT 1`,
    { ...scored, year: viewer.school_year_id },
  );
  if (!best) return;
  // Of a shared item, the score may stand in a class record that isn't open.
  const learner = best.section_name ? `A learner of ${best.section_name}` : 'A learner';
  throw invalid({ highest_possible_score: [`${learner} already has a score of ${best.score}.`] });
}

const scheduleIn = (db: Database, { id }: GradeItem, { load_id }: { load_id: number }) =>
  db.get<{ id: number | null }>(
    'SELECT attendance_schedule_id AS id FROM grade_items WHERE id = ? AND load_id = ?',
    [id, load_id],
  )?.id;

function writeFields(
  db: Database,
  id: number,
  fields: ItemColumns,
  names: readonly (keyof ItemColumns)[],
  recorded_at: string,
): void {
  const values = Object.fromEntries(names.map((name) => [name, fields[name]]));
  const written = Object.keys(values).map((name) => `${name} = :${name}, `);
  db.run(
    `UPDATE grade_items SET ${written.join('')}recorded_at = :recorded_at
     WHERE id = :id AND load_id = :load`,
    { ...values, id, load: fields.load_id, recorded_at },
  );
}

/** The scores go with it. */
export function deleteItem(call: Call) {
  const { load, item, places } = requireItem(call, requireOwnLoad);
  removeItem(call.db, call.viewer, item, places);
  call.event.details = `${load.subject_name}, ${load.section_name}: ${item.title}`;
  return null;
}

/** The assessment that the path names, in a term that may still change, and where else it stands. */
function requireItem<Load extends OpenLoad>(call: Call, open: (call: Call, period: number) => Load) {
  const { db } = call;
  const sent = pathId(call, 'item');
  const id = presentNumbers(db, [sent])(sent);
  const known = db.get<{ period: number }>('SELECT period FROM grade_items WHERE id = ?', [id]);
  const load = known && open(call, known.period);
  const item = load && itemsOf(db, load).find((entry) => entry.id === id);
  if (!item) throw notFound('This assessment was not found.');
  requireTaking(load, call.recordedAt);
  const places = placesOf(db, item, load);
  requireUnfinalized(
    db,
    places.own.map(({ load_id }) => load_id),
    item.period,
  );
  const stored = db.get<ItemColumns & { recorded_at: string }>(
    'SELECT * FROM grade_items WHERE id = ? AND load_id = ?',
    [id, load.id],
  );
  if (!stored) throw notFound('This assessment was not found.');
  return { load, item, stored, places };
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

/** The same assessment in another subsection. What counts attendance counts the meetings of that one. */
function itemElsewhere(
  { db, viewer, recordedAt }: Call,
  load: OpenLoad,
  item: ItemColumns,
  { load_id, section_id }: OpenLoad['classes'][number],
  counted?: number | null,
): ItemColumns[] {
  if (item.source_type !== 'attendance') return [{ ...item, load_id }];
  const own = meetingsOf(db, load);
  const chosen = own.findIndex(({ id }) => id === item.attendance_schedule_id);
  const meetings = meetingsOf(db, { ...load, section_id });
  const meeting =
    meetings.find(({ id }) => id === counted) ??
    meetings.find(({ day }) => day === own[chosen]?.day) ??
    meetings[chosen] ??
    meetings[0];
  if (!meeting) return [];
  const span = { start: String(item.date_given), end: String(item.attendance_end_date) };
  return [{ ...item, load_id, ...countedMeetings({ viewer, recordedAt, db }, section_id, meeting, span) }];
}

function attendanceFields(call: Call, load: OpenLoad) {
  const fields = readFields(call.body, {
    date_given: date,
    attendance_end_date: date,
    attendance_range_type: oneOf('monthly', 'term'),
    attendance_schedule_id: id,
  });
  const period = meetingsOf(call.db, load).find((meeting) => meeting.id === fields.attendance_schedule_id);
  if (!period) throw invalid({ attendance_schedule_id: ['Choose a period of this class.'] });
  const span = { start: fields.date_given, end: fields.attendance_end_date };
  return { ...fields, ...countedMeetings(call, load.section_id, period, span) };
}

const countedFields = [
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
  const { held, counted_to, days } = meetingsHeld(
    db,
    { id: section, school_id: viewer.school_id, school_year_id: viewer.school_year_id },
    { schedule_id: id, ...span },
    new Date(recordedAt),
  );
  return {
    attendance_schedule_id: id,
    time_given: time_start,
    highest_possible_score: held,
    attendance_counted_to: counted_to,
    attendance_days: JSON.stringify(days),
  };
}
