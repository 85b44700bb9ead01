import { surnameOrNone } from '../../../src/app/personNames.ts';
import { plainText } from '../../../src/app/textSearch.ts';
import { givenName, hasSameFirstName, type Name } from '../../app/samePerson.ts';
import type { Call } from '../../core/request.ts';
import { sectionOfPlace } from '../learners.ts';

/** Forms write a name in other ways than the records. Here is told whether both mean the same learner. */

export type Stored = Name & { id: number; lrn: string; birthdate: string | null };

const allGiven = ({ firstname, middlename }: Name) =>
  givenName([firstname, middlename].filter(Boolean).join(' '));

/** "Isagani G." is also Isagani Garcia. Some forms have no comma between the first name and the middle name. */
const isShortFor = (one: string, other: string) =>
  one === other || (/ \p{L}$/u.test(one) && other.startsWith(one));
const agree = (one: Name, other: Name) =>
  isShortFor(allGiven(one), allGiven(other)) || isShortFor(allGiven(other), allGiven(one));

const surname = ({ lastname }: Name) => plainText(surnameOrNone(lastname));

/** Of two with one LRN. Twins have one last name and one birth date, and their numbers get swapped. */
export const isSame = (learner: Stored, name: Name, birthdate: string | null) =>
  (hasSameFirstName(learner, name) || agree(learner, name)) &&
  (surname(learner) === surname(name) || learner.birthdate === birthdate);

/** Of two with one birth date or in one workbook. The middle name may be missing in one place. */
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
    .find((learner) => hasSameName(learner, name));
