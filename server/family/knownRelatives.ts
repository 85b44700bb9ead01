import { plainText } from '../../src/app/textSearch.ts';
import type { SubmittedRelative } from '../../src/home/notifications/records.ts';
import { hasSameMiddleName, type Name } from '../app/samePerson.ts';
import type { Database } from '../core/database.ts';
import { idList } from '../directory/reach.ts';
import { hasNumber, shareContact } from './contacts.ts';
import { isCalled, isFullName, isOtherMan, nameOf } from './namedTwice.ts';

type OnRecord = Name & { id: number; contact_number: string | null; email: string | null };
type Link = { parent_id: number; relationship: string; guardian_relationship: string | null };

export type Known = {
  member: SubmittedRelative;
  /** The record that this person has already. */
  parent: number | null;
  /** Somebody on record has the same name, and may or may not be this person. */
  hasNamesake: boolean;
  /** By a number, the learner could tell whether it is. */
  hasNumber: boolean;
};

/**
 * Who of the new people of a submission is on record already: one person has one record. Whoever is taken for somebody
 * reads the records of that person's children, so a name alone isn't enough. It takes the phone number or the e-mail
 * address, or a child in common with somebody else of this family: with whoever was found by these, or by full names.
 */
export function knownRelatives(db: Database, learner: number, members: SubmittedRelative[]): Known[] {
  const links = db.all<Link>(
    'SELECT parent_id, relationship, guardian_relationship FROM family_links WHERE learner_id = ?',
    [learner],
  );
  const people = members
    .filter(({ parent_id }) => !parent_id)
    // Of two who are called alike, the parent is rather the one on record.
    .sort((one, other) => Number(one.relationship === 'guardian') - Number(other.relationship === 'guardian'))
    .map((member) => ({
      member,
      namesakes: namesakesOf(db, learner, member),
      parent: null as number | null,
    }));
  type Person = (typeof people)[number];

  const isFree = ({ member }: Person, { id }: OnRecord) => {
    const link = links.find(({ parent_id }) => parent_id === id);
    return (
      !people.some(({ parent }) => parent === id) &&
      (!link || (link.relationship === 'guardian' && !isSonOf(member, link.guardian_relationship)))
    );
  };
  const fullNamesakes = ({ member, namesakes }: Person) =>
    namesakes.filter((one) => isFullName(one.middlename) && hasSameMiddleName(one, nameOf(member)));
  const familyBeside = (person: Person) => [
    ...links.map(({ parent_id }) => parent_id),
    ...people.flatMap((other) =>
      other === person ? [] : [other.parent ?? 0, ...fullNamesakes(other).map(({ id }) => id)],
    ),
  ];
  for (const person of people) {
    const known = person.namesakes.find((one) => isFree(person, one) && shareContact(one, person.member));
    person.parent = known?.id ?? null;
  }
  const certain = [...links.map(({ parent_id }) => parent_id), ...people.map(({ parent }) => parent ?? 0)];
  for (const person of people) {
    const family = familyBeside(person);
    const free = person.namesakes.filter((one) => isFree(person, one));
    const known =
      fullNamesakes(person).find((one) => free.includes(one) && hasChildWith(db, one.id, family)) ??
      free.find((one) => hasChildWith(db, one.id, certain, person.member.relationship));
    person.parent ??= known?.id ?? null;
  }
  return people.map((person) => {
    const free = person.parent ? [] : person.namesakes.filter((one) => isFree(person, one));
    return {
      member: person.member,
      parent: person.parent,
      hasNamesake: free.length > 0,
      hasNumber: free.some(hasNumber),
    };
  });
}

/** Those of the name at the learner's school. Of several records of one person, the one that an account opens comes first. */
function namesakesOf(db: Database, learner: number, member: SubmittedRelative): OnRecord[] {
  const name = nameOf(member);
  return db
    .all<OnRecord>(
      `SELECT p.id, p.firstname, p.middlename, p.lastname, p.suffix, p.contact_number, p.email FROM parents p
       WHERE p.school_id = (SELECT school_id FROM learners WHERE id = :learner) AND p.is_active = 1
         AND p.search_text LIKE :surname || '%'
       ORDER BY EXISTS (SELECT 1 FROM users u WHERE u.parent_id = p.id) DESC, p.id`,
      { learner, surname: plainText(name.lastname) },
    )
    .filter((person) => isCalled(person, member));
}

const isSonOf = ({ relationship }: SubmittedRelative, guardian: string | null) =>
  relationship === 'father' && isOtherMan(guardian);

/** `as` tells a father from a grandfather of the same name. */
const hasChildWith = (db: Database, parent: number, others: number[], as: string | null = null): boolean =>
  db.get(
    `SELECT 1 FROM family_links own
     JOIN family_links f ON f.learner_id = own.learner_id AND f.parent_id <> own.parent_id
     WHERE own.parent_id = :parent AND (:as IS NULL OR own.relationship = :as)
       AND f.parent_id IN (SELECT value FROM json_each(:others))`,
    { parent, as, others: idList(others) },
  ) !== undefined;
