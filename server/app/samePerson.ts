import { plainText } from '../../src/app/textSearch.ts';
import type { Account } from '../core/viewer.ts';

export type Name = Pick<Account, 'firstname' | 'middlename' | 'lastname' | 'suffix'>;

const isSame = (one: string | null, other: string | null) => plainText(one ?? '') === plainText(other ?? '');

/** One of the two may have been entered without the middle name. */
export const isSamePerson = (one: Name, other: Name) =>
  isSame(one.firstname, other.firstname) &&
  isSame(one.lastname, other.lastname) &&
  isSame(one.suffix, other.suffix) &&
  (!one.middlename || !other.middlename || isSame(one.middlename, other.middlename));
