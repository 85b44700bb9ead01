import { now } from '@/app/dates/clock';
import { rubricTotal } from '../../rubrics';
import type { ScoredLearner } from '../../scores';
import type { GradeItem, RubricCriterion } from '../../types';
import { isScoredElsewhere } from '../recordRules';

/** The rubric of a performance task while it is being written; points as typed. */
export type Rubric = {
  enabled: boolean;
  criteria: (Omit<RubricCriterion, 'points'> & { points: string })[];
};

export const noRubric: Rubric = { enabled: false, criteria: [] };

export const rubricOf = ({ rubric_enabled, rubric_criteria }: GradeItem): Rubric => ({
  enabled: rubric_enabled ?? false,
  criteria: (rubric_criteria ?? []).map((criterion) => ({ ...criterion, points: String(criterion.points) })),
});

export function withCriterion({ criteria }: Rubric): Rubric {
  const id = `criterion_${now().getTime()}_${criteria.length + 1}`;
  return { enabled: true, criteria: [...criteria, { id, criterion: '', points: '10', description: '' }] };
}

/** Off keeps the criteria, for whoever switches it on again. */
export function withRubric(rubric: Rubric, enabled: boolean): Rubric {
  return enabled && rubric.criteria.length === 0 ? withCriterion(rubric) : { ...rubric, enabled };
}

/** As the item is sent, or the text that says what it still lacks. */
export function rubricFields({ enabled, criteria }: Rubric) {
  if (!enabled) return { rubric_enabled: false, rubric_criteria: [] };
  const isValid = criteria.every(({ criterion, points }) => criterion.trim() && Number(points) > 0);
  if (criteria.length === 0 || !isValid) return 'Add at least one valid rubric criterion and point value.';
  return {
    rubric_enabled: true,
    rubric_criteria: criteria.map((criterion) => ({ ...criterion, points: Number(criterion.points) })),
    highest_possible_score: rubricTotal(criteria),
  };
}

/** The criteria that a changed rubric lacks although learners have points for them: these would be gone. */
export function scoredCriteriaDropped(
  item: GradeItem,
  after: Pick<GradeItem, 'rubric_criteria'>,
  learners: readonly Pick<ScoredLearner, 'rubric_scores'>[],
): string[] {
  const kept = new Set(after.rubric_criteria?.map(({ id }) => id));
  // Without any rubric the scores stay as they are.
  if (kept.size === 0) return [];
  const isScored = (id: string) =>
    // A score by a rubric has points for each criterion.
    isScoredElsewhere(item) ||
    learners.some(({ rubric_scores }) => (rubric_scores?.[item.id]?.[id] ?? '') !== '');
  return (item.rubric_criteria ?? [])
    .filter(({ id }) => !kept.has(id) && isScored(id))
    .map(({ criterion }) => criterion);
}
