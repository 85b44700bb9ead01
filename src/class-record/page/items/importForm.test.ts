/*
 * Checks the rules of the import form without a page or a server: what a chosen examination
 * changes, how it is named, when the user is warned about its term, and what is sent or refused.
 * Most cases lay a few fields over `blank`.
 */
import { expect, test } from 'vitest';
import type { ClassRecord } from '../../types';
import { examChoice, type ImportForm, importOf, newImportForm, otherTermText, withExam } from './importForm';

/**
 * The date is fixed, as `newImportForm` would fill in the current day.
 */
const blank: ImportForm = { ...newImportForm(), date_given: '2026-09-09' };

// “not read” isn't valid JSON, so this passes only because a chosen examination skips the parsing
// of scores.
test('an examination is imported without a list of scores, and blank fields are left out', () => {
  const form = withExam(
    { ...blank, scores: 'not read', description: ' ' },
    { id: 4, title: null, max_grade: 60 },
  );
  // The round trip through JSON drops undefined fields, as sending does. That is why title,
  // description and time are absent here.
  expect(JSON.parse(JSON.stringify(importOf(form)))).toEqual({
    exam_id: 4,
    highest_possible_score: 60,
    date_given: '2026-09-09',
    exam_type: 'term_exam',
    scores: [],
  });
});

test('an examination that is over counts as what its title says, on its last day', () => {
  // 16:30 UTC is 00:30 of the next day in Manila, hence 5 September below.
  const exam = { id: 4, title: 'Summative Test 1 (Rosal)', available_until: '2026-09-04T16:30:00Z' };
  const taken = { exam_type: 'summative_test_1', date_given: '2026-09-05' };
  expect(withExam(blank, exam)).toMatchObject(taken);
  // It can still be taken, and has a name of its own.
  const open = { id: 5, title: 'Midterm', available_until: '2100-01-01T00:00:00Z' };
  expect(withExam(blank, open)).toMatchObject({ exam_type: 'term_exam', date_given: blank.date_given });
  expect(newImportForm('2026-01-01').date_given).toBe('');
  // The first choice brought its own type and day. The second starts those two afresh from the
  // term end, which is over, so the date is empty instead of 5 September.
  const corrected = withExam(withExam(blank, exam), open, '2026-01-01');
  expect(corrected).toMatchObject({ exam_type: 'term_exam', date_given: '' });
});

// Term and section are named only where they differ from the record's, here Term 2 and Sampaguita.
test.each([
  [{ term: 2 }, 'Science 7 · Term Examination'],
  [{ term: 1 }, 'Science 7 · Term Examination · Term 1'],
  [{ term: 2, section_name: 'Sampaguita' }, 'Science 7 · Term Examination'],
  [{ term: 2, section_name: 'Rosal' }, 'Science 7 · Term Examination · Rosal'],
])('in Term 2 of Sampaguita, an examination with %j is called “%s”', (exam, called) => {
  const record = { period: { number: 2 }, load: { id: 4, section: { name: 'Sampaguita' } } } as ClassRecord;
  const named = { id: 1, subject_name: 'Science 7', title: 'Term Examination', ...exam };
  expect(examChoice(named, record)).toBe(called);
});

const here =
  'An examination of Term 2. This is the class record of Term 3: the scores would count there, not in Term 2.';

// The fourth row lists Term 2 among the periods, so the text adds where to go; the fifth has Term
// 3 alone and stops after the warning.
test.each([
  [3, [1, 2, 3], null],
  [null, [1, 2, 3], null],
  [2, [1, 2, 3], `${here} For that one, choose “Term 2” above first.`],
  // Another teacher had the class then.
  [2, [3], here],
])('in the record of Term 3, an examination of term %j asks, with the terms %j', (term, periods, asked) => {
  const record = { period: { number: 3, label: 'Term 3', uses_terms: true }, periods };
  expect(otherTermText({ id: 1, term }, record)).toBe(asked);
});

// The title is checked before the scores. Blank scores count as an empty list, and an empty
// highest score as 100.
test.each<[Partial<ImportForm>, object]>([
  [{ title: ' ' }, { refused: { title: 'Select a Quillet exam or enter a manual exam title.' } }],
  [{ scores: '[{' }, { refused: { scores: 'Manual score JSON is not valid.' } }],
  [{ scores: '{"student_id": 1}' }, { refused: { scores: 'Manual score JSON must be an array.' } }],
  [{ scores: ' ' }, { scores: [] }],
  [
    { scores: '[{"student_id": 1, "score": 85}]', highest_possible_score: '' },
    { scores: [{ student_id: 1, score: 85 }], highest_possible_score: 100 },
  ],
])('scores by hand: %j', (typed, expected) => {
  expect(importOf({ ...blank, title: 'Term examination', ...typed })).toMatchObject(expected);
});
