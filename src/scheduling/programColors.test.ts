/*
 * Checks that a subject's badge, its colour family and the specialized flag agree for one pair of
 * category and type, and that hues stay fixed. The expected hues are literal, so a change to the
 * hash, the palette or its order fails here.
 */
import { expect, test } from 'vitest';
import { programColors, sectionProgramColors } from './programColors';
import { isSpecializedEntry, isSpecializedProgramSubject, subjectKindBadge } from './subjectKinds';

// Gentleness contains the letters tle and must still be Core; Tech-Pro with the type Elective must
// be techpro, not the general specialized family.
test.each([
  ['Core', 'tle', 'TLE', 'teacher', true],
  ['Technology and Livelihood Education', '', 'TLE', 'teacher', true],
  ['Specialized', 'TVL', 'TVL', 'techpro', true],
  ['Tech-Pro', 'Elective', 'TechPro', 'techpro', true],
  ['Specialized', 'work_immersion', 'Work immersion', 'techpro', true],
  ['Academic Elective', '', 'Academic elective', 'academic-elective', true],
  ['Specialized', 'STEM', 'Specialized', 'specialized', true],
  ['Applied', '', 'Applied', 'applied', false],
  ['Academic', '', 'Academic', 'teacher', false],
  ['Gentleness', '', 'Core', 'teacher', false],
])('a subject of %s %s is shown as %s', (category, subject_type, label, family, isSpecialized) => {
  const subject = { id: 4, category, subject_type };
  expect(subjectKindBadge(subject).label).toBe(label);
  expect(programColors(subject, 7).family).toBe(family);
  expect(isSpecializedProgramSubject(subject)).toBe(isSpecialized);
  const entry = { id: 1, day: 'Monday', time_start: '08:00', time_end: '09:00', subject };
  expect(isSpecializedEntry(entry)).toBe(isSpecialized);
});

test('a teacher has one hue everywhere, a subject without a teacher its own', () => {
  // The text abc picks the second of the ten hues, whether it comes as a plain key, a person's id
  // or full name, or a subject's code or id.
  const abc = 'hsl(146 62% 42%)';
  expect(programColors({ id: 1 }, 'abc').border).toBe(abc);
  expect(programColors({ id: 2 }, { id: 'abc', name: 'Ana' }).border).toBe(abc);
  expect(programColors({}, { full_name: 'abc' }).border).toBe(abc);
  expect(programColors({ code: 'abc' }).border).toBe(abc);
  expect(programColors({ id: 'abc' }, 12, true).border).toBe(abc);
});

// Place 1 gives 137.508 + 210 = 347.508, rounded to 348; place 2 passes 360 and wraps to 125.
test.each([
  [0, 210],
  [1, 348],
  [2, 125],
  [-1, 72],
])('the section at place %i has the hue %i', (index, hue) => {
  expect(sectionProgramColors(index).border).toBe(`hsl(${hue} 66% 36%)`);
});
