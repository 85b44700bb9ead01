/*
 * Pins down the rules for arranging learners into pairs and groups: who can be put together, what
 * copying an earlier task's groups keeps, what stops a save and what counts as a change. The
 * functions under test return a new arrangement, or a string that tells the teacher what is wrong.
 * The tests therefore tick learners with one helper, unwrap successes with another and compare
 * refusals word for word.
 */
import { expect, test } from 'vitest';
import type { GroupTemplate } from '../../types';
import {
  type Arrangement,
  arrangementFields,
  isRearranged,
  noArrangement,
  withGroupsOf,
  withMembers,
  withMode,
  withNewGroup,
  withSelection,
} from './arrangement';

const pairs: Arrangement = { ...noArrangement, mode: 'pair' };
const groups: Arrangement = { ...noArrangement, mode: 'group', groupLimit: '3' };
/**
 * Ticks the learners one after another, starting from the given arrangement. The order is kept, so
 * 3 and then 1 end up as [3, 1].
 */
const picking = (now: Arrangement, ...learners: number[]) => learners.reduce(withSelection, now);
/**
 * Turns a refusal into a failed test that shows its text, and narrows the type for what follows.
 */
const made = (next: Arrangement | string): Arrangement => {
  if (typeof next === 'string') throw new Error(next);
  return next;
};

test('pairs are made of exactly two, groups of two up to the limit', () => {
  const first = made(withNewGroup(picking(pairs, 3, 1)));
  // Forming a pair also unticks its learners, so the next pair starts with an empty selection.
  expect(first).toMatchObject({ groups: [{ name: 'Pair 1', student_ids: [3, 1] }], selected: [] });
  expect(withNewGroup(picking(pairs, 3))).toBe('Select exactly two learners for each pair.');
  expect(withNewGroup(picking(groups, 1, 2, 3, 4))).toBe('Select 2 to 3 learners for each group.');
  // Another mode has other size rules; the groups made so far are dropped and not converted.
  expect(withMode(first, 'group').groups).toEqual([]);
});

test('only who is still free joins a group, as long as it has room', () => {
  const formed = made(withNewGroup(picking(groups, 1, 2)));
  // Learner 1 is already in the group, so ticking 1 leaves nobody free to add.
  expect(withMembers(picking(formed, 1), 0)).toBe('Select one or more unassigned learners to add.');
  // Two members and two ticked make 4, over the limit of 3. Nobody is added then, not even the one
  // who would still fit.
  expect(withMembers(picking(formed, 3, 4), 0)).toBe('Group 1 can have at most 3 learners.');
  expect(made(withMembers(picking(formed, 3), 0)).groups[0]?.student_ids).toEqual([1, 2, 3]);
});

/**
 * Ids 1 to 60. The tests below use 97 to 99 for learners who are not on it.
 */
const roster = Array.from({ length: 60 }, (_, index) => ({ id: index + 1, name: `Learner ${index + 1}` }));
const template = (student_ids: number[][], fields: Partial<GroupTemplate> = {}): GroupTemplate => ({
  item_id: 9,
  title: 'Diorama',
  period: 1,
  assignment_mode: 'group',
  group_size_limit: 8,
  assignment_groups: student_ids.map((ids, index) => ({ name: `Team ${index + 1}`, student_ids: ids })),
  ...fields,
});

test('copied groups hold each learner once, and nobody who has left', () => {
  const left = {
    id: 97,
    name: 'Learner 97',
    exit_type: 'transferred_out',
    attendance_end_date: '2026-06-19',
  };
  // 99 and 98 are not on the roster, 97 has left, and 2 already has a place in Team 1. That leaves
  // [1, 2] and [3]; Team 3 ends up empty and is not copied. The mode and the limit come from the
  // template, not from the pairs it started with.
  const copied = made(withGroupsOf(pairs, template([[1, 2, 99], [2, 3, 97], [98]]), [...roster, left]));
  expect(copied).toMatchObject({ mode: 'group', groupLimit: '8' });
  expect(copied.groups).toEqual([
    { name: 'Team 1', student_ids: [1, 2] },
    { name: 'Team 2', student_ids: [3] },
  ]);
  // Copying accepts a team that has shrunk to one learner; only saving refuses it, so the teacher
  // can fill it up first.
  expect(arrangementFields(copied)).toBe('Team 2 must contain 2 to 8 learners.');
  expect(withGroupsOf(pairs, template([[98]]), roster)).toMatch(/^None of the learners/);
  expect(withGroupsOf(pairs, undefined, roster)).toBe('Choose a previous performance activity first.');
});

test.each([
  ['the largest group', template([roster.slice(0, 12).map(({ id }) => id)]), '12'],
  ['at most 50', template([[1, 2]], { group_size_limit: 60 }), '50'],
])('the limit of copied groups has room for %s', (_case, source, limit) => {
  // The template's limit is 8 by default, but a copied group of 12 raises it to 12. A limit of 60
  // is cut to 50.
  expect(made(withGroupsOf(groups, source, roster)).groupLimit).toBe(limit);
});

test.each<[string, Arrangement, string]>([
  ['without groups', groups, 'Create at least one pair or group before saving this performance task.'],
  [
    'with half a pair',
    { ...pairs, groups: [{ name: '', student_ids: [1] }] },
    'Each pair must contain exactly two learners.',
  ],
  [
    'with a learner in two groups',
    { ...groups, groups: [1, 2].map((id) => ({ name: 'Team', student_ids: [id, 3] })) },
    'A learner can belong to only one pair or group in this activity.',
  ],
  [
    'with learners who are ticked, but in no group',
    { ...groups, groups: [{ name: 'Team', student_ids: [1, 2] }], selected: [3] },
    'Some learners are ticked, but in no group. Put them in one, or untick them.',
  ],
])('a task %s is refused', (_case, arrangement, problem) => {
  // Each row breaks one rule. In the third, the groups are [1, 3] and [2, 3]: both sizes are
  // allowed, so only learner 3, who is in both, is the reason.
  expect(arrangementFields(arrangement)).toBe(problem);
});

test('another name is another arrangement, another order is not', () => {
  const item = (name: string, student_ids: number[]) => ({
    assignment_mode: 'pair' as const,
    assignment_groups: [{ name, student_ids }],
  });
  // Neither the space after the name nor the order of the two learners counts as a change.
  expect(isRearranged(item('Pair 1', [1, 2]), item('Pair 1 ', [2, 1]))).toBe(false);
  expect(isRearranged(item('Pair 1', [1, 2]), item('Pair A', [1, 2]))).toBe(true);
  // An item without a mode and with an empty list equals an individual one that has no list at
  // all.
  expect(isRearranged({ assignment_groups: [] }, { assignment_mode: 'individual' })).toBe(false);
});
