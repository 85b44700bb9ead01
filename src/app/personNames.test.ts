/*
 * Checks how names are put together, compared, counted off in a sentence and sorted. The tables
 * run the same person through list form, full form and spoken form, so a change to one shared
 * helper shows in each. The last test ties the stored sort text of `nameOrder` to the collator's
 * order, so the two can't drift apart unnoticed.
 */
import { expect, test } from 'vitest';
import {
  directoryPersonName,
  isSomebodyElse,
  joinPersonName,
  namedInLine,
  nameOrder,
  namePartsIn,
  spokenName,
} from './personNames';

// An 'n/a' middle name and a '-' suffix drop out, and so does the surname 'N/A'. The surname 'Na'
// stays, because `surnameOrNone` takes fewer words for a placeholder than `partOrNone`.
test.each([
  [
    { lastname: 'Katigbak', firstname: 'Paolo', middlename: 'De la Cruz', suffix: 'Jr.' },
    ['Katigbak, Paolo De la Cruz Jr.', 'Paolo De la Cruz Katigbak Jr.', 'Paolo D. Katigbak Jr.'],
  ],
  [
    { lastname: 'Lakan', firstname: 'Tala', suffix: 'Jr.' },
    ['Lakan, Tala Jr.', 'Tala Lakan Jr.', 'Tala Lakan Jr.'],
  ],
  [{ firstname: 'Tala' }, ['Tala', 'Tala', 'Tala']],
  [{ lastname: 'Lakan', middlename: null }, ['Lakan', 'Lakan', 'Lakan']],
  [
    { lastname: ' Lakan ', firstname: 'Tala', middlename: 'n/a', suffix: '-' },
    ['Lakan, Tala', 'Tala Lakan', 'Tala Lakan'],
  ],
  [{ lastname: 'N/A', firstname: 'Tala' }, ['Tala', 'Tala', 'Tala']],
  [{ lastname: 'Na', firstname: 'Tala' }, ['Na, Tala', 'Tala Na', 'Tala Na']],
])('%j is listed, called in full and spoken of as %j', (person, names) => {
  expect([directoryPersonName(person), joinPersonName(person), spokenName(person)]).toEqual(names);
});

// One surviving name is enough for the same person: 'Jaun' doesn't fit 'Juan', but 'Reyes' is
// still there. A former surname of '-' counts as none, so in the last row only the first names
// decide.
test.each([
  ['Ana Reyes', 'Ana Cruz', false],
  ['Jaun Reyes', 'Juan Reyes', false],
  ['Ma.Teresa Reyes', 'Maria Teresa Cruz', false],
  ['Ana Reyes', 'Anna Reyes-Cruz', false],
  ['Reyes Ana', 'Ana Reyes', false],
  ['Ana Reyes', 'Jose Cruz', true],
  ['Ma.Lourdes Reyes', 'Ma.Theresa Lim', true],
  ['Ana -', 'Jose -', true],
])('“%s” became “%s”: somebody else is %s', (...names) => {
  const [former, present] = names.slice(0, 2).map((name) => {
    // The first word is the first name and the rest the surname, so 'Ma.Teresa' has no space here.
    const [firstname, ...rest] = String(name).split(' ');
    return { firstname, lastname: rest.join(' ') };
  });
  expect(isSomebodyElse(former ?? {}, present ?? {})).toBe(names[2]);
});

test('a record that knows someone by one text has no parts', () => {
  const section = { adviser_firstname: 'Ana', adviser_lastname: 'Reyes' };
  expect(namePartsIn(section, 'adviser')).toMatchObject({ firstname: 'Ana', lastname: 'Reyes' });
  // A suffix alone names nobody.
  expect(namePartsIn({ adviser_suffix: 'Jr.' }, 'adviser')).toBeUndefined();
});

// Six are named at most, but with seven the count would stand for a single name, so all are
// written out. Of 45, 45 - 6 = 39 are counted.
test.each([
  [2, 'Name 1; Name 2'],
  [7, 'Name 1; Name 2; Name 3; Name 4; Name 5; Name 6; Name 7'],
  [45, 'Name 1; Name 2; Name 3; Name 4; Name 5; Name 6; and 39 others'],
])('%i names in a sentence', (count, text) => {
  expect(namedInLine(Array.from({ length: count }, (_, at) => `Name ${at + 1}`))).toBe(text);
});

test('the database has the order in which the pages sort', () => {
  const names = [
    'Cruz Santos, Bea',
    'Cruz, Ana',
    'D’Angelo, Zoe',
    'Dagohoy, Abe',
    'dela Cruz, Ben',
    'DELA CRUZ, Cara',
    'Ibañez, Dan',
    'Ibarra, Eva',
    'Ñigo, Fe',
    'Obina, Gil',
    'Santos-Reyes, Hugo',
    'Santos, Ian',
  ];
  const order = new Intl.Collator('en', { sensitivity: 'base' });
  // It never answers 0, which is enough while no two names share a key.
  const byKey = (one: string, other: string) => (nameOrder(one) < nameOrder(other) ? -1 : 1);
  // The list is reversed first, so a comparison that moved nothing would fail. 'Santos-Reyes'
  // comes before 'Santos,' only because the key turns '-' into '!', which sorts before the comma.
  expect(names.toReversed().sort(byKey)).toEqual(names);
  expect(names.toReversed().sort(order.compare)).toEqual(names);
});
