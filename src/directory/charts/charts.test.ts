/*
 * Checks the rules, texts and colours shared by the charts, mostly with tables of inputs and
 * expected results. The functions are called directly on small made-up records, with no page
 * drawn. The cases concentrate on the edges: missing values, ties between layouts, birthdays and
 * rights that a reply leaves out.
 */
import { expect, test } from 'vitest';
import type { ChartDetailAccess, ChartPerson } from '../chartRecords';
import { balancedColumnCount, gradeGroups, mayOpenDetails } from './chartRules';
import { ageText, formatBirthdate, officerFamilyKey, officerFamilyLabel, titleCaseName } from './chartTexts';
import { colorsOfPixels, isTeacherLike, personCardColors } from './personColors';

// Above twelve, ten to twelve columns are compared. Forty make four rows with eleven or ten
// columns, and ten wins because its last row is full. Thirteen leave a short last row every time,
// so ten wins with the fullest one, 3 of 10.
test.each([
  [0, 1],
  [12, 12],
  [13, 10],
  [20, 10],
  [24, 12],
  [35, 12],
  [40, 10],
])('%i members stand in %i columns', (count, columns) => {
  expect(balancedColumnCount(count)).toBe(columns);
});

// The letter ñ must count as a letter, both within a word and at its start.
test.each([
  ['grade 11 - rizal (stem)', 'Grade 11 - Rizal (STEM)'],
  ['PEÑAFRANCIA', 'Peñafrancia'],
  ['ñato', 'Ñato'],
  [null, ''],
])('%s is written %s', (name, written) => {
  expect(titleCaseName(name)).toBe(written);
});

// The first two rows stand on either side of a birthday: the age changes on the day itself.
test.each([
  ['2010-06-03', '2026-06-02', '15 years old', 'Jun 3, 2010'],
  ['2010-06-03', '2026-06-03', '16 years old', 'Jun 3, 2010'],
  ['', '2026-06-03', 'Age not recorded', 'Birthdate not recorded'],
  ['unknown', '2026-06-03', 'Age not recorded', 'Birthdate not recorded'],
])('born %s, on %s: %s', (birthdate, today, age, written) => {
  expect([ageText(birthdate, today), formatBirthdate(birthdate)]).toEqual([age, written]);
});

// The label is made from the expected key, not from the raw position.
test.each([
  ['class_secretary_2', 'secretary', 'Secretary'],
  ['Class_PIO', 'pio', 'PIO'],
  ['Auditor 1', 'auditor', 'Auditor'],
  ['sgt_at_arms', 'sgt_at_arms', 'Sergeant-at-Arms'],
  [null, '', ''],
])('the office of %s is %s', (position, key, label) => {
  expect([officerFamilyKey(position), officerFamilyLabel(key)]).toEqual([key, label]);
});

test('a person has the same hue on every chart, and teachers that of their classes', () => {
  const learner = { id: 7, person_type: 'student', position: 'secretary' };
  // Name, role and kind of card differ here, yet the colours must not.
  expect(personCardColors(learner, 'officer')).toEqual(
    personCardColors({ ...learner, name: 'Ana' }, 'member'),
  );
  expect(isTeacherLike({ position: 'Master Teacher II' }, 'staff')).toBe(true);
  expect(isTeacherLike({}, 'subject-teacher')).toBe(true);
  expect(isTeacherLike(learner, 'president')).toBe(false);
});

test('of a photo, strong colours count for more, and white, black and see-through ones for nothing', () => {
  // Each colour is one RGBA pixel followed by twelve zeros, that is, three fully transparent
  // pixels.
  const photo = (...colors: number[][]) => colors.flatMap((color) => [...color, ...Array(12).fill(0)]);
  const white = [255, 255, 255, 255];
  // The third colour is a strong red, but its opacity of 100 out of 255 is too low to count.
  expect(colorsOfPixels(photo(white, [0, 0, 0, 255], [200, 0, 0, 100]))).toBeNull();
  // The red weighs three times as much as the grey.
  expect(colorsOfPixels(photo(white, [160, 0, 0, 255], [100, 100, 100, 255]))?.accent).toBe(
    'rgb(145, 25, 25)',
  );
});

test('classes are grouped by grade, the highest first and those without one last', () => {
  const of = (grade_level: number | null, name: string): ChartPerson => ({ grade_level, name });
  // The two of grade 7 are apart in the input, and must come out together and in their original
  // order.
  const groups = gradeGroups([of(null, 'a'), of(7, 'b'), of(12, 'c'), of(7, 'd')]);
  expect(groups.map(({ grade, people }) => [grade, people.map(({ name }) => name).join('')])).toEqual([
    ['12', 'c'],
    ['7', 'bd'],
    ['Other', 'a'],
  ]);
});

// Ids of students, teachers and parents are separate ranges: student id 1 in the reply must not
// open teacher 1. Staff are looked up among the teacher ids.
test.each<[string, ChartPerson, ChartDetailAccess | null | undefined, boolean]>([
  ['a reply that does not say', { id: 1, person_type: 'student' }, undefined, false],
  ['nor does an empty one', { id: 1, person_type: 'student' }, null, false],
  ['the principal', { id: 1, person_type: 'teacher', public_detail: true }, undefined, true],
  ['the office', { id: 1, person_type: 'student' }, { unrestricted: true }, true],
  ['their own child', { id: 1, person_type: 'student' }, { student_ids: [1] }, true],
  ['a teacher with the id of their child', { id: 1, person_type: 'teacher' }, { student_ids: [1] }, false],
  ['their own teacher', { id: 2, person_type: 'staff' }, { teacher_ids: [2] }, true],
  ['another parent', { parent_id: 3, person_type: 'parent' }, { parent_ids: [4] }, false],
  ['themselves', { parent_id: 4, person_type: 'parent' }, { parent_ids: [4] }, true],
])('details: %s', (_who, person, detail_access, allowed) => {
  // Compares strictly, so a missing right has to come out as false and not merely as undefined.
  expect(mayOpenDetails({ detail_access }, person)).toBe(allowed);
});
