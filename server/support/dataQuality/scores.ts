/*
 * Turns tallies of expected and present values into sums, scores and statuses, so that a rule, a
 * domain and a section are measured alike.
 */
import type { DataQualityCheck } from '../../../src/support/dataQuality.ts';
import { percentage } from '../../attendance/dayResult.ts';
import type { Rule, Tally } from './rule.ts';

export function sumOf(counts: Tally[]): Tally {
  const sum = { expected: 0, present: 0 };
  for (const { expected, present } of counts) {
    sum.expected += expected;
    sum.present += present;
  }
  return sum;
}

/** Where nothing is expected, nothing is missing; and 100 says that nothing is. */
export const scoreOf = ({ expected, present }: Tally) =>
  present < expected ? Math.min(99.9, percentage(present, expected)) : 100;

export const statusOf = ({ expected, present }: Tally) => (present < expected ? 'incomplete' : 'verified');

type Result = { rule: Pick<Rule, 'status'>; counts: Tally[] };

export function checkOf(
  { key, label }: Pick<DataQualityCheck, 'key' | 'label'>,
  results: Result[],
): DataQualityCheck {
  const sum = sumOf(results.flatMap(({ counts }) => counts));
  // Results are judged one by one, and the first that lacks something lends its rule's status, so
  // their order matters. Results of 10 out of 10 and 8 out of 10 take the second rule's status,
  // with 2 missing.
  const lacking = results.find(({ counts }) => statusOf(sumOf(counts)) === 'incomplete');
  const status = lacking?.rule.status ?? 'verified';
  return { key, label, ...sum, missing: sum.expected - sum.present, score: scoreOf(sum), status };
}
