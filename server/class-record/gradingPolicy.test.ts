/*
 * Pins the recommended weights for a sample of subjects, and the examinations that each curriculum
 * prescribes.
 */
import { expect, test } from 'vitest';
import { gradingPolicy, recommendedWeights } from './gradingPolicy.ts';

const subject = (
  subject_name: string,
  curriculum: string,
  subject_category: string,
  subject_type = 'core',
) => ({
  subject_name,
  curriculum,
  subject_category,
  subject_type,
});

// The sample reaches every kind. MAPEH has the same category as Filipino and is told apart by its
// name alone, while the TLE subject is recognized by its category.
test.each([
  [subject('Filipino 7', 'matatag', 'learning_area'), [30, 50, 20]],
  [subject('Science 9', 'matatag', 'learning_area'), [40, 40, 20]],
  [subject('MAPEH 8', 'matatag', 'learning_area'), [20, 60, 20]],
  [subject('Technology and Livelihood Education 8', 'matatag', 'tle'), [20, 60, 20]],
  [subject('General Science', 'sshs', 'core'), [25, 50, 25]],
  [subject('Biology', 'sshs', 'academic_elective', 'academic_elective'), [25, 45, 30]],
  [subject('Work Immersion', 'k12', 'specialized', 'techpro_work_immersion'), [20, 60, 20]],
])('$subject_name', (given, expected) => {
  // Compares by position: written work, performance task, examinations.
  expect(Object.values(recommendedWeights(given))).toEqual(expected);
});

test('only the curriculum that is being phased out has one examination a term', () => {
  expect(gradingPolicy(subject('Science 7', 'matatag', 'learning_area')).exam_mode).toBe('standard');
  // `toEqual` semantics aren't needed here: the order and classification are left unchecked.
  expect(gradingPolicy(subject('General Biology 1', 'k12', 'specialized'))).toMatchObject({
    exam_mode: 'term_exam_only',
    exam_distribution: { term_exam: 100 },
  });
});
