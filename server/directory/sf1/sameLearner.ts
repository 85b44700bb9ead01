import { dateLabel } from '../../../src/app/dates/calendarDates.ts';
import { partOrNone, surnameOrNone } from '../../../src/app/personNames.ts';
import { plainText } from '../../../src/app/textSearch.ts';
import {
  fitsFirstName,
  givenName,
  hasSameFirstName,
  mayBeSamePerson,
  type Name,
} from '../../app/samePerson.ts';
import type { Call } from '../../core/request.ts';
import { sectionOfPlace } from '../learners.ts';

/** Forms write a name in other ways than the records. These rules tell whether both mean the same learner. */

export type Stored = Name & { id: number; lrn: string; birthdate: string | null; sex: string };

const allGiven = ({ firstname, middlename }: Name) =>
  givenName([firstname, middlename].filter(Boolean).join(' '));

/** "Isagani G." is also Isagani Garcia. Some forms have no comma between the first name and the middle name. */
const isShortFor = (one: string, other: string) =>
  one === other || (/ \p{L}$/u.test(one) && other.startsWith(one));
const agree = (one: Name, other: Name) =>
  isShortFor(allGiven(one), allGiven(other)) || isShortFor(allGiven(other), allGiven(one));

const surname = ({ lastname }: Name) => plainText(surnameOrNone(lastname));

/** For two names with one LRN. Twins have the same last name and birth date, and their numbers get swapped. */
export const isSame = (learner: Stored, name: Name, birthdate: string | null) =>
  (fitsFirstName(learner.firstname, name.firstname) || agree(learner, name)) &&
  (surname(learner) === surname(name) || learner.birthdate === birthdate);

const spelled = (text: string) => plainText(text).replaceAll(' ', '');

/** Initials tell little, as "C." may stand for Dela Cruz; and without a comma, the middle name is part of the first name. */
function hasOtherMiddleName(learner: Stored, name: Name): boolean {
  const [one = '', other = ''] = [learner, name].map(({ middlename }) => spelled(partOrNone(middlename)));
  return hasSameFirstName(learner, name) && one !== other && Math.min(one.length, other.length) > 2;
}

/** What the record says in place of what the form says. Either may have been corrected since. */
export function differencesOnRecord(
  learner: Stored,
  name: Name,
  { birthdate, sex }: { birthdate: string | null; sex: string | null },
): string {
  // Some forms have the day before the month throughout.
  const dayFirst = birthdate?.replace(/-(..)-(..)$/, '-$2-$1');
  const isOtherDay = birthdate && birthdate !== learner.birthdate && dayFirst !== learner.birthdate;
  return [
    spelled(surname(learner)) !== spelled(surname(name)) && `the last name ${learner.lastname}`,
    // Ana and Ana Marie may be twins, with each other's numbers.
    !hasSameFirstName(learner, name) && !agree(learner, name) && `the first name ${learner.firstname}`,
    hasOtherMiddleName(learner, name) && `the middle name ${learner.middlename}`,
    isOtherDay && `the birth date ${dateLabel(learner.birthdate)}`,
    sex && sex !== learner.sex && `the sex ${learner.sex}`,
  ]
    .filter(Boolean)
    .join(', ');
}

/** For two names with one birth date or in one workbook. The middle name may be missing in one place. */
export const hasSameName = (one: Name, other: Name) =>
  surname(one) === surname(other) &&
  (agree(one, other) || (hasSameFirstName(one, other) && !(one.middlename && other.middlename)));

/** `section` is the class that they are in. */
export type Namesake = Stored & { section: string | null };

/** Who is on record with this name and birth date, under another LRN. */
export const namesakeOf = (
  { db, viewer }: Call,
  name: Name,
  birthdate: string | null,
  lrn: string,
): Namesake | undefined =>
  db
    .all<Namesake>(
      `SELECT l.*, s.section_name AS section FROM learners l LEFT JOIN sections s ON s.id = ${sectionOfPlace(viewer)}
       WHERE l.birthdate = ? AND l.school_id = ? AND l.lrn <> ? ORDER BY s.id IS NULL, l.is_active DESC`,
      [birthdate, viewer.school_id, lrn],
    )
    .find((learner) => hasSameName(learner, name) || mayBeSamePerson(learner, name));
