import { expect, test } from 'vitest';
import type { SupportRecommendation } from '../../../../src/support/governance/learner-support/records.ts';
import { isOpen, recommendationsFor } from './rules.ts';

const decided = (decision?: SupportRecommendation['decision']) => {
  const [found] = recommendationsFor({ 'missed-days': ['1', '2', '3', '4', '5'] });
  return { ...(found as SupportRecommendation), ...(decision && { decision }) };
};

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
