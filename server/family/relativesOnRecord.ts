import type { SubmittedRelative } from '../../src/home/notifications/records.ts';
import { closeParentRecord, openWaitingAccounts } from '../app/parentAccounts.ts';
import type { Database } from '../core/database.ts';
import { overtaken } from '../core/errors.ts';
import { knownRelatives } from './knownRelatives.ts';
import { isCalled } from './namedTwice.ts';

const details = ['middlename', 'contact_number', 'email', 'occupation'] as const;
type Details = Partial<Record<(typeof details)[number], string>>;

/** Somebody who wasn't on the learner's record, with what the approval has changed on the record that they had. */
export type PutOnRecord = {
  id: number;
  firstname?: string;
  added: Details;
  /** Named as deceased, and living until then. */
  died?: boolean;
  /** The record is new, or had an account before: whoever has that is this person, and not somebody taken for them. */
  isOwner?: boolean;
};

/** Puts the people of a submission on the learner's record, and answers who wasn't there before. */
export function putOnRecord(db: Database, learner: number, members: SubmittedRelative[]): PutOnRecord[] {
  const known = knownRelatives(db, learner, members);
  for (const { parent_id, lastname } of members) {
    if (!parent_id) continue;
    // All else was copied from the record, which may have changed since.
    db.run(
      `UPDATE parents SET lastname = ? WHERE id = ?
         AND id IN (SELECT parent_id FROM family_links WHERE learner_id = ?)`,
      [lastname, parent_id, learner],
    );
  }
  const put = known.flatMap(({ member, parent }) => {
    const isOwner = !parent || hadAccount(db, learner, parent);
    const id = parent ?? newParent(db, learner, member);
    const added = addDetails(db, id, member);
    const died = Boolean(member.is_deceased) && recordDeath(db, id);
    if (!link(db, learner, id, member)) return [];
    return [{ id, firstname: member.firstname, added: parent ? added : {}, died, isOwner }];
  });
  openWaitingAccounts(db, learner);
  return put;
}

function newParent(db: Database, learner: number, member: SubmittedRelative): number {
  const { firstname = '', lastname, is_deceased } = member;
  return db.run(
    `INSERT INTO parents (school_id, firstname, lastname, is_deceased) SELECT school_id, ?, ?, ? FROM learners WHERE id = ?`,
    [firstname, lastname, Boolean(is_deceased), learner],
  ).id;
}

/** Not if the account may have come by this learner, whose guardian the person was until now. */
const hadAccount = (db: Database, learner: number, parent: number): boolean =>
  db.get(
    `SELECT 1 FROM users WHERE parent_id = :parent AND :learner NOT IN (
       SELECT learner_id FROM family_links WHERE parent_id = :parent)`,
    { learner, parent },
  ) !== undefined;

/** What stands there stays: it counts for brothers and sisters, too. */
function addDetails(db: Database, parent: number, member: SubmittedRelative): Details {
  const added: Details = {};
  for (const detail of details) {
    const value = member[detail];
    if (!value) continue;
    const { changes } = db.run(
      `UPDATE parents SET ${detail} = ? WHERE id = ? AND COALESCE(${detail}, '') = ''`,
      [value, parent],
    );
    if (changes > 0) added[detail] = value;
  }
  return added;
}

/** Answers whether the record said otherwise. */
const recordDeath = (db: Database, parent: number): boolean =>
  db.run('UPDATE parents SET is_deceased = 1 WHERE id = ? AND NOT is_deceased', [parent]).changes > 0;

/** It was said of somebody else. What was corrected since stays. */
function removeDetails(db: Database, { id, added, died }: PutOnRecord): void {
  if (died) db.run('UPDATE parents SET is_deceased = 0 WHERE id = ?', [id]);
  for (const detail of details) {
    db.run(`UPDATE parents SET ${detail} = NULL WHERE id = ? AND ${detail} = ?`, [id, added[detail] ?? null]);
  }
}

/** Answers whether the person wasn't there, or as the guardian only. */
function link(db: Database, learner: number, person: number, member: SubmittedRelative): boolean {
  const { relationship, guardian_relationship } = member;
  const isTaken = db.get('SELECT 1 FROM family_links WHERE learner_id = ? AND relationship = ?', [
    learner,
    relationship,
  ]);
  if (relationship !== 'guardian' && isTaken) {
    throw overtaken(`A ${relationship} is on record by now. Return the submission for correction.`);
  }
  const { changes } = db.run(
    `INSERT INTO family_links (parent_id, learner_id, relationship, guardian_relationship) VALUES (?, ?, ?, ?)
     ON CONFLICT (parent_id, learner_id) DO UPDATE
     SET relationship = excluded.relationship, guardian_relationship = excluded.guardian_relationship
     WHERE relationship <> excluded.relationship`,
    [person, learner, relationship, guardian_relationship || null],
  );
  return changes > 0;
}

/**
 * Takes those off the learner's record whom an approval has `put` there. An approval from before they were kept is known by
 * the names that it was about.
 */
export function takeOffRecord(
  db: Database,
  learner: number,
  members: SubmittedRelative[],
  put: PutOnRecord[] | null,
): void {
  const onRecord = db.all<{ id: number; firstname: string; lastname: string; relationship: string }>(
    `SELECT p.id, p.firstname, p.lastname, f.relationship FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE f.learner_id = ?`,
    [learner],
  );
  const isNamed = (parent: (typeof onRecord)[number]) =>
    members.some(
      (member) =>
        !member.parent_id && member.relationship === parent.relationship && isCalled(parent, member),
    );
  const known: PutOnRecord[] = put ?? onRecord.filter(isNamed).map(({ id }) => ({ id, added: {} }));
  const gone = known.flatMap((one) => {
    const parent = onRecord.find(({ id }) => id === one.id);
    return parent ? [{ ...one, firstname: one.firstname ?? parent.firstname }] : [];
  });
  if (gone.length === 0) throw overtaken('Nobody of this submission is on the learner’s record any more.');
  for (const person of gone) {
    const { id, firstname, isOwner } = person;
    removeDetails(db, person);
    db.run('DELETE FROM family_links WHERE learner_id = ? AND parent_id = ?', [learner, id]);
    closeParentRecord(db, learner, { parent: id, firstname, isOwner });
    // Whoever is named next time, in the same words or corrected ones, gets a record that says what is right.
    db.run(
      `UPDATE parents SET is_active = 0 WHERE id = :id
         AND NOT EXISTS (SELECT 1 FROM family_links WHERE parent_id = :id)
         AND NOT EXISTS (SELECT 1 FROM users WHERE parent_id = :id)`,
      { id },
    );
  }
}
