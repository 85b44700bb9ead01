import type { RubricCriterion } from './types';

/** Points are hundredths at the finest; a sum of fractions would be off by a trace. */
const sum = (points: number[]) => Math.round(points.reduce((total, each) => total + each, 0) * 100) / 100;

export const rubricTotal = (criteria: readonly { points: number | string }[]) =>
  sum(criteria.map(({ points }) => Number(points) || 0));

/** What the points make of the score; blank without any. Those of a criterion that was dropped no longer count. */
export function rubricScore(
  criteria: readonly Pick<RubricCriterion, 'id'>[],
  points: Record<string, number | '' | null>,
): number | null {
  const given = criteria.flatMap(({ id }) => {
    const value = points[id] ?? '';
    return value === '' ? [] : [value];
  });
  return given.length > 0 ? sum(given) : null;
}
