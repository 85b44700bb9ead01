/*
 * Checks how an address becomes a selection and how a selection is written back. Most tests make
 * the round trip: `addressOf` yields a search text and a state, and `readSelection` must restore
 * the selection from the two together. Today's date is passed in, so a page can be written on one
 * day and read on the next.
 */
import { expect, test } from 'vitest';
import { addressOf, readSelection } from './selection';

/**
 * Section 7 comes first and is the one chosen when the address names none that is listed.
 * `current_term` stays 2 even in the tests set in January, where term 3 is expected from the
 * dates.
 */
const options = {
  current_term: 2,
  terms: [
    { id: 1, start: '2026-06-01', end: '2026-09-13' },
    { id: 2, start: '2026-09-14', end: '2026-12-18' },
    { id: 3, start: '2027-01-04', end: '2027-03-26' },
  ],
  sections: [7, 8].map((id) => ({ id, name: `Section ${id}` })),
};
const staff = { today: '2026-10-06', startsWithDay: false };
/**
 * Null state stands for a link that is opened fresh, with nothing written by the page.
 */
const at = (search: string, state: unknown = null) => ({ pathname: '/attendance', search, state });
const start = { section: 7, date: '2026-10-06', term: 2, period: '', view: 'day' };

// Each case lists only what differs from the default. 2026-09-10 falls in term 1, so the date
// alone changes the term. A day after today, a text that is no date and an unlisted section all
// fall back to the default.
test.each([
  ['nothing', '', {}],
  [
    'a past day of another section',
    '?section_id=8&date=2026-10-01&term=1',
    { section: 8, date: '2026-10-01', term: 1 },
  ],
  ['a past day alone', '?date=2026-09-10', { date: '2026-09-10', term: 1 }],
  ['a day to come', '?date=2026-10-07', {}],
  ['a date that is none', '?date=yesterday&term=two', {}],
  ['a section of someone else', '?section_id=99', {}],
  ['a view', '?view=month', { view: 'month' }],
  ['a period', '?class_schedule_id=12', { period: 'class:12' }],
  ['a learner', '?student=5', { view: 'calendar' }],
])('a link names %s', (_case, search, expected) => {
  expect(readSelection(at(search), options, staff)).toEqual({ ...start, ...expected });
});

test.each([
  ['a view', '?section_id=8', { view: 'week' }, { section: 8, view: 'week' }],
  ['a day of another term', '', { date: '2026-12-01' }, { date: '2026-12-01', term: 2 }],
  ['a term', '', { term: 2 }, { term: 2 }],
] as const)(
  'whoever chooses %s before the classes are known finds the class and term of all others',
  (_, link, change, expected) => {
    const viewer = { ...staff, today: '2027-01-05' };
    // Null options mean that sections and terms are not known yet. What was not chosen must stay
    // open in the address, so that the later reading can fill in section 7 and term 3.
    const early = { ...readSelection(at(link), null, viewer), ...change };
    const { search, state } = addressOf(link, early, viewer.today);
    const shown = { ...start, date: viewer.today, term: 3, ...expected };
    expect(readSelection(at(search, state), options, viewer)).toEqual(shown);
  },
);

test('starts learners with the day, and lets them move on', () => {
  const learner = { ...staff, startsWithDay: true };
  const linked = readSelection(at('?view=month'), options, learner);
  expect(linked.view).toBe('day');
  // The same `?view=month` is overruled on the first reading. Once the page has written its state,
  // the chosen week is kept.
  const { search, state } = addressOf('?view=month', { ...linked, view: 'week' }, staff.today);
  expect(readSelection(at(search, state), options, learner).view).toBe('week');
});

test('takes up what the page has written, also a term that is still to come and the chosen period', () => {
  const choice = { period: 'class:12', chosenAt: '08:20' };
  const chosen = { section: 8, date: '2027-01-04', term: 3, ...choice, view: 'day' } as const;
  const { search, state } = addressOf('?student=5&view=week&class_schedule_id=11', chosen, staff.today);
  // The view and the period leave the search text but are still restored below, so they travel in
  // the state. The unrelated `student` stays, and no longer forces the calendar.
  expect(search).toBe('?student=5&section_id=8&date=2027-01-04&term=3');
  expect(readSelection(at(search, state), options, staff)).toEqual(chosen);
});

// All three are written on 6 October and read on the 7th. A page that showed its own today moves
// on and drops the period. The day view also returns to section 7, while the week keeps section 8.
// The 5th was already past when written, so nothing changes.
test.each([
  [
    'the class of that day, which is over',
    '2026-10-06',
    'day',
    { section: 7, date: '2026-10-07', period: '' },
  ],
  ['its week', '2026-10-06', 'week', { date: '2026-10-07', period: '' }],
  ['a past day, chosen on purpose', '2026-10-05', 'day', {}],
] as const)('a page left open overnight showed %s', (_case, date, view, expected) => {
  const shown = { section: 8, date, term: 2, period: 'class:12', view } as const;
  const { search, state } = addressOf('', shown, '2026-10-06');
  const morning = { ...staff, today: '2026-10-07' };
  expect(readSelection(at(search, state), options, morning)).toEqual({ ...shown, ...expected });
});

test('the first morning of a term is in that term, whatever the page or the device kept of the last one', () => {
  const morning = { ...staff, today: '2027-01-04' };
  const first = { ...start, date: '2027-01-04', term: 3 };
  expect(readSelection(at(''), options, morning)).toEqual(first);
  // The last day of term 2, read on the first day of term 3: neither the old date nor the old term
  // may survive.
  const evening = { section: 7, date: '2026-12-18', term: 2, period: '', view: 'day' } as const;
  const { search, state } = addressOf('', evening, '2026-12-18');
  expect(readSelection(at(search, state), options, morning)).toEqual(first);
});
