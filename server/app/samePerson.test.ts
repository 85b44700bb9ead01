/*
 * Puts pairs of first names to isSamePerson, which wants one and the same name, and to
 * fitsFirstName, which also takes a shortened one, and then lets middle names decide between
 * namesakes.
 */
import { expect, it } from 'vitest';
import { fitsFirstName, isSamePerson } from './samePerson.ts';

const named = (firstname: string, middlename: string | null = null) => ({
  firstname,
  middlename,
  lastname: 'Cruz',
  suffix: null,
});

// "Ma." stands for Maria only as a word of its own: the "ma" inside "Emma" must stay as it is.
it.each([
  ['Ma. Teresa', 'Maria Teresa', true],
  ['MA.TERESA', 'Maria Teresa', true],
  ['Ma. Teresa', 'Maria Luisa', false],
  ['Mae Teresa', 'Maria Teresa', false],
  ['Emma Teresa', 'Emmaria Teresa', false],
])('"%s" and "%s" are one first name: %s', (one, other, isOne) => {
  expect(isSamePerson(named(one), named(other))).toBe(isOne);
  expect(fitsFirstName(one, other)).toBe(isOne);
});

it.each([
  ['Ma.', 'Ma. Teresa', true],
  ['Maria Teresa', 'Ma', true],
  ['Ana', 'Ana Marie', true],
  ['Ma.', 'Mae', false],
  ['Ana Marie', 'Ana Luz', false],
])('"%s" may be short for "%s", or the other way round: %s', (one, other, fits) => {
  expect(fitsFirstName(one, other)).toBe(fits);
  // A name that is merely short for the other isn't enough: "Ana" fits "Ana Marie", yet they count
  // as two people.
  expect(isSamePerson(named(one), named(other))).toBe(false);
});

it('tells two of one first name apart by their middle names', () => {
  expect(isSamePerson(named('Ma. Teresa', 'Reyes'), named('Maria Teresa', 'R.'))).toBe(true);
  expect(isSamePerson(named('Ma. Teresa', 'Reyes'), named('Maria Teresa', 'Santos'))).toBe(false);
});
