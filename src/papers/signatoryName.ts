import { type PersonName, spokenName } from '@/app/personNames';

type SignatoryRecord = PersonName & {
  first_name?: string | null;
  middle_name?: string | null;
  last_name?: string | null;
  /** Counts when the name isn't there in parts. */
  name?: string | null;
};

/** A name in one text doesn't tell a second given name from a middle name: whoever has the parts hands them over. */
export type Signatory = string | SignatoryRecord | null | undefined;

const roleDescription =
  /^(school|class|subject|parent|guardian|signature|teacher|librarian|property|workshop|laboratory|adviser|principal|head|custodian|assigned|governance)/i;
const suffixes = new Set(['JR', 'JR.', 'SR', 'SR.', 'II', 'III', 'IV', 'V']);
const surnameParticles = new Set('DA DE DEL DELA DELLA DI DOS DU LA LAS LOS SAN SANTA VAN VON'.split(' '));

const normalise = (text: string | null | undefined) => (text ?? '').trim().replace(/\s+/g, ' ');
const inCapitals = (text: string) => normalise(text).toLocaleUpperCase('en-PH');
const wordsOf = (text: string) => normalise(text).split(' ').filter(Boolean);
const joinInCapitals = (...parts: string[]) => inCapitals(parts.join(' '));

function initialOf(word: string): string {
  const letter = /[\p{L}\p{N}]/u.exec(word)?.[0];
  return letter ? `${letter}.` : '';
}

/** Takes a closing "Jr." or "III" off the words. */
function takeSuffix(words: string[]): string {
  return suffixes.has(inCapitals(words.at(-1) ?? '')) ? (words.pop() ?? '') : '';
}

/**
 * A signatory's name as official papers print it: ANA L. REYES JR. Descriptions of a role, such as
 * "Subject Teacher", keep their order.
 */
export function signatoryName(signatory: Signatory, fallback = 'Signature over printed name'): string {
  const person = typeof signatory === 'string' ? { name: signatory } : signatory;
  const printed = person ? personInCapitals(person) : '';
  if (printed) return printed;
  const name = normalise(person?.name) || normalise(fallback);
  if (roleDescription.test(name)) return inCapitals(name);
  return name.includes(',') ? surnameFirst(name) : givenNameFirst(name);
}

function personInCapitals({
  first_name,
  middle_name,
  last_name,
  suffix,
  ...person
}: SignatoryRecord): string {
  const firstname = person.firstname ?? first_name;
  const middlename = person.middlename ?? middle_name;
  const lastname = person.lastname ?? last_name;
  const isNamed = [firstname, middlename, lastname].some((part) => part?.trim());
  return isNamed ? inCapitals(spokenName({ firstname, middlename, lastname, suffix })) : '';
}

function surnameFirst(name: string): string {
  const [surname = '', given = ''] = name.split(',');
  const words = wordsOf(given);
  const suffix = takeSuffix(words);
  const [first = '', ...middle] = words;
  return joinInCapitals(first, ...middle.map(initialOf), surname, suffix);
}

function givenNameFirst(name: string): string {
  const words = wordsOf(name);
  // Who has written an initial has written the given names in full on purpose.
  if (words.length < 3 || words.slice(1).some((word) => /^\p{L}\.$/u.test(word))) return inCapitals(name);
  const suffix = takeSuffix(words);
  let surnameStart = words.length - 1;
  while (surnameStart > 1 && surnameParticles.has(inCapitals(words[surnameStart - 1] ?? ''))) surnameStart--;
  const [first = '', ...middle] = words.slice(0, surnameStart);
  return joinInCapitals(first, ...middle.map(initialOf), ...words.slice(surnameStart), suffix);
}
