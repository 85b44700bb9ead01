/*
 * Checks the pure rules behind the learner's page: reporting months, attendance findings,
 * grouping, badges and completeness. Records are built by hand with only the fields that a rule
 * reads, and "today" is passed in, so no test depends on a server or on the clock.
 */
import { expect, test } from 'vitest';
import type { DataQualityFinding } from '@/support/api';
import { learnerCompletion } from '../learnerCompletion';
import { badgesOf } from './badges';
import { attendanceFindingsOf, evidenceStrength, findingDate } from './findings';
import { attendanceMonths } from './months';
import { groupAudit, groupInventory } from './recordGroups';
import type { ProfileLearner } from './records';
import { labelFromKey } from './texts';

// With today in November 2026, June to November makes 6 months, although the window runs to March.
// A window that starts in December is still empty, and one from November 2024 stops after 18
// months, at April 2026. A text that isn't a month gives none, and a window without bounds gives
// the present month alone.
test.each([
  ['2026-06', '2027-03', 6, '2026-11'],
  ['2026-12', '2027-03', 0, undefined],
  ['2024-11', '2026-10', 18, '2026-04'],
  ['June 2026', '2027-03', 0, undefined],
  [null, null, 1, '2026-11'],
])('of the reporting window %s to %s, November has %i months', (min_month, max_month, count, last) => {
  const months = attendanceMonths({ min_month, max_month }, '2026-11-04');
  expect([months.length, months.at(-1)]).toEqual([count, last]);
});

/**
 * The cast permits a finding with just the two fields that the filter looks at.
 */
const finding = (path: string, category = 'attendance') => ({ path, category }) as DataQualityFinding;

// The learner may be named in the path or in the query. "/students/55" guards against matching 5
// as a mere prefix, and section_id=5 against taking another parameter for the learner.
test.each([
  ['/students/5?date=2026-09-14', true, '2026-09-14'],
  ['/attendance?student=5&date=soon', true, null],
  ['/students/55', false, null],
  ['/attendance?section_id=5', false, null],
])('a finding at %s is about learner 5: %s, and about the day %s', (path, isOwn, date) => {
  // The second finding has the same path but the category "health", so at most one of the two may
  // remain.
  expect(attendanceFindingsOf([finding(path), finding(path, 'health')], 5)).toHaveLength(isOwn ? 1 : 0);
  expect(findingDate({ path })).toBe(date);
});

test('what a finding doesn’t say of its evidence is unknown, and nothing is nothing', () => {
  expect(evidenceStrength({})).toBe('— / —');
  const explainability = { confidence_percent: 0, completeness_percent: 40 };
  expect(evidenceStrength({ explainability })).toBe('0% / 40%');
});

// The entry of 10 September comes after that of 20 September to show that an older one doesn't
// lower the group's latest.
test('audit entries stand under their action, the latest first, each actor and source once', () => {
  const entry = { id: 1, action: 'grade_update', username: 'reyes', created_at: '2026-09-01' };
  const groups = groupAudit([
    entry,
    { ...entry, created_at: '2026-09-20', client_source: 'web' },
    { ...entry, created_at: '2026-09-10' },
    { id: 4, created_at: '2026-09-21' },
  ]);
  // The entry without an action falls under "system_activity" and stands first, as its date, 21
  // September, is the newest.
  expect(groups.map(({ action, entries }) => [labelFromKey(action), entries.length])).toEqual([
    ['System Activity', 1],
    ['Grade Update', 3],
  ]);
  expect(groups[1]).toMatchObject({ latest: '2026-09-20', actors: ['reyes'], sources: ['api', 'web'] });
});

// Both drill records have the id 1, so they must be joined by item and location and not by their
// own id.
test('a transaction and a loan of one item at one place belong together', () => {
  const drill = { item_id: 7, location_id: 2, item_name: 'Drill', location_name: 'Workshop' };
  const groups = groupInventory([
    { ...drill, id: 1, status: 'returned', created_at: '2026-09-01' },
    { ...drill, id: 1, return_status: 'overdue', borrow_time: '2026-09-05' },
    { id: 3 },
  ]);
  // Only the overdue loan counts as active, and its borrow_time supplies the latest date because
  // it has no created_at. The bare record gets the placeholder names and, having no date, comes
  // last.
  expect(groups).toMatchObject([
    { item_name: 'Drill', latest: '2026-09-05', active: 1, entries: [{ id: 1 }, { id: 1 }] },
    { item_name: 'Inventory item', location_name: '—', active: 0 },
  ]);
});

test('a class office that is listed twice is one badge', () => {
  const learner = {
    family_profile_badge: true,
    leadership_badges: {
      sslg_officers: [{ position: 'vice_president' }],
      class_officers: [{ position: 'President' }, { position: 'secretary' }, { position: 'president' }],
    },
    pta_badges: [{ type: 'GPTA', position: 'Auditor' }],
  } as ProfileLearner;
  expect(badgesOf(learner).map(({ text }) => text)).toEqual([
    'Family profile complete',
    'SSLG Vice President',
    'Class President',
    'Class Secretary',
    'GPTA family · Auditor',
  ]);
});

// A key that is absent means the reader may not see the detail, while a key holding null means
// that it is visible but empty. Only the second is missing.
test('what the reader may not know doesn’t count as missing', () => {
  const known = { id: 1, lrn: '1', firstname: 'Ana', lastname: 'Reyes' };
  const labels = (learner: ProfileLearner) =>
    learnerCompletion(learner)
      .filter(({ value, visible }) => !value && visible !== false)
      .map(({ label }) => label);
  expect(labels(known)).not.toContain('birthdate');
  expect(labels({ ...known, birthdate: null })).toContain('birthdate');
});
