import { partOrNone, spokenName } from '../../src/app/personNames.ts';
import { plainText } from '../../src/app/textSearch.ts';
import { pronounsOf } from '../../src/family/pronouns.ts';
import { isSamePerson, type Name } from '../app/samePerson.ts';
import type { Database } from '../core/database.ts';
import { invalid } from '../core/errors.ts';

type Named = { firstname?: string; middlename?: string | null; lastname: string };
/** Somebody of a submission, as it is read or as it was stored, or of a learner's record. */
type Relative = Named & { relationship: string; guardian_relationship?: string | null };

/** A submission asks for no suffix, so none tells two people apart. */
export const nameOf = ({ firstname = '', middlename, lastname }: Named): Name => ({
  firstname,
  middlename: partOrNone(middlename) || null,
  lastname,
  suffix: null,
});

export const isCalled = (one: Named, other: Named) => isSamePerson(nameOf(one), nameOf(other));

export const isFullName = (name: string | null) => plainText(partOrNone(name)).length > 1;

/** Men of a family are often called alike. */
export const isOtherMan = (kind: string | null | undefined) =>
  /grand|lolo|brother|sibling|kuya/i.test(kind ?? '');

/** Whether a learner's guardian is the mother or father once more. A namesake has a middle name that the parent lacks. */
const isParentToo = (guardian: Relative, parent: Relative) =>
  isCalled(guardian, parent) &&
  (nameOf(parent).middlename !== null || !isFullName(nameOf(guardian).middlename)) &&
  !(parent.relationship === 'father' && isOtherMan(guardian.guardian_relationship));

/** A parent who is named as guardian, too, would be on record twice, or the number that stands there would be lost. */
export function refuseNamedTwice(db: Database, learner: number, members: Relative[]): void {
  const onRecord = db.all<Relative>(
    `SELECT p.firstname, p.middlename, p.lastname, f.relationship
     FROM family_links f JOIN parents p ON p.id = f.parent_id WHERE f.learner_id = ?`,
    [learner],
  );
  const parents = [...members, ...onRecord].filter(({ relationship }) => relationship !== 'guardian');
  for (const [place, member] of members.entries()) {
    if (member.relationship !== 'guardian') continue;
    const parent = parents.find((one) => isParentToo(member, one));
    if (!parent) continue;
    const { relationship } = parent;
    const { who, whose } = pronounsOf(relationship);
    throw invalid({
      [`members.${place}.firstname`]: [
        `${spokenName(nameOf(member))} is named as ${relationship} already. Leave the guardian out, and enter ${whose} number with the ${relationship}. If ${who} is on record, tell your adviser the number.`,
      ],
      [`members.${place}.middlename`]: ['If this is somebody else, enter the full middle name.'],
    });
  }
}
