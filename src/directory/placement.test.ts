/*
 * Checks how the placement rules read typed specializations, codes, grades and school years. The
 * tables run one case per row, and the last test follows a technical track from its recognition to
 * the specializations on offer. Of the two fixtures, servicing alone has a strand_id, which the
 * K-12 filter compares and the SSHS list ignores.
 */
import { expect, test } from 'vitest';
import {
  curriculumOf,
  hasFormerCurriculum,
  isTechnical,
  noPlacement,
  specializationShortName,
  specializationsFor,
  trackChoices,
  withSpecialization,
} from './placement';

const cookery = { id: 4, code: 'SSHS_G11_TP_COOKERY', name: 'Cookery' };
const servicing = { id: 1, code: 'ICT-CSS', name: 'Computer Systems Servicing', strand_id: 3 };

test.each([
  [' cookery ', '4'],
  ['sshs_g11_tp_cookery — cookery', '4'],
  ['SSHS_G11_TP_COOKERY', '4'],
  ['cook', ''],
])('the text %j names the specialization %j', (text, id) => {
  // Text is compared whole, after trimming and lowercasing, so "cook" finds nothing. The family
  // sshs puts the id in specialization_subject_id and leaves specialization_id empty.
  const { placement } = withSpecialization(noPlacement, text, [cookery], 'sshs');
  expect(placement).toMatchObject({
    specialization: text,
    specialization_subject_id: id,
    specialization_id: '',
  });
});

// The second code loses K12_TVL_, then its brackets become spaces that collapse: ICT (CSS) ends as
// ICT CSS.
test.each([
  [cookery, 'COOKERY'],
  [{ id: 2, code: 'K12_TVL_ICT (CSS)', name: '' }, 'ICT CSS'],
  [{ id: 3, code: '', name: 'Dressmaking' }, 'Dressmaking'],
])('%j is called %s in a section name', (specialization, name) => {
  expect(specializationShortName(specialization)).toBe(name);
});

// Without a year the label defaults to 2026, which keeps Grade 12 in k12; a given code wins over
// grade and year.
test.each([
  [null, 11, '2026-2027', 'sshs'],
  [null, 12, '2026-2027', 'k12'],
  [null, 12, '2027-2028', 'sshs'],
  [null, 12, undefined, 'k12'],
  ['k12_als', 11, '2027-2028', 'k12_als'],
])('curriculum %j of Grade %d in %s: %s', (code, grade, year, expected) => {
  expect(curriculumOf(code, grade, year)).toBe(expected);
});

test.each([
  [12, '2026-2027', true, true],
  [12, '2026-2027', false, false],
  [12, '2027-2028', true, false],
  [11, '2026-2027', true, false],
])('Grade %d of %s, current %s: the former curriculum %s', (grade, label, is_current, expected) => {
  expect(hasFormerCurriculum(grade, { label, is_current })).toBe(expected);
});

test('technical tracks have their own name in Grade 11, and the strand decides what K-12 offers', () => {
  const track = { id: 2, code: 'TVL', name: 'Technical-Vocational-Livelihood' };
  expect(isTechnical(track)).toBe(true);
  expect(trackChoices([track], 11)).toEqual([{ value: '2', label: 'Technical-Professional (TechPro)' }]);
  const options = { specializations: [servicing], sshs_specializations: [cookery] };
  expect(specializationsFor(options, 'k12', '3')).toEqual([servicing]);
  expect(specializationsFor(options, 'k12', '1')).toEqual([]);
  expect(specializationsFor(options, 'sshs', '')).toEqual([cookery]);
});
