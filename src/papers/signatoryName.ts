import { type PersonName, spokenName } from '@/app/personNames';

type SignatoryRecord = PersonName & {
  first_name?: string | null;
  middle_name?: string | null;
  last_name?: string | null;
  /** Counts when the name isn't there in parts. */
  name?: string | null;
};

/** In one text, the server has shortened the name already; who has its parts hands them over. */
export type Signatory = string | SignatoryRecord | null | undefined;

const roleDescription =
  /^(school|class|subject|parent|guardian|signature|teacher|librarian|property|workshop|laboratory|adviser|principal|head|custodian|assigned|governance)/i;
const suffixes = new Set(['JR', 'JR.', 'SR', 'SR.', 'II', 'III', 'IV', 'V']);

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
  return name.includes(',') ? surnameFirst(name) : inCapitals(name);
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
