/*
 * Checks which load opens for a given address, how a changed filter resets the ones below it, and
 * what choices the filters offer. The tests share one small list of loads over two terms, and a
 * second list built from it adds the running class and former ids.
 */
import { expect, test } from 'vitest';
import type { TeachingLoad } from '../types';
import { changeFilter, filterOptions, filtersOf, noFilters, passes, pickLoad } from './loadFilters';

function load(
  id: number,
  period: number,
  level: number,
  name: string,
  base: string | null = null,
): TeachingLoad {
  // Odd ids get Science (51) and even ids English (50), so the two Rosal subsections differ in
  // subject.
  const subject = { id: 50 + (id % 2), name: id % 2 ? 'Science' : 'English' };
  return {
    id,
    period,
    section_id: 100 + id,
    section: { level, name, base },
    subject_id: subject.id,
    subject,
  };
}

const loads = [
  load(1, 1, 10, 'Narra'),
  load(2, 1, 7, 'Rosal A', 'Rosal'),
  load(3, 1, 7, 'Rosal B', 'Rosal'),
  load(4, 1, 7, 'Ilang'),
  load(5, 2, 7, 'Ilang'),
];

/**
 * Load 4 runs now, though it isn't first in the list, which tells the two fallbacks of pickLoad
 * apart. Load 2 also answers to its former ids 8 and 9.
 */
const running = loads.map((entry) => ({
  ...entry,
  is_current: entry.id === 4,
  ...(entry.id === 2 && { former_ids: [8, 9] }),
}));

test.each([
  ['the load of the address', { load: 3, term: 1, section: 102 }, running, 3],
  ['the load that had the id of the address', { load: 9, term: 1, section: 0 }, running, 2],
  ['the preferred section', { load: 0, term: 1, section: 103 }, running, 3],
  ['the class that runs now', { load: 0, term: 0, section: 0 }, running, 4],
  ['the first that the server lists, in its term', { load: 0, term: 0, section: 0 }, loads.toReversed(), 5],
  ['the named load in its own term', { load: 5, term: 0, section: 0 }, running, 5],
  ['the first of the term', { load: 1, term: 2, section: 0 }, running, 5],
  ['the class that runs now, for a term without loads', { load: 0, term: 3, section: 0 }, running, 4],
])('opens %s', (_, selection, listed, expected) => {
  expect(pickLoad(listed, selection)?.id).toBe(expected);
});

test('a changed filter clears those below it; a section opens at its first subsection', () => {
  const ofTerm = loads.slice(0, 4);
  // filtersOf leaves the subject blank, so one is added to show that a new grade clears it.
  const chosen = { ...filtersOf(load(1, 1, 10, 'Narra')), subject: '51' };
  const grade = changeFilter(ofTerm, chosen, 'grade', '7');
  expect(grade).toEqual({ ...noFilters, grade: '7' });
  const section = changeFilter(ofTerm, grade, 'section', 'Rosal');
  expect(section).toEqual({ grade: '7', section: 'Rosal', subsection: 'Rosal A', subject: '' });
  expect(ofTerm.filter((entry) => passes(entry, section)).map(({ id }) => id)).toEqual([2]);
});

test('offers what passes the filters above, grades by number and names in order', () => {
  const options = filterOptions(loads.slice(0, 4), { ...noFilters, grade: '7', section: 'Rosal' });
  // Sorted as text, 'Grade 10' would come before 'Grade 7'.
  expect(options.grades.map(({ label }) => label)).toEqual(['Grade 7', 'Grade 10']);
  expect(options.sections.map(({ value }) => value)).toEqual(['Ilang', 'Rosal']);
  expect(options.subsections.map(({ value }) => value)).toEqual(['Rosal A', 'Rosal B']);
  expect(options.subjects.map(({ label }) => label)).toEqual(['English', 'Science']);
});
