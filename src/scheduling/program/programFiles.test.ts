/*
 * Checks the file stems of single sheets, of all sections together and of numbered files, with two
 * minimal records cast to the sheet type.
 */
import { expect, test } from 'vitest';
import { allStemOf, fileStemOf, numberedStem } from './programFiles';
import type { ProgramSheetRecord } from './programSheets';

const classSheet = (name: string) => ({ view: 'class', id: '3', name }) as ProgramSheetRecord;
const teacher = { id: 7, lastname: 'De la Peña', firstname: 'Ana' };
const teacherSheet = {
  view: 'teacher',
  id: 'teacher-7',
  name: '',
  program: { teacher },
} as ProgramSheetRecord;

// Each run of other characters becomes one dash, while a dash in the name stays, so " - " gives
// three. Only leading dashes are cut: "???" ends up empty and falls back to "section".
test.each([
  ['a section', fileStemOf(classSheet('Grade 11 - Rizal (STEM A)'), 2), 'grade-11---rizal-stem-a-'],
  ['a section without a usable name', fileStemOf(classSheet('???'), 2), 'section'],
  ['a teacher', fileStemOf(teacherSheet, 2), 'de-la-pe-a-ana-term-2'],
  ['all sections', allStemOf('Narra', 3), 'narra-term-3'],
  ['all without one', allStemOf(undefined, 3), 'class-program'],
  ['the third of several', numberedStem('narra', 2), '03-narra'],
])('the file of %s', (_, stem, expected) => {
  expect(stem).toBe(expected);
});
