/*
 * Pins the grouping of the references and the notes derived from their titles. The first test
 * reads the real list; the table below it feeds sample titles straight to systemHitNote.
 */
import { expect, test } from 'vitest';
import { groupedLegalReferences, legalReferences } from './legalReferences';
import { systemHitNote } from './systemHitNote';

// Names, order and counts are all compared, so adding or removing a reference means changing a
// number here. The single entry under plans is the one title that no group pattern matches; a
// mistyped title would raise that count and fail the test.
test('references stand in four groups, each under an address of its own', () => {
  expect(groupedLegalReferences.map(([name, references]) => [name, references.length])).toEqual([
    ['Quality and technical standards', 5],
    ['Morvad plans and policy frameworks', 1],
    ['Morvad Orders', 19],
    ['Privacy law and NPC guidance', 6],
  ]);
  // A Set drops repeated addresses, so its size equals the list's length only when all differ.
  // ReferenceGroups relies on that, because it uses the address as key.
  expect(new Set(legalReferences.map(([, url]) => url)).size).toBe(legalReferences.length);
});

// Each row gives a title and a fragment its note must contain; the rest of the sentence may change
// freely. The titles are often shortened, so they need not equal an entry of the list. The two
// NIST rows expect different fragments, which shows that the note depends on more than the issuer
// at the start of the title.
test.each([
  ['ISO/IEC 25010:2023', 'quality audit'],
  ['Morvad Quality Basic Education Development Plan', 'continuous-improvement'],
  ['NIST SP 800-207', 'network location'],
  ['NIST SP 800-63B-4 - biometric accuracy', 'personal information'],
  ['NPC Advisory No. 2017-03 - Guidelines on Privacy Impact Assessments', 'personal information'],
  ['Morvad Order No. 69, s. 2016 - Senior High School ECR', 'grade recording'],
  ['Morvad Order No. 4, s. 2014 - Modified School Forms, including SF3', 'book accountability'],
  ['Morvad Order No. 54, s. 2009 - Revised Guidelines Governing PTAs', 'PTA governance'],
  ['Morvad Order No. 26, s. 2015 - LIS and EBEIS Updating', 'official school record'],
  ['Morvad Order No. 13, s. 2022 - Parent-Teacher Associations', 'controlling context'],
])('%s: %s', (title, words) => expect(systemHitNote(title)).toContain(words));
