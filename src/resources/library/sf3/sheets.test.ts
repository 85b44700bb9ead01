/*
 * Checks the pure functions behind the form: the split into sheets, the groups, the totals and the
 * dates.
 */
import { expect, test } from 'vitest';
import type { Sf3Learner } from '../api';
import { formatSf3Date, learnerGroups, sheetsOf, totalsOf } from './sheets';

const learner = (id: number, sex: string | null, returned: string | null): Sf3Learner => ({
  id,
  name: `Learner ${id}`,
  sex,
  books: [{ subject: 'Science', title: 'Science 7', issued: '2026-06-15', returned, remarks: null }],
});
/**
 * Already in the order male, female, no sex on record, so the joined groups can be compared with
 * this list directly.
 */
const learners = [learner(1, 'M', '2027-03-26'), learner(2, 'F', null), learner(3, null, null)];

// Each row gives the title count, the learners per sheet, and the expected first title, titles and
// learners of each paper. Twelve titles make two sets, starting at 1 and 11; with 26 and 24
// learners that gives four papers.
test.each([
  [0, [3], [[1, 0, 3]]],
  [10, [24], [[1, 10, 24]]],
  // biome-ignore format: a row of the table
  [12, [26, 24], [[1, 10, 26], [1, 10, 24], [11, 2, 26], [11, 2, 24]]],
])(
  '%i titles of a class on sheets of %j take a number on each piece of paper',
  (titleCount, counts, papers) => {
    const classSize = counts.reduce((sum, count) => sum + count);
    const report = {
      subject_titles: Array.from({ length: titleCount }, (_, at) => `Title ${at + 1}`),
      students: Array.from({ length: classSize }, (_, at) => learner(at, at % 2 ? 'M' : 'F', null)),
    };
    expect(
      sheetsOf(report, counts).map((one) => [one.firstTitle, one.titles.length, one.learners.length]),
    ).toEqual(papers);
  },
);

test('lists every learner whom the totals count', () => {
  const { male, female, others } = learnerGroups(learners);
  expect([...male, ...female, ...others]).toEqual(learners);
  // Learner 3 has no sex on record and still counts as issued.
  expect(totalsOf(learners, 'Science — Science 7')).toEqual({ issued: 3, returned: 1 });
});

test('writes dates as the form does', () => {
  expect(['2026-06-15', null, ''].map(formatSf3Date)).toEqual(['06/15/26', '', '']);
});
