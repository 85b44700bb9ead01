/*
 * Checks the readiness gates on plain facts, without a database. Each case changes one or two
 * facts of a school whose records are complete and looks at a single gate; the last test looks at
 * the outcome as a whole.
 */
import { expect, it, test } from 'vitest';
import { assess, type Facts } from './gates.ts';

/**
 * Results equal interventions here, which the gate for findings requires.
 */
const complete: Facts = {
  keepsAccess: true,
  keepsChanges: true,
  decisions: 2,
  interventions: 3,
  results: 3,
  before: 4,
  after: 4,
};

// Two results for three interventions are too few. No interventions with no results are equal in
// number, but still incomplete.
test.each<[string, Partial<Facts>, string]>([
  ['authorization', {}, 'implemented'],
  ['authorization', { keepsAccess: false }, 'incomplete'],
  ['provenance', { keepsChanges: false }, 'incomplete'],
  ['data_quality', {}, 'evidence_recorded'],
  ['data_quality', { results: 2 }, 'incomplete'],
  ['data_quality', { interventions: 0, results: 0 }, 'incomplete'],
  ['human_review', { decisions: 0 }, 'incomplete'],
  ['baseline', {}, 'evidence_recorded'],
  ['follow_up', { after: 0 }, 'incomplete'],
])('the gate %s of a school with %j is %s', (key, changed, status) => {
  const check = assess({ ...complete, ...changed }).checks.find((one) => one.key === key);
  expect(check?.status).toBe(status);
});

// Even with complete records both outcomes stay false, because some gates rest on approvals
// outside the system. No gate is incomplete then: what remains is unverified or not implemented.
it('never takes an approval that it can’t see for given', () => {
  const { research, prediction, checks } = assess(complete);
  expect({ research, prediction }).toEqual({ research: false, prediction: false });
  expect(checks.filter(({ status }) => status === 'incomplete')).toEqual([]);
});
