/*
 * Reads the learners that payments are asked of, with the parents linked to them, and shapes them
 * for the workspace. membersOf fetches the rows; householdKinds sums them up by payer, and
 * learnerOf looks its learner up in that map. Both build the key through payerOf with perFamily
 * true, so the two agree. The map therefore has to be made before the learners are shaped.
 */
import type { PaymentLearner, PaymentsWorkspace } from '../../src/payments/records.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';
import { familyOf, householdKey, payerKey } from './ledger.ts';

/** A learner of a class that is asked for money. */
type Member = {
  learner_id: number;
  section_id: number;
  name: string;
  spoken_name: string;
  lrn: string;
  section_name: string;
  family: number | null;
  /**
   * The relationships of the family links joined by commas, such as 'mother,father'; null where
   * the learner has no link.
   */
  kinds: string | null;
  photo: number;
  /** Who has left the school owes nothing more, but what was paid stays in the books. */
  has_left: number;
};

/** What the figures of a contribution follow from. */
export const payerColumns = [...(['learner_id', 'section_id', 'family', 'has_left'] as const)];
export type Payer = Pick<Member, (typeof payerColumns)[number]>;
/**
 * With payerColumns these are all the fields of Member, so membersOf returns whole members for
 * them. The spread makes a mutable array, as membersOf takes no readonly one.
 */
export const memberColumns = [
  ...payerColumns,
  ...(['name', 'spoken_name', 'lrn', 'section_name', 'kinds', 'photo'] as const),
];

/**
 * Where only is null, the condition and its parameter are both left out. An empty array is truthy
 * and keeps the condition, so it does not stand for everyone.
 */
export function membersOf<Column extends keyof Member>(
  { db }: Call,
  columns: Column[],
  sections: Pick<SectionRow, 'id'>[],
  only: number[] | null,
): Pick<Member, Column>[] {
  return manyRows<Pick<Member, Column>>(
    db,
    columns,
    `SELECT e.learner_id, e.section_id, l.list_name AS name, l.spoken_name, l.lrn, s.section_name,
       ${familyOf('e.learner_id')} AS family,
       (SELECT group_concat(f.relationship) FROM family_links f WHERE f.learner_id = e.learner_id) AS kinds,
       ${hasPhoto()} AS photo,
       e.has_left
     FROM class_places e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     WHERE e.section_id IN (SELECT value FROM json_each(:sections))
       ${only ? 'AND e.learner_id IN (SELECT value FROM json_each(:only))' : ''}
     ORDER BY l.sort_name, l.id`,
    { sections: idList(sections.map(({ id }) => id)), ...(only && { only: idList(only) }) },
  );
}

export const payerOf = ({ learner_id, family }: Pick<Member, 'learner_id' | 'family'>, perFamily: boolean) =>
  payerKey(perFamily, learner_id, family);

type HouseholdKind = PaymentLearner['household_kind'];

/**
 * Counts mothers and fathers: 'mother,father' gives 2 and so 'parents', 'mother,guardian' gives 1
 * and so 'single_parent'. Other links alone make 'guardian', and null stays null.
 */
function kindOf(kinds: string | null): HouseholdKind {
  const parents = (kinds ?? '').split(',').filter((kind) => kind === 'mother' || kind === 'father').length;
  if (parents > 1) return 'parents';
  return parents === 1 ? 'single_parent' : kinds ? 'guardian' : null;
}

/** By payer. Where a brother or sister has both parents on record, the household has both. */
export function householdKinds(members: Member[]): Map<string, HouseholdKind> {
  const found = new Map<string, HouseholdKind>();
  for (const member of members) {
    const payer = payerOf(member, true);
    // Once 'parents' is found it stays; until then a later brother or sister replaces the value of
    // an earlier one.
    if (found.get(payer) !== 'parents') found.set(payer, kindOf(member.kinds));
  }
  return found;
}

export const learnerOf = (member: Member, households: Map<string, HouseholdKind>): PaymentLearner => ({
  id: member.learner_id,
  name: member.name,
  spoken_name: member.spoken_name,
  lrn: member.lrn,
  section_id: member.section_id,
  section_name: member.section_name,
  household_key: householdKey(member.family),
  household_kind: households.get(payerOf(member, true)) ?? null,
  profile_photo_ready: Boolean(member.photo),
});

/**
 * A parent of two of the learners comes back twice, once with each student_id. Parents who are not
 * active are left out.
 */
export function parentsOf({ db }: Call, members: Member[]): PaymentsWorkspace['parents'] {
  return manyRows<{ id: number; student_id: number; name: string; relationship: string }>(
    db,
    ['id', 'student_id', 'name', 'relationship'],
    `SELECT p.id, f.learner_id AS student_id, p.spoken_name AS name, f.relationship
     FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE p.is_active = 1 AND f.learner_id IN (SELECT value FROM json_each(:learners)) ORDER BY p.sort_name, f.id`,
    { learners: idList(members.map(({ learner_id }) => learner_id)) },
  ).map((link) => ({ ...link, is_guardian: link.relationship === 'guardian' }));
}
