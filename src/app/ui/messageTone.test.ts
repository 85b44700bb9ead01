/*
 * Checks the tone of whole sentences and of none at all; "successfully" and "errors" stay neutral,
 * because a listed word counts only when it stands alone.
 */
import { expect, test } from 'vitest';
import { messageTone } from './messageTone';

test.each([
  ['Health settings saved.', 'success'],
  ['Attendance encrypted on this device and queued for synchronization.', 'success'],
  ['Medicine details could not be saved.', 'error'],
  ['SAVE FAILED', 'error'],
  ['Select a section before downloading.', 'warning'],
  ['Password reset successfully.', 'info'],
  ['No errors found', 'info'],
  ['', 'info'],
  [undefined, 'info'],
])('%j is meant as %s', (text, tone) => {
  expect(messageTone(text)).toBe(tone);
});
