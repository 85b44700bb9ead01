/*
 * Checks that teachers of one name get different texts, and that each text leads back to its own
 * teacher.
 */
import { expect, test } from 'vitest';
import { findTeacher, teacherChoiceLabel, toldApart } from './teacherChoices';

const maria = { lastname: 'Santos', firstname: 'Maria' };

test('teachers of one name are told apart, and each text names one of them', () => {
  const teachers = toldApart([
    { ...maria, id: 1, position: 'Teacher I' },
    { ...maria, id: 2, position: 'Master Teacher I' },
    { ...maria, id: 3, position: 'Teacher III' },
    { ...maria, lastname: 'SANTOS', id: 4, position: 'Teacher III' },
    { ...maria, id: 5, middlename: 'Reyes' },
    { ...maria, id: 6, employee_id: '4712345' },
  ]);
  // The first four share one text without capitals. Two positions are unique among them, but
  // "Teacher III" occurs twice, so both get their record number. The last two already differ by
  // middle name or employee id.
  expect(teachers.map(teacherChoiceLabel)).toEqual([
    'Santos, Maria · Teacher I',
    'Santos, Maria · Master Teacher I',
    'Santos, Maria · record 3',
    'SANTOS, Maria · record 4',
    'Santos, Maria Reyes',
    'Santos, Maria · 4712345',
  ]);
  expect(teachers.map((teacher) => findTeacher(teachers, teacherChoiceLabel(teacher))?.id)).toEqual([
    1, 2, 3, 4, 5, 6,
  ]);
  expect(findTeacher(teachers, 'Santos, Maria')).toBeUndefined();
});
