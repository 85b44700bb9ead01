/*
 * Covers three helpers for showing programs: the name of the section around a subsection, the sort
 * order of entries, and the text for a teacher's credentials. Each is called directly with plain
 * objects. The expected results are exact, including separators and the fallback for an empty
 * name.
 */
import { expect, test } from 'vitest';
import { compareProgramEntries, sectionBaseLabel } from './programEntries';
import { teacherCredentialText } from './teacherCredentials';

test.each([
  ['Grade 11 - Rizal (STEM A)', 'Grade 11 - Rizal'],
  ['Narra', 'Narra'],
  ['', 'Section'],
])('finds the section that holds %j', (name, base) => {
  expect(sectionBaseLabel(name)).toBe(base);
});

// 7:30 and 07:30 are the same minute, so the earlier end puts number 4 before number 1. Numbers 9
// and 10 differ only by id, which compares as a number, not as text.
test('orders a program by weekday, clock and number, with what has no time last', () => {
  const entry = (id: number | string, day: string, time_start: string, time_end = '17:00') => ({
    id,
    day,
    time_start,
    time_end,
  });
  const ordered = [
    entry(4, 'Monday', '7:30', '08:00'),
    entry(1, 'Monday', '07:30', '08:30'),
    entry(9, 'Monday', '10:00'),
    entry(10, 'Monday', '10:00'),
    entry(2, 'Monday', 'noon'),
    entry(3, 'Tuesday', '07:00'),
    entry(0, 'Someday', '07:00'),
  ];
  // Sorting a reversed copy shows that the comparison makes the order, not the input.
  expect([...ordered].reverse().sort(compareProgramEntries)).toEqual(ordered);
});

test('writes what a teacher has earned on a level of education', () => {
  const teacher = {
    education_credentials: [
      { level: 'undergraduate', degree: 'BSEd', major: 'Physics', progress: 'completed' },
      { level: 'masters', degree: 'MA', progress: 'units', units_earned: 18 },
      { level: 'masters', degree: 'MBA', major: 'Finance', progress: 'cars' },
    ],
  };
  expect(teacherCredentialText(teacher, 'undergraduate')).toBe('BSEd, major in Physics');
  expect(teacherCredentialText(teacher, 'masters')).toBe('MA (18 units); MBA, major in Finance (C.A.R.)');
  expect(teacherCredentialText(teacher, 'doctorate')).toBeNull();
});
