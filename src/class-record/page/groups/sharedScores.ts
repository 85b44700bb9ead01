import { hadLeftBefore } from '../../exits';
import { rubricScore } from '../../rubrics';
import { rubricsComplete, type Score, type ScoredLearner, type ScoreEntry } from '../../scores';
import type { AssignmentGroup, ClassRecord, GradeItem } from '../../types';
import { assignmentGroupOf, isSharedScore } from '../scoreLocks';

/** A learner of the class, or of another subsection that shares work with it. */
export function learnerIn(
  { students, section_roster }: ClassRecord,
  learnerId: number,
): ScoredLearner | undefined {
  const isMeant = ({ id }: { id: number }) => id === learnerId;
  return students.find(isMeant) ?? section_roster?.find(isMeant);
}

/** The learners of a pair or group, without those who had left when it worked. */
export function membersIn(
  record: ClassRecord,
  item: GradeItem,
  { student_ids }: AssignmentGroup,
): ScoredLearner[] {
  return student_ids
    .flatMap((id) => learnerIn(record, Number(id)) ?? [])
    .filter((learner) => !hadLeftBefore(learner, item));
}

/** Those who can still get a score: the grades of another subsection may be released already. */
export function openMembersIn(record: ClassRecord, item: GradeItem, group: AssignmentGroup): ScoredLearner[] {
  const released = new Set(record.section_roster?.filter((one) => one.is_released).map(({ id }) => id));
  return membersIn(record, item, group).filter(({ id }) => !released.has(id));
}

/** Who gets the score that is typed for the learner: alone, or with the rest of the pair or group. */
export function sharing(record: ClassRecord, item: GradeItem, learner: ScoredLearner): ScoredLearner[] {
  const group = isSharedScore(item, learner) ? assignmentGroupOf(item, learner.id) : undefined;
  return group ? openMembersIn(record, item, group) : [learner];
}

/** What a learner has for an item, as it is sent. */
export function entryOf(
  { id, scores, rubric_scores }: ScoredLearner,
  item: Pick<GradeItem, 'id'>,
): ScoreEntry {
  return {
    student_id: id,
    grade_item_id: item.id,
    score: scores?.[item.id] ?? null,
    rubric_scores: rubric_scores?.[item.id] ?? null,
  };
}

/** What these points, by criterion, make of a learner's score: the sum of all criteria. */
export function rubricEntry(
  learner: ScoredLearner,
  item: GradeItem,
  points: Record<string, Score>,
): ScoreEntry {
  const rubric_scores = { ...learner.rubric_scores?.[item.id] };
  for (const [criterion, given] of Object.entries(points))
    rubric_scores[criterion] = given === '' ? null : given;
  const score = rubricScore(item.rubric_criteria ?? [], rubric_scores);
  return { student_id: learner.id, grade_item_id: item.id, score, rubric_scores };
}

/** A field in which a group is scored: the score itself, or the points for a criterion. */
export type GroupField = { key: string; max: number; criterion?: string };

export function groupFields({
  rubric_enabled,
  rubric_criteria,
  highest_possible_score,
}: GradeItem): GroupField[] {
  return rubric_enabled
    ? (rubric_criteria ?? []).map(({ id, criterion, points }) => ({ key: id, max: points, criterion }))
    : [{ key: 'score', max: highest_possible_score }];
}

/** What a group has in a field; its first member speaks for all. */
export function groupValue(members: readonly ScoredLearner[], item: GradeItem, key: string): Score {
  const [first] = members;
  const { score, rubric_scores } = first ? entryOf(first, item) : {};
  return (item.rubric_enabled ? rubric_scores?.[key] : score) ?? '';
}

/** Whether a learner still lacks points for a criterion: such a score waits on the device. */
export const isHalfScored = (learner: ScoredLearner, item: GradeItem) =>
  !rubricsComplete([entryOf(learner, item)], [item]);

export const halfScored =
  'Some criteria still lack points. New points are saved by themselves once every criterion has them.';

/** Whether a member has something else than the first; applying the group's score makes them equal. */
export function isUnequal(members: readonly ScoredLearner[], item: GradeItem): boolean {
  return groupFields(item).some(({ key }) =>
    members.some((member) => groupValue([member], item, key) !== groupValue(members, item, key)),
  );
}
