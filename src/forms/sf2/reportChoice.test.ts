/*
 * Pins down how an address becomes a section, month and term, and how a change to that choice
 * travels back through the address. The clock is fixed for each test, because an address without a
 * month depends on the present one. The same set of options serves all tests, some of which
 * override a field of it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { addressOf, changeChoice, chooseReport, type ReportAddress } from './reportChoice';

let restoreClock = () => {};
beforeEach(() => {
  // Already October in Manila, still September in UTC.
  restoreClock = setClock(() => new Date('2026-09-30T17:00:00Z'));
});
afterEach(() => restoreClock());

/**
 * September has days of both term 1 and term 2, while the other months touch at most one term. The
 * cases about "all" depend on that overlap.
 */
const options = {
  sections: [
    { id: 11, name: 'Narra' },
    { id: 12, name: 'Diamante' },
  ],
  terms: [
    { id: 1, start: '2026-06-08', end: '2026-09-11' },
    { id: 2, start: '2026-09-14', end: '2026-12-18' },
    { id: 3, start: '2027-01-04', end: '2027-03-31' },
  ],
  reporting_window: { min_month: '2026-06', max_month: '2027-03' },
};

// Each row gives the address fields that are set and the expected section, month and term. For
// term 1 alone, October is clamped to the term's last month, 2026-09. As the address had no month,
// its term is then dropped, and September with two terms gives "all".
test.each<[string, Partial<ReportAddress>, unknown[]]>([
  ['nothing: the first section and the present month', {}, [11, '2026-10', '2']],
  ['a whole month of two terms', { section_id: '12', month: '2026-09', term: 'all' }, [12, '2026-09', 'all']],
  ['one of two terms', { month: '2026-09', term: '1' }, [11, '2026-09', '1']],
  ['a term alone that is over: its last month', { term: '1' }, [11, '2026-09', 'all']],
  ['a term alone that is to come: its first month', { term: '3' }, [11, '2027-01', '3']],
  ['no term: the whole month', { month: '2026-09' }, [11, '2026-09', 'all']],
  ['all terms of a month that has one', { month: '2026-08', term: 'all' }, [11, '2026-08', '1']],
  [
    'a month beyond the school year, a foreign section',
    { section_id: '99', month: '2028-01' },
    [11, '2027-03', '3'],
  ],
])('an address with %s', (_what, given, expected) => {
  const address = { section_id: '', month: '', term: '', cumulative: '', ...given };
  const { section, month, term } = chooseReport(address, options);
  expect([section, month, term]).toEqual(expected);
});

// A change of month empties the term, so September falls back to "all". A change of section leaves
// the term alone, so the "2" chosen for September survives the move to section 12.
test('another month is shown as a whole, another class in the same term', () => {
  const october = { section: 11, month: '2026-10', term: '2', cumulative: false };
  const shownAfter = (change: Parameters<typeof changeChoice>[1], choice = october) =>
    chooseReport(addressOf(changeChoice(choice, change)), options);
  const september = shownAfter({ month: '2026-09' });
  expect(september.term).toBe('all');
  const second = shownAfter({ term: '2' }, september);
  expect(shownAfter({ section: 12 }, second)).toMatchObject({ section: 12, month: '2026-09', term: '2' });
});

// Section 11 and term 2 of the address are both ignored for a learner. In October the term is "2"
// all the same, because it is the only one with days in that month.
test('a learner gets the own section and whole months, whatever the address says', () => {
  const own = { ...options, viewer_mode: 'self', self_section_id: 12 };
  const address = { section_id: '11', month: '2026-09', term: '2', cumulative: '' };
  expect(chooseReport(address, own)).toMatchObject({ section: 12, term: 'all' });
  expect(chooseReport({ ...address, month: '2026-10' }, own).term).toBe('2');
  expect(chooseReport(address, { ...options, sections: [] }).section).toBe(0);
});

// An empty section becomes the number 0, which matches no section, so the advised one is taken
// before the first of the list.
test('an adviser starts with the own class', () => {
  const address = { section_id: '', month: '', term: '', cumulative: '' };
  expect(chooseReport(address, options, [12]).section).toBe(12);
});
