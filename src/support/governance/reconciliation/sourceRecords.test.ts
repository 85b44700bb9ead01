/*
 * Checks that withAuthoritative empties the second choice when both are the same record and keeps
 * it otherwise.
 */
import { expect, it } from 'vitest';
import { withAuthoritative } from './sourceRecords';

it('never keeps the record that is right as the one to reject', () => {
  expect(withAuthoritative('2', { secondary_record_id: '2' }).secondary_record_id).toBe('');
  expect(withAuthoritative('2', { secondary_record_id: '3' }).secondary_record_id).toBe('3');
});
