/*
 * Checks when a local choice outlives a change in the stored assignments.
 */
import { expect, test } from 'vitest';
import { assignmentsWith, choose } from './choices';

test('a choice stands until someone else gives the position to another person', () => {
  const loaded = { president: '1', secretary: '2' };
  const moved = choose(choose({}, loaded, 'president', ''), loaded, 'treasurer', '1');
  expect(assignmentsWith(moved, loaded)).toEqual({ president: '', secretary: '2', treasurer: '1' });
  // President was vacated in place of 1 but is now held by 3, so that choice yields; treasurer is
  // still vacant in the store, so its choice stands.
  expect(assignmentsWith(moved, { president: '3', auditor: '2' })).toEqual({
    president: '3',
    auditor: '2',
    treasurer: '1',
  });
});
