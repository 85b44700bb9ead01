/*
 * Checks the edge of the list limit: 99 loans add no remark, exactly 100 do.
 */
import { expect, test } from 'vitest';
import { isFull, personSummary } from './personHistory';

const borrowed = (count: number) => ({ borrowing: Array.from({ length: count }, (_, id) => ({ id })) });

test.each([
  [99, false],
  [100, true],
])('with %i loans, page and paper say that there may be more: %s', (count, says) => {
  const profile = borrowed(count);
  expect(isFull(profile, 'borrowing')).toBe(says);
  // Joined to text, the pair can be compared by content and not by identity.
  const line = ['Only 100 are listed', 'Borrowing'];
  expect(personSummary(profile, null).meta?.some((one) => String(one) === String(line))).toBe(says);
});
