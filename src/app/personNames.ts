import { plainText } from './textSearch.ts';

/** A name as the records keep it, in parts. */
export type PersonName = {
  firstname?: string | null;
  middlename?: string | null;
  lastname?: string | null;
  suffix?: string | null;
};

/** Entered where a form asked for a name that the person doesn't have. */
const placeholderNameWords = ['N/A', 'NA', 'NONE', 'NULL', '-', '—'];

const trimmed = (part: string | null | undefined) => (part ?? '').trim().replace(/\s+/g, ' ');

/** A part that not everyone has: a middle name or a suffix. */
export function partOrNone(part: string | null | undefined): string {
  const text = trimmed(part);
  return placeholderNameWords.includes(text.toUpperCase()) ? '' : text;
}

/** Who has one name only; "Na" is a real surname. */
export const surnameOrNone = (part: string | null | undefined): string => {
  const text = trimmed(part);
  return /^(n\/a|[-—.])$/i.test(text) ? '' : text;
};

const joined = (...parts: string[]) => parts.filter(Boolean).join(' ');

// The school's database keeps what the first three of these make: another form of them needs new tables.

/** In lists: Reyes, Maria Lourdes Salonga */
export function directoryPersonName({ firstname, middlename, lastname, suffix }: PersonName): string {
  const given = joined(trimmed(firstname), partOrNone(middlename), partOrNone(suffix));
  return [surnameOrNone(lastname), given].filter(Boolean).join(', ');
}

/**
 * What the database sorts by instead of a name of the form above, so that it has the order in which the pages sort: accents
 * and capitals don't count, the curly apostrophe of a phone is a straight one, and the hyphen of a double surname comes
 * before the comma. It is stored: with another order, the text of `personColumns` must change.
 */
export const nameOrder = (listName: string): string =>
  listName.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().replace(/[‘’]/g, "'").replaceAll('-', '!');

/** In a sentence, and in capitals below a signature: Maria Lourdes S. Reyes */
export function spokenName({ firstname, middlename, lastname, suffix }: PersonName): string {
  const initial = /[\p{L}\p{N}]/u.exec(partOrNone(middlename))?.[0];
  return joined(
    trimmed(firstname),
    initial ? `${initial.toUpperCase()}.` : '',
    surnameOrNone(lastname),
    partOrNone(suffix),
  );
}

/** Above the person's own record: Maria Lourdes Salonga Reyes */
export function joinPersonName({ firstname, middlename, lastname, suffix }: PersonName): string {
  return joined(trimmed(firstname), partOrNone(middlename), surnameOrNone(lastname), partOrNone(suffix));
}

/** A first name as names are compared: most people write "Ma. Teresa" for Maria Teresa. */
export const givenName = (text: string): string => plainText(text).replace(/^ma (?=.)/, 'maria ');

/** "Ana" and "Ana Marie" may be one, and so may "Ma." and "Ma. Teresa"; twins have different first names. */
export function fitsFirstName(one: string, other: string): boolean {
  const begin = (name: string) => `${givenName(name)} `.replace(/^ma $/, 'maria ');
  const [first, second] = [begin(one), begin(other)];
  return first.startsWith(second) || second.startsWith(first);
}

/** Whether nothing is left of the former first name, nor of the last name. They may only have changed places. */
export function isSomebodyElse(former: PersonName, { firstname, lastname }: PersonName): boolean {
  if (fitsFirstName(former.firstname ?? '', firstname ?? '')) return false;
  const surname = plainText(surnameOrNone(former.lastname));
  return !surname || !` ${plainText(`${firstname} ${lastname}`)} `.includes(` ${surname} `);
}

const namedAtMost = 6;

/** Names as lists have them, in a sentence. Of many, the first ones are named and the others counted. */
export function namedInLine(names: readonly string[]): string {
  const others = names.length - namedAtMost;
  // Nobody is counted where the name is as short.
  if (others <= 1) return names.join('; ');
  return `${names.slice(0, namedAtMost).join('; ')}; and ${others} others`;
}

/** The name of someone in the record of something else, in parts such as `adviser_firstname`. */
export type NameParts<Role extends string> = {
  [Part in keyof PersonName as `${Role}_${Part}`]: PersonName[Part];
};

/** Undefined when the record has no such parts. */
export function namePartsIn<Role extends string>(
  record: NameParts<Role> | null | undefined,
  role: Role,
): PersonName | undefined {
  const parts = record as Record<string, string | null | undefined> | null | undefined;
  const [firstname, middlename, lastname, suffix] = ['firstname', 'middlename', 'lastname', 'suffix'].map(
    (part) => parts?.[`${role}_${part}`],
  );
  return firstname || middlename || lastname ? { firstname, middlename, lastname, suffix } : undefined;
}
