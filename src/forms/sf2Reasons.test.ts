/*
 * Checks that reasons can be told apart by their codes and that remarks shrink to those codes.
 */
import { expect, test } from 'vitest';
import { sf2AbsenceReasons, sf2ReasonCode, shortenSf2Remarks } from './sf2Reasons';

test('every reason has its own short code', () => {
  const codes = sf2AbsenceReasons.map(sf2ReasonCode);
  expect(codes.slice(0, 5)).toEqual(['a.1', 'a.2', 'a.3', 'a.4', 'b.1']);
  expect(codes.at(-1)).toBe('f');
  // The set drops duplicates, so 19 proves that no two reasons share a code.
  expect(new Set(codes).size).toBe(19);
});

// Unlisted codes such as B.10 are cut too, but a.1x is not, since a space or the end must follow
// the code.
test.each([
  ['a.1 Had to take care of siblings; b.1 Illness;a.1 Had to take care of siblings', 'a.1, b.1'],
  ['f. Others (Specify)', 'f.'],
  ['B.10 Something new; T/I 2026-07-01', 'B.10, T/I 2026-07-01'],
  ['a.1x stays whole', 'a.1x stays whole'],
  [' ; ', ''],
  [null, ''],
])('%j is shortened to %j', (remarks, short) => {
  expect(shortenSf2Remarks(remarks)).toBe(short);
});
