/*
 * Checks the rules for names, keys and ages with tables of inputs, missing and malformed ones
 * among them.
 */
import { expect, test } from 'vitest';
import {
  ageInYears,
  designationKey,
  sectionBaseName,
  sexKey,
  subjectAreaKey,
  subsectionName,
  titleCaseText,
} from './recordRules';

test.each([
  [' Male ', 'male'],
  ['M', 'male'],
  ['f', 'female'],
  ['Fem', ''],
  [undefined, ''],
])('the sex %j', (sex, key) => {
  expect(sexKey(sex)).toBe(key);
});

// Brackets count at the end of the name alone, so "Aurora (STEM) A" stays whole. Empty ones are
// cut from the base but yield no subsection.
test.each([
  ['Aurora (STEM)', 'Aurora', 'STEM'],
  ['Aurora', 'Aurora', ''],
  ['Aurora (STEM) A', 'Aurora (STEM) A', ''],
  ['Aurora ()', 'Aurora', ''],
  [null, '', ''],
])('the section %j', (name, base, subsection) => {
  expect([sectionBaseName(name), subsectionName(name)]).toEqual([base, subsection]);
});

// On the day before the birthday one year is taken off, 2026 - 2010 - 1 = 15; a birth in the
// following year gives -1 and so the dash.
test.each([
  ['2010-06-15', '2026-06-14', '15'],
  ['2010-06-15', '2026-06-15', '16'],
  ['2027-01-01', '2026-06-15', '—'],
  ['15/06/2010', '2026-06-15', '—'],
  ['', '2026-06-15', '—'],
])('born on %j, on %s', (birthdate, today, age) => {
  expect(ageInYears(birthdate, today)).toBe(age);
});

test.each([
  ['vice_president', 'Vice President'],
  ['glpta_treasurer', 'GLPTA Treasurer'],
  ['gcash', 'GCash'],
])('the code %s reads %s', (code, text) => {
  expect(titleCaseText(code)).toBe(text);
});

// "constructor" must not find the property that plain objects inherit, so the lookup asks for own
// keys.
test('names find their keys whatever their letters', () => {
  const catalog = [{ key: 'class_adviser', name: 'Class Adviser' }];
  expect(designationKey(' class adviser ', catalog)).toBe('class_adviser');
  expect(designationKey('Class Adviser', [])).toBe('other');
  expect([subjectAreaKey('Math'), subjectAreaKey('MAPEH'), subjectAreaKey('constructor')]).toEqual([
    'mathematics',
    'mapeh',
    '',
  ]);
});
