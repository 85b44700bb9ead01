/*
 * Checks how a walk shrinks and how its path reads, starting from two filled walks, one signed in
 * and one registering. Titles are compared as they stand in the catalogue, so renaming one there
 * breaks the expectations here.
 */
import { expect, test } from 'vitest';
import { choose, pathOf, removeLast, type Walk } from './walk';

const atSecondStep: Walk = {
  entry: 'login',
  login: 'success',
  role: 'health',
  area: 'family-health',
  module: 'health-medicines',
  step: 1,
};

test('taking back goes from the last step to the start, one choice at a time', () => {
  const left: string[] = [];
  // Ends only when no key is left, so it relies on removeLast omitting keys instead of setting
  // them to undefined.
  for (let walk = atSecondStep; Object.keys(walk).length > 0; ) {
    // Step 1 first goes to 0, and 0 then to no step.
    walk = removeLast(walk);
    left.push(`${pathOf(walk).at(-1)} ${walk.step ?? ''}`.trim());
  }
  expect(left).toEqual([
    'Medicines 0',
    'Medicines',
    'Family & Health',
    'Health Personnel',
    'Authenticated',
    'Sign in',
    'Start',
  ]);
});

const registering: Walk = {
  entry: 'register',
  registration: 'student',
  validation: 'valid',
  review: 'approved',
};

// Since choose returns a new object, the rows can share the two walks.
test.each<[string, Walk, Walk]>([
  [
    'another role closes the open module',
    choose(atSecondStep, 'role', 'student'),
    { entry: 'login', login: 'success', role: 'student' },
  ],
  [
    'the chosen area again folds it',
    choose(atSecondStep, 'area', 'family-health'),
    {
      entry: 'login',
      login: 'success',
      role: 'health',
      area: 'family-health',
    },
  ],
  [
    'a corrected registration is checked anew',
    choose(registering, 'validation'),
    {
      entry: 'register',
      registration: 'student',
    },
  ],
  ['signing in leaves the registration behind', choose(registering, 'entry', 'login'), { entry: 'login' }],
])('%s', (_what, walk, expected) => expect(walk).toEqual(expected));

test('the path names every decision of a registration', () => {
  expect(pathOf(registering)).toEqual(['Start', 'Register', 'Student registration', 'Validated', 'Approved']);
});
