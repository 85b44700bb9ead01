import { expect, test } from 'vitest';
import { printClockTime } from './printClockTime';

test('a printed time is safe HTML', () => {
  expect(printClockTime('13:05:00')).toBe('1:05 PM');
  expect(printClockTime('7:<b')).toBe('7:&lt;b AM');
  expect(printClockTime('<i>noon')).toBe('&lt;i&gt;noon');
  expect(printClockTime('')).toBe('—');
});
