import { fitsFirstName, givenName, partOrNone } from '../../src/app/personNames.ts';
import { plainText } from '../../src/app/textSearch.ts';
import type { Account } from '../core/viewer.ts';

export { fitsFirstName, givenName };

export type Name = Pick<Account, 'firstname' | 'middlename' | 'lastname' | 'suffix'>;

type FirstName = Pick<Name, 'firstname'>;
export const hasSameFirstName = (one: FirstName, other: FirstName) =>
  givenName(one.firstname) === givenName(other.firstname);

const isSame = (one: string | null, other: string | null) => plainText(one ?? '') === plainText(other ?? '');

const isInitialOf = (one: string, other: string) =>
  plainText(one).length === 1 && plainText(other).startsWith(plainText(one));

/** One of the two may have been entered without the middle name, or with its initial, as the pages show it. */
const fits = (one: string, other: string) =>
  !one || !other || isSame(one, other) || isInitialOf(one, other) || isInitialOf(other, one);

/** Forms from elsewhere ask everyone for one: many write "N/A". */
const middleNameOf = ({ middlename }: Name) => partOrNone(middlename);

export const isSamePerson = (one: Name, other: Name) =>
  hasSameFirstName(one, other) &&
  isSame(one.lastname, other.lastname) &&
  isSame(one.suffix, other.suffix) &&
  fits(middleNameOf(one), middleNameOf(other));

/**
 * One first name may be short for the other, as “Ma.” is for Maria Teresa. That is a guess: a birth date or a full middle name
 * must speak for it, too.
 */
export const mayBeSamePerson = (one: Name, other: Name) =>
  fitsFirstName(one.firstname, other.firstname) &&
  isSamePerson({ ...one, firstname: other.firstname }, other);

/** Some are on record as "Ma. Teresa" and as "Maria Teresa": of these, the record that is spelled like the name counts. */
export function spelledLike<Person extends Name>(same: Person[], { firstname }: Name): Person[] {
  const spelled = same.filter((one) => isSame(one.firstname, firstname));
  return spelled.length > 0 ? spelled : same;
}

/** Of two who may be the same person: what tells them from a namesake. */
export const hasSameMiddleName = (one: Name, other: Name) => isSame(middleNameOf(one), middleNameOf(other));
