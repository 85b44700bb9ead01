/*
 * Turns a score entry into one line of text, looking up names in the record and falling back when
 * the item or learner is gone.
 */
import type { ScoreEntry } from '../scores';
import type { ClassRecord } from '../types';
import { learnerIn } from './groups/sharedScores';

/** A score where its record isn't at hand: “Reyes, Ana · Project: 9 (Content 5, Delivery 4)”. */
export function scoreInWords(
  record: ClassRecord,
  { student_id, grade_item_id, score, rubric_scores }: ScoreEntry,
): string {
  const { title = 'Deleted item', rubric_criteria } =
    record.items.find(({ id }) => id === grade_item_id) ?? {};
  const points = (rubric_criteria ?? []).flatMap(({ id, criterion }) => {
    // Null and missing points are left out, but a 0 is told.
    const given = rubric_scores?.[id] ?? '';
    return given === '' ? [] : [`${criterion} ${given}`];
  });
  const learner = learnerIn(record, student_id)?.name ?? `Learner #${student_id}`;
  return `${learner} · ${title}: ${score ?? 'blank'}${points.length > 0 ? ` (${points.join(', ')})` : ''}`;
}
