/*
 * Checks how education and certificate data written as free text is read, judged and extended,
 * with tables of inputs beside their expected results. The certificate cases build their selection
 * with splitList and then hand it to customCertificate, so both are tested as a pair. The
 * suggestions run against the real catalogue, whose size and pattern order are therefore fixed by
 * these expectations.
 */
import { expect, test } from 'vitest';
import {
  credentialLevelComplete,
  customCertificate,
  normalizeDegreeLevel,
  parseCredentials,
  raisedBy,
  splitList,
} from './credentials';
import { degreeCatalogue, majorsForDegree, optionsWith, subjectMajors } from './degrees';
import type { EducationCredential } from './records';

// Blank text trims to an empty string, and text that names no level comes back as it was.
test.each([
  ['Ed.D. in Educational Management', 'Doctorate'],
  ['Master of Arts in Teaching', 'Masters'],
  ['College graduate', 'Undergraduate'],
  ['  ', ''],
  ['Vocational course', 'Vocational course'],
])('%j is %j', (text, level) => {
  expect(normalizeDegreeLevel(text)).toBe(level);
});

// Units count from any number above zero, so 0.5 passes while '' becomes 0 and fails. An
// undergraduate degree needs no progress, but a master's without it is incomplete.
test.each([
  [{ degree: 'BSEd' }, 'undergraduate', true],
  [{ degree: '  ' }, 'undergraduate', false],
  [{ degree: 'MAEd', progress: 'units', units_earned: 0.5 }, 'masters', true],
  [{ degree: 'MAEd', progress: 'units', units_earned: '' }, 'masters', false],
  [{ degree: 'MAEd' }, 'masters', false],
  [{ degree: 'EdD', progress: 'cars' }, 'doctorate', true],
] as const)('%j completes the level %s: %s', (fields, level, complete) => {
  const entry: EducationCredential = { level, ...fields };
  expect(credentialLevelComplete([entry], level)).toBe(complete);
  // The same entry as JSON text must give the same answer, since parseCredentials takes both
  // forms.
  expect(credentialLevelComplete(JSON.stringify([entry]), level)).toBe(complete);
});

test('a background that cannot be read is empty, and a new degree never lowers the highest one', () => {
  // This is valid JSON but no list, whereas the next text fails to parse.
  expect(parseCredentials('{"a":1}')).toEqual([]);
  expect(parseCredentials('BSEd')).toEqual([]);
  expect([raisedBy('masters', 'Undergraduate'), raisedBy('undergraduate', 'Doctorate')]).toEqual([
    'Masters',
    null,
  ]);
});

test('degrees are suggested by their words, majors by the degree', () => {
  expect(Object.values(degreeCatalogue).map((degrees) => degrees.length)).toEqual([32, 16, 12]);
  expect(subjectMajors).toHaveLength(26);
  expect(optionsWith('bsed', degreeCatalogue.undergraduate)).toEqual([
    'Bachelor of Secondary Education (BSEd)',
  ]);
  expect(optionsWith(' ', degreeCatalogue.undergraduate)).toEqual([]);
  // This degree also contains "science", so the computing pattern has to be tried first.
  expect(majorsForDegree('Bachelor of Science in Computer Science')).toContain('Cybersecurity');
  expect(majorsForDegree('Bachelor of Science in Nursing')).toContain('Environmental Science');
  // toBe compares identity: the fallback is the shared array itself.
  expect(majorsForDegree('')).toBe(subjectMajors);
});

// Digits 1 to 4 become Roman numerals and a hyphen becomes a space, but the letter case stays as
// typed. A 5 is not converted and then fails the final check.
test.each([
  ['tile  setting nc ii', { name: 'tile setting nc ii' }],
  ['Tile Setting NC 2', { name: 'Tile Setting NC II' }],
  ['Tile Setting NC-IV', { name: 'Tile Setting NC IV' }],
  ['Cookery NC2', { problem: 'This certificate is already selected.' }],
  ['Welding NC 5', { problem: expect.stringContaining('NC IV.') }],
  ['Cookery nc ii', { problem: 'This certificate is already selected.' }],
  ['Welding NC V', { problem: expect.stringContaining('NC IV.') }],
  ['Baking, Cooking NC II', { problem: expect.stringContaining('NC IV.') }],
  ['x NC II', { problem: expect.stringContaining('NC IV.') }],
])('the certificate %j', (typed, expected) => {
  // Mixed separators and a repeated name leave two entries in their first order.
  const selected = splitList('Cookery NC II;Plumbing NC II|Cookery NC II');
  expect(selected).toEqual(['Cookery NC II', 'Plumbing NC II']);
  expect(customCertificate(typed, selected)).toEqual(expected);
});
