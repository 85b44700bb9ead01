/*
 * Pins down the rules that turn a request into a first inspection, an inspection into a request
 * body, and a request's standing into the steps on offer. Most cases start from uninspected, whose
 * condition is 'good', and compare whole objects, so an extra or missing tick fails them too. The
 * checklist cases matter most when ticksAfter changes, because they fix how ticks made by hand
 * survive a change of condition.
 */
import { expect, test } from 'vitest';
import { workflowSteps } from './actions';
import {
  borrowerReport,
  bulkBody,
  bulkReturnConditions,
  firstInspection,
  returnConditions,
  singleBody,
  uninspected,
  withCondition,
} from './inspection';
import { workflowTexts } from './texts';

/**
 * The ticks that 'good' starts with; the expected values below build on them.
 */
const { condition_checklist } = uninspected;

test('a release starts from how the item came back last, a return from what the borrower reports', () => {
  // Both fields are set so that the test shows which one wins: a release prefers the suggestion, a
  // return ignores it.
  const record = { id: 4, suggested_release_condition: 'fair', return_request_condition: 'poor' } as const;
  expect(firstInspection({ kind: 'release', record }).condition).toBe('fair');
  expect(firstInspection({ kind: 'return', record }).condition).toBe('poor');
  expect(firstInspection({ kind: 'return', record: { id: 4 } }).condition).toBe('good');
  // A rejected report is disregarded, so the return falls back to 'good' instead of opening at
  // 'lost'.
  const sentBack = { id: 4, return_request_condition: 'lost', return_request_status: 'rejected' } as const;
  expect(firstInspection({ kind: 'return', record: sentBack }).condition).toBe('good');
});

test('the boxes fit the condition until somebody has ticked otherwise', () => {
  const record = { id: 4, return_request_condition: 'damaged', return_request_remarks: 'Cracked' } as const;
  const broken = firstInspection({ kind: 'return', record });
  expect(broken.condition_checklist).toEqual({ damaged: true });
  expect(borrowerReport(record)).toBe('Damaged · Cracked');
  // Untouched ticks are swapped for those of 'good'. Equality with uninspected also shows that the
  // borrower's remarks aren't copied into the custodian's.
  expect(withCondition(broken, 'good')).toEqual(uninspected);
  // 'damaged' starts with a single tick, so the added functional one counts as made by hand, and
  // the boxes stay as they are when the condition becomes 'poor'.
  const looked = { ...broken, condition_checklist: { damaged: true, functional: true } };
  expect(withCondition(looked, 'poor')).toEqual({ ...looked, condition: 'poor' });
});

// Each row gives the condition before, the ticks changed by hand, the condition after and the
// ticks expected. From 'good' to 'damaged' with scratched added, the ticks of 'good' go and
// scratched alone stays. With damaged ticked and 'fair' chosen, good and functional go, but
// complete_accessories stays.
test.each([
  ['good', { scratched: true }, 'fair', { ...condition_checklist, scratched: true }],
  ['good', { scratched: true }, 'damaged', { scratched: true }],
  ['good', { damaged: true }, 'damaged', { damaged: true }],
  ['good', { damaged: true }, 'fair', { complete_accessories: true, damaged: true }],
  ['good', { missing_accessory: true }, 'fair', { good: true, functional: true, missing_accessory: true }],
  ['good', { functional: false }, 'fair', { good: true, complete_accessories: true }],
  // Ticked and unticked again.
  ['good', { scratched: false }, 'damaged', { damaged: true }],
] as const)('from %s with %j by hand to %s: %j', (condition, byHand, next, expected) => {
  // The changes by hand are laid over the full ticks of 'good', so a false in the row stands for a
  // box that was unticked.
  const ticked = { ...uninspected, condition, condition_checklist: { ...condition_checklist, ...byHand } };
  expect(withCondition(ticked, next).condition_checklist).toEqual(expected);
});

// Moving through the choices, as with arrow keys, must end where a direct choice would. In the
// second case 'fair' drops good and functional because of the damaged tick, and going back to
// 'good' has to restore both.
test('a condition that is only passed by takes no tick away', () => {
  const ticked = { ...uninspected, condition_checklist: { ...condition_checklist, scratched: true } };
  expect(withCondition(withCondition(ticked, 'poor'), 'fair')).toEqual(withCondition(ticked, 'fair'));
  const broken = { ...uninspected, condition_checklist: { ...condition_checklist, damaged: true } };
  expect(withCondition(withCondition(broken, 'fair'), 'good')).toEqual(broken);
});

test('a single item can be lost, many at once can’t', () => {
  const offered = (choices: readonly { value: string }[]) => choices.map(({ value }) => value);
  expect(offered(returnConditions('good'))).toEqual(['good', 'fair', 'poor', 'damaged', 'lost']);
  expect(offered(bulkReturnConditions)).toEqual(['good', 'fair', 'poor', 'damaged']);
  // The text is worked out from the body that is sent, so 'lost' has to arrive there as
  // return_condition.
  const lost = singleBody('return', { ...uninspected, condition: 'lost' });
  expect(workflowTexts('return', 4, lost).sent.text).toContain('stock was not restored');
});

test('each action sends the condition under the name that its desk reads', () => {
  const inspection = { ...uninspected, remarks: 'Seen' };
  const common = { remarks: 'Seen', condition_checklist };
  expect(singleBody('release', inspection)).toEqual({ ...common, release_condition: 'good' });
  expect(singleBody('return', inspection)).toEqual({ ...common, return_condition: 'good' });
  // A rejected return carries the reason alone; toEqual would fail if condition or checklist came
  // along.
  expect(singleBody('reject', inspection)).toEqual({ remarks: 'Seen' });
  expect(bulkBody('release', inspection)).toEqual({ ...common, release_condition: 'good' });
  // bulkBody singles out 'release', so the other bulk actions, this one included, use
  // return_condition.
  expect(bulkBody('discard_release', inspection)).toEqual({ ...common, return_condition: 'good' });
});

// The order of the kinds counts, as it is the order of the steps returned. The last row repeats
// the standing of the first under another mode and gets no steps.
test.each([
  ['releases', { approval_status: 'approved', release_status: 'pending' }, ['discard', 'release']],
  ['releases', { approval_status: 'approved', release_status: 'released' }, []],
  ['returns', { return_status: 'overdue' }, ['return']],
  ['returns', { return_status: 'active', return_request_status: 'pending' }, ['reject', 'return']],
  ['returns', { return_status: 'returned' }, []],
  ['requests', { approval_status: 'approved', release_status: 'pending' }, []],
] as const)('%s offer for %j: %j', (mode, standing, kinds) => {
  expect(workflowSteps(mode, { id: 1, ...standing }).map(({ kind }) => kind)).toEqual(kinds);
});
