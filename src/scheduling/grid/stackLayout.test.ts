/*
 * Checks which layout a group of classes gets and where each card stands in it. Short class tuples
 * go through the real `buildProgramGrid`, so a change to the grouping can fail these tests as well
 * as one to the layout.
 */
import { expect, test } from 'vitest';
import type { ScheduleEntry } from '../programEntries';
import { buildProgramGrid } from '../programGrid';
import { cardStyle, type StackLayout, stackLayout } from './stackLayout';

type Class = [times: string, category: string, isAsync?: boolean];

function stackOf(classes: Class[]) {
  const entries = classes.map(([times, category, is_async], id): ScheduleEntry => {
    const [time_start = '', time_end = ''] = times.split('-');
    return { id, day: 'Monday', time_start, time_end, subject: { id, category }, is_async };
  });
  // Only the first group is returned, so classes that the grid puts into separate groups would
  // drop out of a test unnoticed.
  const [group] = buildProgramGrid(entries).groups;
  if (!group) throw new Error('No stack');
  return group;
}

const regular: Class = ['08:00-09:00', 'Core'];
const tvl: Class = ['08:00-09:00', 'TVL'];

test.each<[StackLayout, boolean, Class[]]>([
  ['single', false, [tvl]],
  ['columns', false, [regular, ['08:00-10:00', 'Core']]],
  ['tower', false, [regular, tvl]],
  ['minutes', false, [regular, ['08:00-10:00', 'TVL']]],
  ['columns', true, [regular, tvl]],
  ['columns', true, [regular, ['08:00-10:00', 'TVL']]],
  ['shares', true, [regular, ['08:00-10:00', 'Core', true]]],
])('lays a stack out as %s (teacher view: %s)', (layout, teacherView, classes) => {
  expect(stackLayout(stackOf(classes), teacherView)).toBe(layout);
});

// The stack runs from 08:00 to 10:00, so the second card starts 30 of 120 minutes in: top 25%, and
// minute 31 because counting starts at 1. Its 90 minutes give a height of 75%.
test('a card stands at its own time in the stack', () => {
  const stack = stackOf([regular, ['08:30-10:00', 'TVL']]);
  const styles = stack.entries.map((entry, index) => cardStyle(stack, entry, index));
  expect(styles).toMatchObject([
    {
      '--card-minute': 1,
      '--card-minutes': 60,
      '--card-left': '0%',
      '--card-top': '0%',
      '--card-height': '50%',
    },
    {
      '--card-minute': 31,
      '--card-minutes': 90,
      '--card-left': '50%',
      '--card-top': '25%',
      '--card-height': '75%',
    },
  ]);
});
