export type PersonName = {
  firstname?: string | null;
  first_name?: string | null;
  middlename?: string | null;
  middle_name?: string | null;
  lastname?: string | null;
  last_name?: string | null;
  suffix?: string | null;
};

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
export function signatoryName(
  signatory: string | PersonName | null | undefined,
  fallback = 'Signature over printed name',
): string {
  const printed = signatory && typeof signatory === 'object' ? personInCapitals(signatory) : '';
  if (printed) return printed;
  const name = (typeof signatory === 'string' && normalise(signatory)) || normalise(fallback);
  if (roleDescription.test(name)) return inCapitals(name);
  return name.includes(',') ? surnameFirst(name) : givenNameFirst(name);
}

function personInCapitals(person: PersonName): string {
  const first = normalise(person.firstname ?? person.first_name);
  const middle = normalise(person.middlename ?? person.middle_name);
  const last = normalise(person.lastname ?? person.last_name);
  if (!first && !middle && !last) return '';
  return joinInCapitals(first, initialOf(middle), last, normalise(person.suffix));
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
  if (words.length < 3) return inCapitals(name);
  const suffix = takeSuffix(words);
  let surnameStart = words.length - 1;
  while (surnameStart > 1 && surnameParticles.has(inCapitals(words[surnameStart - 1] ?? ''))) surnameStart--;
  const [first = '', ...middle] = words.slice(0, surnameStart);
  return joinInCapitals(first, ...middle.map(initialOf), ...words.slice(surnameStart), suffix);
}
