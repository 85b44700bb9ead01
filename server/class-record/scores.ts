import { counted } from '../../src/app/ui/counted.ts';
import { Reply } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { editedAt } from '../core/deviceTimes.ts';
import { forbidden, invalid, RequestError } from '../core/errors.ts';
import {
  type Check,
  id,
  isRecord,
  listOf,
  number,
  optional,
  readFields,
  text,
  wholeNumber,
} from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import { groupedBy } from '../core/lists.ts';
import { type Call, keepsRefused } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { classRecord } from './classRecord.ts';
import { type GradeItem, itemsOf, presentNumbers } from './items.ts';
import { finalizedSections, type OpenLoad, requireTaking, requireUnfinalized } from './reach.ts';
import { byRubric, requirePointsInRange, scoreCorrection } from './rubricScores.ts';
import { placesOf } from './sharedItems.ts';
import { termClassOf } from './termClasses.ts';
import { requireTypedLoad } from './typedLoad.ts';

type Entry = {
  student_id: number;
  grade_item_id: number;
  score: number | null;
  rubric_scores: string | null;
  /** When it was typed; without it the time of the write counts. */
  recorded_at: string | null;
};

type ChangedScore = Entry & {
  /** Of a shared assessment: another class record of it may get another one. */
  highest_possible_score: number | null;
  /** Null once it was cleared. */
  before: number | null | undefined;
  title: string;
};

/** Points by criterion, as the text under which they are stored; the same points always give the same text. */
const rubricPoints: Check<string | null> = (value) => {
  if (!isRecord(value)) return { problem: 'must list points by criterion' };
  const points: [string, number][] = [];
  for (const criterion of Object.keys(value).sort()) {
    const given = optional(number())(value[criterion]);
    if ('problem' in given) return { problem: 'must be numbers from 0' };
    if (given.value !== null) points.push([criterion, given.value]);
  }
  return { value: points.length ? JSON.stringify(Object.fromEntries(points)) : null };
};

export function saveScores(call: Call) {
  const { db, body } = call;
  const { period, scores: sent } = readFields(body, {
    period: wholeNumber(1, 3),
    scores: listOf(
      {
        student_id: id,
        grade_item_id: id,
        score: optional(number()),
        rubric_scores: optional(rubricPoints),
        recorded_at: optional(text(40)),
      },
      // A class of 60 with 80 assessments in the term.
      5_000,
    ),
  });
  const timeOf = (entry: Pick<Entry, 'recorded_at'>) => editedAt(call, entry.recorded_at);
  const load = requireTypedLoad(call, period, sent.length > 0 ? sent.map(timeOf) : undefined);
  requireUnfinalized(db, [load.id], period);
  const changeOf = changesIn(call, load, sent);
  const isTold = sent.some(({ recorded_at }) => recorded_at) && keepsRefused(call);
  const { taken, refused } = takeScores(sent, isTold, (entry) => {
    const typedAt = timeOf(entry);
    if (!load.wasTheirs(typedAt))
      throw forbidden(`${load.section_name} had another teacher when this was entered.`);
    const change = changeOf(entry);
    if (change) requireTaking(load, typedAt);
    return change;
  });
  const { corrections } = call;
  const within = `${load.subject_name}, ${load.section_name}, Term ${period}`;
  let others = 0;
  for (const change of taken) {
    const { grade_item_id, student_id, score, rubric_scores, highest_possible_score, before, title } = change;
    const key = { item_id: grade_item_id, learner_id: student_id };
    const typedAt = timeOf(change);
    const given = { score, rubric_scores, highest_possible_score, is_imported: 0 };
    if (!storeNewest(call, 'grade_scores', key, given, typedAt)) continue;
    const replaced = scoreCorrection(student_id, before, score);
    if (replaced) corrections.made.push({ ...replaced, of: title, within, recordedAt: typedAt });
    else others += 1;
  }
  corrections.areAll = others === 0;
  call.event.details = `${within}: ${counted(others, 'score')}`;
  return new Reply({
    message: 'Scores saved and grades recalculated.',
    // The class may be a colleague's by now.
    data: load.present && classRecord(call, load.present),
    ...(refused && { refused }),
  });
}

/**
 * One score that can't be stored doesn't hold up the others: the device is told, and keeps it. One that would forget it gets
 * all of them back.
 */
function takeScores(sent: Entry[], isTold: boolean, changeOf: (entry: Entry) => ChangedScore | null) {
  const entries: Pick<Entry, 'student_id' | 'grade_item_id'>[] = [];
  const reasons = new Set<string>();
  const taken = sent.flatMap((entry) => {
    try {
      return changeOf(entry) ?? [];
    } catch (failure) {
      if (!isTold || !(failure instanceof RequestError)) throw failure;
      entries.push({ student_id: entry.student_id, grade_item_id: entry.grade_item_id });
      reasons.add(failure.message);
      return [];
    }
  });
  if (entries.length === 0) return { taken };
  const message = [...reasons].join(' ');
  if (entries.length === sent.length) throw invalid({ scores: [message] });
  return { taken, refused: { entries, message } };
}

/**
 * The function that answers what a score changes, if anything. A device may also send scores that it has not changed. Those
 * that neither differ from what is stored nor say when they were typed are left out: they would pass for new and outlast what
 * another device has recorded meanwhile.
 */
function changesIn({ db, viewer }: Call, load: OpenLoad, sent: Entry[]) {
  const numberOf = presentNumbers(
    db,
    sent.map(({ grade_item_id }) => grade_item_id),
  );
  const items = new Map(itemsOf(db, load).map((item) => [item.id, item]));
  const classesOf = classesOfLearners(db, load);
  const stored = storedScores(db, [...items.keys()]);
  const gradedIn = termClassOf(
    db,
    viewer,
    sent.map(({ student_id }) => student_id),
    load.period,
  );
  const finalized = finalizedSections(db, load, gradedIn.values());
  const foreignItems = itemsElsewhere(
    db,
    sent.map((entry) => numberOf(entry.grade_item_id)).filter((id) => !items.has(id)),
  );
  return (entry: Entry): ChangedScore | null => {
    const { student_id, recorded_at } = entry;
    const grade_item_id = numberOf(entry.grade_item_id);
    const item = items.get(grade_item_id);
    if (!item) {
      // A device that was offline still sends the scores of an assessment that has been deleted: they go with it.
      if (foreignItems.has(grade_item_id)) throw foreign();
      return null;
    }
    const { title } = item;
    const { score, rubric_scores } = item.rubric_enabled ? byRubric(item.rubric_criteria, entry) : entry;
    const sections = classesOf.get(student_id) ?? [];
    const isShared = item.item_scope === 'shared';
    const belongs = sections.includes(load.section_id) || (sections.length > 0 && isShared);
    if (
      !belongs &&
      isShared &&
      item.assignment_groups.some((group) => group.student_ids.includes(student_id))
    ) {
      if (!recorded_at) return null;
      throw invalid({ scores: [`“${title}”: a learner of the group is in a colleague’s class now.`] });
    }
    if (!belongs || item.period !== load.period) throw foreign();
    const before = stored.get(`${grade_item_id}:${student_id}`);
    const isSame = (before?.score ?? null) === score && (before?.rubric_scores ?? null) === rubric_scores;
    const grading = gradedIn.get(student_id) ?? sections.at(-1) ?? load.section_id;
    const isElsewhere = load.classes.every(({ section_id }) => section_id !== grading);
    const releasedIn = isShared && finalized.get(grading);
    const isReleased = releasedIn && (!isElsewhere || placesOf(db, item, load).others.includes(grading));
    const isRepeated = isSame && (!recorded_at || isReleased);
    if (isRepeated || item.source_type === 'attendance') return null;
    if (isReleased) {
      // It may be what the device had read before. Nobody here could reopen a colleague's class for it.
      if (isElsewhere && !recorded_at) return null;
      throw invalid({
        scores: [`“${title}”: the learner’s grades of Term ${load.period} are finalized in ${releasedIn}.`],
      });
    }
    requirePointsInRange(item.rubric_criteria, rubric_scores);
    requireInRange(item, score);
    const highest_possible_score = isShared ? item.highest_possible_score : null;
    const given = { score, rubric_scores, highest_possible_score };
    return { ...entry, grade_item_id, ...given, before: before?.score, title };
  };
}

/** A shared one may have been deleted here alone. */
function itemsElsewhere(db: Database, ids: number[]): Set<number> {
  const rows = db.all<{ id: number }>(
    "SELECT id FROM grade_items WHERE item_scope <> 'shared' AND id IN (SELECT value FROM json_each(?))",
    [idList(ids)],
  );
  return new Set(rows.map(({ id }) => id));
}

const foreign = () => invalid({ scores: ['A score belongs to another class record.'] });

type Measure = Pick<GradeItem, 'title' | 'highest_possible_score'>;

export function requireInRange({ title, highest_possible_score }: Measure, score: number | null): void {
  if (score === null || score <= highest_possible_score) return;
  throw invalid({ scores: [`A score of “${title}” must be from 0 to ${highest_possible_score}.`] });
}

/** The classes of each learner, the present one last. Also of those who have left: a device may still hold their scores. */
function classesOfLearners(db: Database, { classes }: OpenLoad): Map<number, number[]> {
  const rows = db.all<{ learner_id: number; section_id: number }>(
    `SELECT learner_id, section_id FROM once_listed
     WHERE section_id IN (SELECT value FROM json_each(?)) ORDER BY enrolled_on`,
    [idList(classes.map(({ section_id }) => section_id))],
  );
  const byLearner = groupedBy(rows, ({ learner_id }) => learner_id);
  return new Map([...byLearner].map(([id, own]) => [id, own.map(({ section_id }) => section_id)]));
}

function storedScores(db: Database, itemIds: number[]) {
  const rows = db.all<{ key: string; score: number | null; rubric_scores: string | null }>(
    `SELECT item_id || ':' || learner_id AS key, score, rubric_scores FROM grade_scores
     WHERE item_id IN (SELECT value FROM json_each(?))`,
    [idList(itemIds)],
  );
  return new Map(rows.map((row) => [row.key, row]));
}
