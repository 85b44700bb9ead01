/*
 * Checks the pure rules behind the learner support list, without a database: when a recommendation
 * is open, when an earlier decision still holds, and in which group a learner stands.
 * Recommendations are made from signs by recommendationsFor and not written by hand, so the
 * thresholds of the rules are part of what is tested. Days are passed in as ISO text, which
 * compares in date order.
 */
import { expect, test } from 'vitest';
import type { SupportRecommendation } from '../../../../src/support/governance/learner-support/records.ts';
import { groupOf, holds, isOpen, recommendationsFor } from './rules.ts';

/**
 * Five missed days give moderate confidence, the middle one of three levels, so a decision can
 * have been made on less or on more than there is now.
 */
const decided = (decision?: SupportRecommendation['decision']) => {
  const [found] = recommendationsFor({ 'missed-days': ['1', '2', '3', '4', '5'] });
  return { ...(found as SupportRecommendation), ...(decision && { decision }) };
};

// Confidence opens a dismissal again when it rises: decided at low, now moderate. The deferred
// cases carry high confidence, so that no rise can open them and the day alone counts. A deferral
// until October 6 is open on October 6 itself.
test.each([
  ['nobody has decided', undefined, true],
  ['it is dismissed', { status: 'dismissed', defer_until: null, confidence: 'moderate_confidence' }, false],
  [
    'it was dismissed on fewer records',
    { status: 'dismissed', defer_until: null, confidence: 'low_confidence' },
    true,
  ],
  [
    'its day is to come',
    { status: 'deferred', defer_until: '2026-10-07', confidence: 'high_confidence' },
    false,
  ],
  [
    'its day has come',
    { status: 'deferred', defer_until: '2026-10-06', confidence: 'high_confidence' },
    true,
  ],
] as const)('when %s, a recommendation is open or not', (_when, decision, open) => {
  expect(isOpen(decided(decision), '2026-10-06')).toBe(open);
});

// Each case sets present signs against the same earlier records. "Sep 28" is in both lists, so
// that decision holds. The words about missing marks differ, yet hold by their rule. A coming day
// keeps a decision about absences, but not one about another incident.
test.each([
  ['one of its records still counts', { 'missed-days': ['Sep 28', 'Nov 9', 'Nov 10'] }, null, true],
  ['only others speak for it by now', { 'missed-days': ['Nov 9', 'Nov 10', 'Nov 11'] }, null, false],
  ['it is about what is still missing', { 'no-marks': ['None since Nov 9'] }, null, true],
  ['its day is to come', { 'missed-days': ['Nov 9', 'Nov 10', 'Nov 11'] }, '2027-01-05', true],
  ['its day is to come, and another incident waits', { 'open-incidents': ['Oct 20'] }, '2027-01-05', false],
  ['its day has come', { 'missed-days': ['Nov 9', 'Nov 10', 'Nov 11'] }, '2026-11-12', false],
])('a decision on September’s records holds or not: %s', (_, signs, defer_until, expected) => {
  // Each case has signs for a single rule, so the first recommendation is the one meant.
  const [recommendation] = recommendationsFor(signs);
  const records = ['Sep 23', 'Sep 28', 'None since Sep 1'];
  const decision = { status: defer_until ? 'deferred' : 'approved', defer_until } as const;
  // Should the signs lead to no recommendation, the value is undefined, which fails against both
  // true and false.
  expect(recommendation && holds(recommendation, { records, decision }, '2026-11-12')).toBe(expected);
});

/**
 * Three days are the fewest that lead to a recommendation about absences.
 */
const missed = ['1', '2', '3'];
test.each([
  ['misses classes, and lacks a number', { 'missed-days': missed, 'no-contact': ['0 people linked'] }, 0],
  ['only lacks a number', { 'no-contact': ['0 people linked'] }, 1],
  ['has nothing open', {}, 2],
])('who %s stands in the right group of the list', (_, signs, group) => {
  // None of these is decided, so whatever is recommended is open. A missing number alone gives
  // group 1, and together with absences group 0.
  expect(groupOf(recommendationsFor(signs), '2026-10-06')).toBe(group);
});

test('whose absences are decided on stays in place while the missing number waits', () => {
  // Recommendations come in the order in which the rules are declared, absences before the missing
  // number, whatever the order of the signs.
  const [absences, number] = recommendationsFor({ 'missed-days': missed, 'no-contact': ['0 people linked'] });
  const decision = { status: 'approved', defer_until: null } as const;
  // The approved absences are closed, but the number is still open, so the learner isn't in group
  // 2. As the list holds more than the missing number, the result is 0 and not 1.
  const known = [{ ...absences, decision }, number] as SupportRecommendation[];
  expect(groupOf(known, '2026-10-06')).toBe(0);
});
