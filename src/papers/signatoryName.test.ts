/*
 * Pins down how a signatory, given as one text or as a record of name parts, is printed in
 * capitals. A name with a comma is turned round: "De La Paz, Ana Luz Mara III" is cut at the
 * comma, III is taken off the end, Luz and Mara shrink to initials, and the result is "ANA L. M.
 * DE LA PAZ III".
 */
import { expect, test } from 'vitest';
import { signatoryName } from './signatoryName';

test.each([
  ['Ana Luz Reyes', 'ANA LUZ REYES'],
  ['  Ana   Luz De La Paz Jr. ', 'ANA LUZ DE LA PAZ JR.'],
  ['Ana De La Paz', 'ANA DE LA PAZ'],
  ['Ma. Cristina Delos Reyes', 'MA. CRISTINA DELOS REYES'],
  ['Reyes, Ana Luz', 'ANA L. REYES'],
  ['Maria Lourdes S. Reyes', 'MARIA LOURDES S. REYES'],
  ['De La Paz, Ana Luz Mara III', 'ANA L. M. DE LA PAZ III'],
  ['Reyes, Ana, Jr.', 'ANA REYES'],
  ['Ana Jr.', 'ANA JR.'],
  ['Ana Reyes Jr.', 'ANA REYES JR.'],
  ['Peña, Begoña Ñora', 'BEGOÑA Ñ. PEÑA'],
  ['Subject Teacher of Grade 7', 'SUBJECT TEACHER OF GRADE 7'],
  ['', 'SIGNATURE OVER PRINTED NAME'],
  [null, 'SIGNATURE OVER PRINTED NAME'],
  [{ firstname: 'Ana', middlename: 'luz', lastname: 'Reyes', suffix: 'jr' }, 'ANA L. REYES JR'],
  [{ first_name: 'Head', last_name: 'de la Paz' }, 'HEAD DE LA PAZ'],
  [{ middlename: 'luz' }, 'L.'],
  [{ firstname: 'Ana Luz', middlename: 'N/A', lastname: 'Reyes' }, 'ANA LUZ REYES'],
  [{ name: 'Ana L. Reyes' }, 'ANA L. REYES'],
  [{ suffix: 'Jr.' }, 'SIGNATURE OVER PRINTED NAME'],
])('%j signs as %s', (signatory, printed) => {
  expect(signatoryName(signatory)).toBe(printed);
});

test('an empty name takes the fallback, which may be empty too', () => {
  expect(signatoryName(' ', 'Class Adviser')).toBe('CLASS ADVISER');
  // The default text stands in for a fallback left out or undefined; an empty one counts as given
  // and stays empty.
  expect(signatoryName(undefined, '')).toBe('');
});
