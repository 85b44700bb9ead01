/*
 * Checks how subjects are joined with the scoped ones, filtered, searched and put into words, on
 * small records that one helper builds.
 */
import { expect, test } from 'vitest';
import { type BrowsedSubject, found, ofCurriculum, subjectFacts, termsText, withScope } from './subjectRows';

/**
 * The given fields come last and win over the defaults, so a test names just what matters to it.
 */
const subject = (fields: object): BrowsedSubject => ({ id: 1, name: 'Biology', code: 'BIO', ...fields });

test('a subject is found by its curriculum, however that is written, and by any of its words', () => {
  // 'K12 ' differs from the filter's key in case and by a space at its end, and has to match all
  // the same.
  const all = [subject({ curriculum: 'K12 ' }), subject({ id: 2, curriculum: 'sshs', subject_type: 'core' })];
  expect(ofCurriculum(all, 'k12')).toEqual([all[0]]);
  expect(ofCurriculum(all, 'all')).toHaveLength(2);
  expect(found(all, ' CORE ')).toEqual([all[1]]);
});

// The searches hit different texts: the worded grade, the category that is stored with an
// underscore, and words of the grade and the name together.
test.each(['Grade 7', 'learning area', '7 araling'])(
  'a subject is found by "%s", as its card says',
  (search) => {
    const wanted = subject({ name: 'Araling Panlipunan', category: 'learning_area', grade_level: 7 });
    expect(found([subject({ grade_level: 8 }), wanted], search)).toEqual([wanted]);
  },
);

test('what is stored holds against what the start page knew before', () => {
  // The ids are equal and the names differ: the stored name has to win, while the sections come
  // from the scoped entry.
  const scoped = [{ id: 1, name: 'Old name', sections: ['Narra'], teachers: [] }];
  expect(withScope([subject({})], scoped)).toMatchObject([{ name: 'Biology', sections: ['Narra'] }]);
});

test.each([
  [[1, 2], 'Term 1, Term 2', 'Term 1 · Term 2'],
  [[], 'All terms', 'All'],
])('terms %j', (offered_terms, long, short) => {
  // An empty list counts like a missing one and gives the word for all terms, not an empty text.
  expect(termsText(subject({ offered_terms }))).toBe(long);
  expect(termsText(subject({ offered_terms }), { between: ' · ', none: 'All' })).toBe(short);
});

test('a subject without a grade names its part of the school', () => {
  expect(subjectFacts(subject({ level_group: 'shs' }))[0]).toEqual(['Grade level', 'SHS']);
});
