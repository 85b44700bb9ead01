import { Reply } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { invalid } from '../core/errors.ts';
import {
  type Check,
  id,
  isRecord,
  listOf,
  number,
  optional,
  readFields,
  wholeNumber,
} from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { classRecord } from './classRecord.ts';
import { finalizedTerms } from './gradebook.ts';
import { type GradeItem, itemsOf } from './items.ts';
import { type OpenLoad, requireOwnLoad, requireUnfinalized } from './reach.ts';

type Entry = {
  student_id: number;
  grade_item_id: number;
  score: number | null;
  rubric_scores: string | null;
};

/** Points by criterion, as the text under which they are stored; the same points always give the same text. */
const rubricPoints: Check<string | null> = (value) => {
  if (!isRecord(value)) return { problem: 'must list points by criterion' };
  const points = Object.entries(value)
    .filter(([, given]) => given !== null && given !== '')
    .map(([criterion, given]) => [criterion, Number(given)] as const)
    .toSorted(([one], [other]) => (one < other ? -1 : 1));
  if (!points.every(([, given]) => given >= 0)) return { problem: 'must be numbers from 0' };
  return { value: points.length ? JSON.stringify(Object.fromEntries(points)) : null };
};

export function saveScores(call: Call) {
  const { db, body, recordedAt } = call;
  const { period, scores } = readFields(body, {
    period: wholeNumber(1, 3),
    scores: listOf(
      { student_id: id, grade_item_id: id, score: optional(number()), rubric_scores: optional(rubricPoints) },
      20_000,
    ),
  });
  const load = requireOwnLoad(call, period);
  requireUnfinalized(db, [load.id], period);
  const changes = changedScores(db, load, scores);
  for (const { grade_item_id, student_id, score, rubric_scores } of changes) {
    const key = { item_id: grade_item_id, learner_id: student_id };
    storeNewest(db, 'grade_scores', key, { score, rubric_scores }, recordedAt);
  }
  call.event.details = `${load.subject_name}, ${load.section_name}, Term ${period}: ${changes.length} scores`;
  return new Reply({ message: 'Scores saved and grades recalculated.', data: classRecord(call, load) });
}

/**
 * A device may also send scores that it has not changed. Only those that differ from what is stored are written: the
 * others would pass for new and outlast what another device has recorded meanwhile.
 */
function changedScores(db: Database, load: OpenLoad, entries: Entry[]): Entry[] {
  const items = new Map(itemsOf(db, load).map((item) => [item.id, item]));
  const classOf = classesOfLearners(db, load);
  const stored = storedScores(db, [...items.keys()]);
  const finalized = new Set(
    load.classes
      .filter(({ load_id }) => finalizedTerms(db, load_id).includes(load.period))
      .map(({ section_id }) => section_id),
  );
  return entries.filter(({ grade_item_id, student_id, score, rubric_scores }) => {
    const item = items.get(grade_item_id);
    if (!item) {
      // A device that was offline still sends the scores of an assessment that has been deleted: they go with it.
      if (db.get('SELECT 1 FROM grade_items WHERE id = ?', [grade_item_id])) throw foreign();
      return false;
    }
    const section = classOf.get(student_id);
    const belongs = section === load.section_id || (section && item.item_scope === 'shared');
    if (!belongs || item.period !== load.period) throw foreign();
    const before = stored.get(`${grade_item_id}:${student_id}`);
    const isSame = (before?.score ?? null) === score && (before?.rubric_scores ?? null) === rubric_scores;
    if (isSame || item.source_type === 'attendance') return false;
    if (finalized.has(section)) {
      throw invalid({
        scores: [`The grades of another subsection that shares “${item.title}” are finalized.`],
      });
    }
    requireInRange(item, score);
    return true;
  });
}

const foreign = () => invalid({ scores: ['A score belongs to another class record.'] });

type Measure = Pick<GradeItem, 'title' | 'highest_possible_score'>;

export function requireInRange({ title, highest_possible_score }: Measure, score: number | null): void {
  if (score === null || score <= highest_possible_score) return;
  throw invalid({ scores: [`A score of “${title}” must be from 0 to ${highest_possible_score}.`] });
}

/** Also those who have left, whose scores a device may still hold. */
function classesOfLearners(db: Database, { classes }: OpenLoad): Map<number, number> {
  const rows = db.all<{ learner_id: number; section_id: number }>(
    `SELECT learner_id, section_id FROM enrollments
     WHERE section_id IN (SELECT value FROM json_each(?)) ORDER BY is_active`,
    [idList(classes.map(({ section_id }) => section_id))],
  );
  return new Map(rows.map(({ learner_id, section_id }) => [learner_id, section_id]));
}

function storedScores(db: Database, itemIds: number[]) {
  const rows = db.all<{ key: string; score: number | null; rubric_scores: string | null }>(
    `SELECT item_id || ':' || learner_id AS key, score, rubric_scores FROM grade_scores
     WHERE item_id IN (SELECT value FROM json_each(?))`,
    [idList(itemIds)],
  );
  return new Map(rows.map((row) => [row.key, row]));
}
