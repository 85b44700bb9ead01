/*
 * Checks class, label and descriptor side by side, because bands and descriptors have limits of
 * their own: 89.01 is already in the band 90–94, yet its descriptor is still the one from 80. Text
 * that holds a number counts as that number.
 */
import { expect, test } from 'vitest';
import { gradeBandClass, gradeBandLabel, gradeDescriptor } from './gradeBands';

test.each([
  ['74.99', 'grade-band-failing', 'Below 75 · Failing', 'Developing (Napauunlad)'],
  [64.9, 'grade-band-failing', 'Below 75 · Failing', 'Emerging (Nagsisimula)'],
  [75, 'grade-band-75-89', '75–89', 'Connecting (Natutungo)'],
  [89, 'grade-band-75-89', '75–89', 'Benchmarking (Napamamalas)'],
  [89.01, 'grade-band-90-94', '90–94', 'Benchmarking (Napamamalas)'],
  [94.2, 'grade-band-95-98', '95–98', 'Advancing (Namumukod-tangi)'],
  [100, 'grade-band-99-100', '99–100', 'Advancing (Namumukod-tangi)'],
  ['', '', '', ''],
  [null, '', '', ''],
  ['INC', '', '', ''],
])('the grade %j', (grade, bandClass, label, descriptor) => {
  expect([gradeBandClass(grade), gradeBandLabel(grade), gradeDescriptor(grade)]).toEqual([
    bandClass,
    label,
    descriptor,
  ]);
});
