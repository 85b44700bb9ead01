/*
 * Checks how raw replies of the family service become records, without a page or a server. Small
 * builders produce a reply that is accepted, and each test changes one part of it, so a refusal
 * can be traced to that change. The tests separate two outcomes: a single entry that is dropped,
 * and a whole reply that is thrown out with a message for the parent.
 */
import { expect, test } from 'vitest';
import { normalizeChildrenDirectory, normalizeReadingProgress } from './readReplies';

const year = { id: 2, label: '2026-2027', is_current: 1 };
const period = { id: 4, type: 'pre', label: 'Pretest' };
/**
 * Deliberately untidy: the id is text, the name holds a line break, the grade stands in loose
 * fields and the level is written with a hyphen. All of it has to be read all the same.
 */
const child = {
  id: '7',
  display_name: 'Juan \n Dela Cruz',
  sex: 'm',
  relationship: 'Parent',
  school: { id: 1, name: 'Maliwanag' },
  grade_id: 1,
  grade_name: 'Grade 7',
  grade_level: 7,
  section: { id: 12, name: 'Sampaguita' },
  reading_status: 'available',
  latest: { tambel: { level: 'Story-comprehension', period, assessed_at: '2026-06-15T08:00:00+08:00' } },
};
/**
 * Changes replace whole top-level fields, they are not merged into them.
 */
const directory = (changes = {}) => ({
  data: { school_year: year, school_years: [year], children: [child], ...changes },
});

test('a child is read with its latest result', () => {
  const { children } = normalizeChildrenDirectory(directory());
  expect(children).toMatchObject([
    {
      displayName: 'Juan Dela Cruz',
      relationship: { value: 'parent', label: 'Parent' },
      grade: { level: 7 },
      latest: { tambel: { level: { rank: 6 }, assessedAt: '2026-06-15' }, philiri: null },
    },
  ]);
});

// In the last row the child is called unavailable yet has a Tambel result, so it is dropped. That
// leaves 0 children against a declared 1, and the count is what gets the reply refused.
test.each([
  ['an invalid school year', { school_year: { id: 0 } }],
  ['a school year outside its authorized options', { school_years: [] }],
  ['an inconsistent child directory', { summary: { children_count: 2 } }],
  [
    'an inconsistent child directory',
    { summary: { children_count: 1 }, children: [{ ...child, reading_status: 'unavailable' }] },
  ],
])('%s is refused', (what, changes) => {
  expect(() => normalizeChildrenDirectory(directory(changes))).toThrow(
    `The family service returned ${what}.`,
  );
});

const screening = { id: 1, period, language: 'Filipino', total_score: 30, score_band: 'Independent' };
const support = (id: number, date = '2026-09-01') => ({ id, date, component: 'Phonics' });
/**
 * The body lies two data levels deep here and one in the directory replies; both have to be
 * unwrapped.
 */
const progress = (changes = {}) =>
  normalizeReadingProgress({
    data: { data: { school_year: year, child, philiri_screenings: [screening], ...changes } },
  });

test('what can not be read is left out, and the newest support comes first', () => {
  const { philiriScreenings, interventions } = progress({
    philiri_screenings: [
      screening,
      { ...screening, id: 2, total_score: 41 },
      { ...screening, id: 3, language: null },
    ],
    interventions: [support(1), support(2, '2026-02-30'), support(3, '2026-10-01'), support(4)],
  });
  // Of three screenings one stays: 41 exceeds the maximum of 40 that is assumed when none is
  // given, and the third has no language.
  expect(philiriScreenings.map(({ id, maximumScore }) => [id, maximumScore])).toEqual([[1, 40]]);
  // Support 2 falls out because 30 February does not exist. October comes before September, and of
  // the two on the same day the higher id goes first.
  expect(interventions.map(({ id }) => id)).toEqual([3, 4, 1]);
});

test('totals that do not fit are refused, and so are results of a child without any', () => {
  const text = 'The family service returned inconsistent reading-progress totals.';
  const many = Array.from({ length: 25 }, (_, index) => support(index + 1));
  // Without a declared count the cut to 20 passes; the next line declares 25, which no longer
  // matches the 20 kept.
  expect(progress({ interventions: many }).interventions).toHaveLength(20);
  expect(() => progress({ interventions: many, summary: { intervention_count: 25 } })).toThrow(text);
  // Without latest results the closed child is consistent in itself, so what gets refused is the
  // screening that still comes with it.
  const closed = { ...child, reading_status: 'unavailable', latest: null };
  expect(() => progress({ child: closed })).toThrow(text);
});
