/*
 * Checks the rules of the register without rendering anything: which mode a reader gets, which
 * records the filters leave, what a metric holds and how times are worded. The filter and metric
 * tests share three small reports.
 */
import { expect, test } from 'vitest';
import type { AnecdotalRecordView } from '../records';
import { matchingRecords, metricsOf, modeOf, noFilters, timeOf } from './registerRules';

const nobody = {
  isStudent: false,
  isFamily: false,
  isGuidance: false,
  canViewAdviser: false,
  canViewTeacher: false,
};

// Several rows set two flags at once, to pin down which of them wins.
test.each([
  [{ isStudent: true, canViewTeacher: true }, 'student'],
  [{ isFamily: true }, 'parent'],
  [{ isGuidance: true, canViewAdviser: true }, 'guidance'],
  [{ canViewAdviser: true, canViewTeacher: true }, 'adviser'],
  [{ canViewTeacher: true }, 'teacher'],
  [{}, 'management'],
])('%o reads as %s', (flags, mode) => {
  expect(modeOf({ ...nobody, ...flags })).toBe(mode);
});

const record = (id: number, given: Partial<AnecdotalRecordView>): AnecdotalRecordView => ({
  raw: {},
  id,
  learners: [],
  teacher: '',
  status: 'pending',
  severity: 'minor',
  ...given,
});
/**
 * Each report differs where a filter looks: the first has a clock time and an accented name, the
 * second a longer status that begins with `pending`, and the third no time at all.
 */
const reports = [
  record(1, { occurredAt: '2026-10-05T09:30', grade: 7, section: 'Rosal', learners: ['Ana Peña'] }),
  record(2, { occurredAt: '2026-09-01', grade: 10, status: 'pending_review', severity: 'major' }),
  record(3, { status: 'resolved', category: 'Fighting' }),
];

// `pending` also finds `pending_review`, `pena` finds `Peña`, and the last day of a span belongs
// to it, whatever the clock time.
test.each([
  [{}, [1, 2, 3]],
  [{ status: 'pending' }, [1, 2]],
  [{ severity: 'major' }, [2]],
  [{ grade: '7', section: 'Rosal' }, [1]],
  [{ q: 'pena' }, [1]],
  [{ date_from: '2026-09-02' }, [1]],
  // What has no time lies in no span.
  [{ date_to: '2026-10-05' }, [1, 2]],
])('%o leaves the records %j', (filters, ids) => {
  expect(matchingRecords(reports, { ...noFilters, ...filters }).map(({ id }) => id)).toEqual(ids);
});

// The summary gives no total, so the first figure is the number of reports, 3. It does give 40
// pending, and that figure stands although a single loaded record has this status.
test('a figure opens exactly the records that it names', () => {
  const [all, pending] = metricsOf({ reports, summary: { pending: 40 } });
  expect(all?.value).toBe(3);
  expect([pending?.value, pending?.records.map(({ id }) => id)]).toEqual([40, [1]]);
});

// A time without a zone is shown as written. The one ending in `Z` is converted, eight hours
// ahead, which moves it to the next day.
test.each([
  [{ occurredAt: '2026-10-05T09:30' }, 'Oct 5, 2026, 9:30 AM'],
  [{ occurredAt: '2026-10-05' }, 'Oct 5, 2026'],
  [{ receivedAt: '2026-10-05T17:30:00.000Z' }, 'Oct 6, 2026, 1:30 AM'],
  [{}, ''],
])('%o was at %s', (given, text) => {
  expect(timeOf(record(1, given))).toBe(text);
});
