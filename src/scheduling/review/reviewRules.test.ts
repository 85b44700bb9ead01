import { expect, test } from 'vitest';
import type { ScheduleEntry } from '../programEntries';
import type { ReviewSection } from './api';
import { curriculumPath, figuresOf, subjectsOf } from './reviewRules';

const section = (fields: Partial<ReviewSection>): ReviewSection => ({
  id: 1,
  grade_level: 8,
  section_name: 'Narra',
  ...fields,
});

test('subjects are offered by the grade and curriculum of the chosen section', () => {
  const subjects = [
    { id: 1, name: 'Science 8', grade_level: 8, curriculum: 'MATATAG' },
    { id: 2, name: 'Science 9', grade_level: 9, curriculum: 'matatag' },
    { id: 3, name: 'Reading', grade_level: null, curriculum: null },
    { id: 4, name: 'Biology', grade_level: 8, curriculum: 'sshs' },
  ];
  const offered = (chosen?: ReviewSection) => subjectsOf(subjects, chosen).map(({ id }) => id);
  expect(offered()).toEqual([]);
  expect(offered(section({ curriculum_code: 'matatag' }))).toEqual([1, 3]);
  expect(offered(section({}))).toEqual([1, 3, 4]);
});

test.each([
  [8, null, '/curriculum/matatag'],
  [9, '', '/curriculum/k12'],
  [11, 'sshs', '/curriculum/sshs'],
])('a section of Grade %i with the curriculum %j leads to %s', (grade_level, curriculum_code, path) => {
  expect(curriculumPath(section({ grade_level, curriculum_code }))).toBe(path);
});

test('an entry that ends before it starts adds no minutes', () => {
  const entry: ScheduleEntry = { id: 1, day: 'Monday', time_start: '07:30', time_end: '08:30' };
  const figures = figuresOf([entry, { ...entry, id: 2, time_end: '07:00' }]);
  expect(figures.at(-1)).toEqual({ label: 'Weekly minutes', value: 60 });
});
