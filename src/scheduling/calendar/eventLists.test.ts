/*
 * Checks which events each count selects, with the class-day mark given as 1, as false and not at
 * all.
 */
import { expect, test } from 'vitest';
import { countedEvents } from './eventLists';

/**
 * Event 3 has no mark and so counts as one without classes.
 */
const events = [
  { id: 1, event_date: '2026-08-03', title: 'Fair', event_type: 'activity', is_class_day: 1 },
  { id: 2, event_date: '2026-08-04', title: 'Storm', event_type: 'suspension', is_class_day: false },
  { id: 3, event_date: '2026-08-05', title: 'Strike', event_type: 'suspension' },
];

test.each([
  ['events', [1, 2, 3]],
  ['class_days', [1]],
  ['holidays', [2, 3]],
])('behind the count of %s stand the events %j', (name, ids) => {
  expect(countedEvents(events, name).map(({ id }) => id)).toEqual(ids);
});
