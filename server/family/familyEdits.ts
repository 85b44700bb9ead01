/*
 * Serves the requests that change a parent's family status, a parent's contact details and the
 * guardian of a learner. Each handler first checks, through learnersInCare, that the viewer has a
 * learner concerned in care, and only then reads the body and writes. The id in the path is a
 * parent on two routes and a learner on the guardian route. An adult can become guardian only when
 * already linked to the family, and can be taken off only where such a link remains, so the
 * queries in nameGuardian and mayBeLeft have to stay in step.
 */
import { familyStatuses, guardianRelationships, notTheGuardian } from '../../src/family/familyChoices.ts';
import { notify } from '../app/notify.ts';
import type { Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { classListKeepers } from '../core/callers.ts';
import { changesOf } from '../core/changes.ts';
import { forbidden, invalid } from '../core/errors.ts';
import { emailAddress, id, oneOf, optional, readFields, text } from '../core/fields.ts';
import { distinct } from '../core/lists.ts';
import { type Call, pathId } from '../core/request.ts';
import { undoable } from '../core/undoable.ts';
import { editableSections } from '../directory/learners.ts';
import { amongPresent, idList, learnerIdsInReach } from '../directory/reach.ts';
import { passOnCashOfParent } from '../payments/remittances.ts';
import { takeOffRecord } from './relativesOnRecord.ts';

export const familyEditRoutes: Routes = {
  'PUT /family-links/parents/:id/status': classListKeepers(saveStatus),
  'POST /family-links/students/:id/guardian': undoable(classListKeepers(nameGuardian), isNamedOtherwise),
  'PUT /community/parents/:id': classListKeepers(saveContact),
};

/** Those of the learners whose family the viewer may change. */
export function learnersInCare(call: Call, learners: number[]): number[] {
  const editable = editableSections(amongPresent(call));
  // Each list travels as one JSON parameter that json_each unfolds into rows, so the SQL stays the
  // same for any length and an empty list matches nobody. A learner with two matching places would
  // come back twice, so treat the result as a set.
  const found = call.db.all<{ id: number }>(
    `SELECT learner_id AS id FROM class_places
     WHERE learner_id IN (SELECT value FROM json_each(?))
       AND section_id IN (SELECT value FROM json_each(?))`,
    [idList(learners), idList(editable.map((section) => section.id))],
  );
  return found.map(({ id }) => id);
}

/** The parent of the path, whom the audit log then names. The answer is the same whether one exists or not. */
function requireParent(call: Call): number {
  const parent = pathId(call);
  const links = call.db.all<{ id: number; name: string }>(
    `SELECT f.learner_id AS id, p.spoken_name AS name FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE p.id = ? AND p.is_active = 1`,
    [parent],
  );
  const learners = links.map((link) => link.id);
  // An unknown id, an inactive parent and a parent without learners all leave the list empty, so
  // they end in the same refusal as a parent out of the viewer's care. One learner in care is
  // enough.
  if (!learnersInCare(call, learners).length) {
    throw forbidden('Only the adviser of their learner and the registrar change the records of a parent.');
  }
  call.event.details = links[0]?.name ?? null;
  return parent;
}

function saveStatus(call: Call): null {
  const { db, body } = call;
  const parent = requireParent(call);
  const { status, related_parent_id: other } = readFields(body, {
    status: oneOf(...familyStatuses.map(({ value }) => value)),
    related_parent_id: optional(id),
  });
  // Folds the two columns into the single value the form uses: the deceased flag wins, and a
  // missing family status reads as 'none'. It has to be read before the UPDATE, since the steps
  // below compare against it.
  const former = db.get<{ status: string }>(
    `SELECT CASE WHEN is_deceased THEN 'deceased' ELSE COALESCE(family_status, 'none') END AS status
     FROM parents WHERE id = ?`,
    [parent],
  );
  changesOf({ formerValues: call.formerValues, body: { status } }, former ?? {});
  // The reverse of the CASE above: 'deceased' sets the flag and clears family_status, 'none'
  // clears both, and any other status is stored as it is with the flag off.
  db.run('UPDATE parents SET is_deceased = ?, family_status = ? WHERE id = ?', [
    status === 'deceased',
    status === 'none' || status === 'deceased' ? null : status,
    parent,
  ]);
  // Holds only when the parent enters or leaves 'deceased': 'none' to 'deceased' passes,
  // 'deceased' to 'deceased' doesn't. It runs after the UPDATE, so the call already finds the new
  // flag in the table.
  if ((status === 'deceased') !== (former?.status === 'deceased')) passOnCashOfParent(call, parent);
  // It may have been shared with a parent whom the form no longer names.
  db.run('DELETE FROM parent_unions WHERE ? IN (parent_one_id, parent_two_id) AND status = ?', [
    parent,
    former?.status ?? null,
  ]);
  if (!other) return null;
  // The last condition rules out a parent paired with themselves, who would otherwise share every
  // learner of their own.
  const shared = db.get(
    `SELECT 1 FROM family_links f JOIN family_links o ON o.learner_id = f.learner_id
     WHERE f.parent_id = ? AND o.parent_id = ? AND f.parent_id <> o.parent_id`,
    [parent, other],
  );
  if (!shared) throw invalid({ related_parent_id: ['The two parents have no learner in common.'] });
  // The smaller id goes first, so a couple has one form whichever of them is in the path: 12 with
  // 7 and 7 with 12 both become [7, 12].
  const pair = [Math.min(parent, other), Math.max(parent, other)];
  if (status === 'none') {
    db.run('DELETE FROM parent_unions WHERE parent_one_id = ? AND parent_two_id = ?', pair);
  } else {
    // The values go in by position, so the table's columns must stay in the order first parent,
    // second parent, status.
    db.run('INSERT OR REPLACE INTO parent_unions VALUES (?, ?, ?)', [...pair, status]);
  }
  return null;
}

/**
 * Those of the learners whose guardian this adult can stop being. Only who stays on record with a brother or sister whom the
 * viewer knows can be marked again.
 */
export function mayBeLeft({ db, viewer }: Call, adult: number, learners: number[]): number[] {
  // Follows the adult's guardian link to another active parent of the learner, from there to a
  // different child of that parent, and back to the adult, who must be linked to that child too.
  // Say adult 9 is guardian of learners 1 and 2, both children of mother 5: learner 1 is found
  // with sibling 2. Without mother 5 in common nothing is found, as nameGuardian would then have
  // no path back to the adult.
  const found = db.all<{ id: number; sibling: number }>(
    `SELECT DISTINCT own.learner_id AS id, stays.learner_id AS sibling FROM family_links own
     JOIN family_links shared ON shared.learner_id = own.learner_id AND shared.parent_id <> own.parent_id
     JOIN parents p ON p.id = shared.parent_id AND p.is_active = 1
     JOIN family_links sibling ON sibling.parent_id = p.id AND sibling.learner_id <> own.learner_id
     JOIN family_links stays ON stays.learner_id = sibling.learner_id AND stays.parent_id = own.parent_id
     JOIN learners l ON l.id = stays.learner_id AND l.is_active = 1
     WHERE own.parent_id = ? AND own.relationship = 'guardian'
       AND own.learner_id IN (SELECT value FROM json_each(?))`,
    [adult, idList(learners)],
  );
  // A learner stays if at least one sibling is in the viewer's reach. Several siblings give
  // several rows for the same learner, hence the distinct below.
  const left = found.filter(({ sibling }) => learnerIdsInReach(db, viewer, sibling).length > 0);
  return distinct(left, ({ id }) => id).map(({ id }) => id);
}

/** A colleague has taken back by now what this press had said. */
function isNamedOtherwise(call: Call): boolean {
  const { parent_id, guardian_relationship } = call.body;
  // Runs on the raw body, before readFields has checked it, which is why parent_id goes through
  // Number here.
  const link = call.db.get<{ guardian_relationship: string | null }>(
    'SELECT guardian_relationship FROM family_links WHERE parent_id = ? AND learner_id = ?',
    [Number(parent_id), pathId(call)],
  );
  // No link counts as "not the guardian", so a removal that still stands compares as equal.
  return (link ? link.guardian_relationship : notTheGuardian.value) !== guardian_relationship;
}

function nameGuardian(call: Call): null {
  const { db, body, event } = call;
  const learner = pathId(call);
  if (!learnersInCare(call, [learner]).length) {
    throw forbidden('Only the adviser of this learner and the registrar name a guardian.');
  }
  const { parent_id, guardian_relationship } = readFields(body, {
    parent_id: id,
    guardian_relationship: oneOf(...[...guardianRelationships, notTheGuardian].map(({ value }) => value)),
  });
  // Removal branches off before the family check below, because removeGuardian has its own
  // conditions.
  if (guardian_relationship === notTheGuardian.value) return removeGuardian(call, learner, parent_id);
  // A guardian sees the learner's records: strangers have to be verified first.
  const links = db.all<{ learner_id: number; relationship: string }>(
    `SELECT f.learner_id, f.relationship FROM family_links f JOIN parents p ON p.id = f.parent_id AND p.is_active = 1
     WHERE p.id = :parent AND f.learner_id IN (SELECT sibling.learner_id FROM family_links own
       JOIN family_links sibling ON sibling.parent_id = own.parent_id WHERE own.learner_id = :learner)`,
    { parent: parent_id, learner },
  );
  if (!links.length) {
    throw invalid({ parent_id: ['The school has yet to verify that this adult belongs to the family.'] });
  }
  // An adult linked only to a sibling has no link to this learner yet and falls back to
  // 'guardian'. So the father of a half-sister can become guardian here, while this learner's own
  // father is refused.
  const former = links.find(({ learner_id }) => learner_id === learner)?.relationship ?? 'guardian';
  if (former !== 'guardian') {
    throw invalid({ parent_id: ['A mother or father cannot be marked as guardian.'] });
  }
  // On a conflict only guardian_relationship changes. The check above has made sure that an
  // existing row is a guardian's, so no mother or father is relabelled.
  db.run(
    `INSERT INTO family_links (parent_id, learner_id, relationship, guardian_relationship)
     VALUES (?, ?, 'guardian', ?)
     ON CONFLICT (parent_id, learner_id) DO UPDATE SET guardian_relationship = excluded.guardian_relationship`,
    [parent_id, learner, guardian_relationship],
  );
  // The links were read before the INSERT, so this tells a new guardian from a reworded one.
  // Changing 'Aunt' to another relationship sends no notice, but the learner is still named for
  // the audit log below.
  if (!links.some(({ learner_id }) => learner_id === learner)) tellFamily(call, learner, parent_id, 'is now');
  nameLearner(event, [learner]);
  return null;
}

function removeGuardian(call: Call, learner: number, adult: number): null {
  const link = 'SELECT 1 FROM family_links WHERE parent_id = ? AND learner_id = ?';
  // A colleague was faster.
  if (!call.db.get(link, [adult, learner])) return null;
  // Checked on the server again, since the list of learners who may be left was sent with an
  // earlier answer and links may have changed since.
  if (!mayBeLeft(call, adult, [learner]).length) {
    throw invalid({
      guardian_relationship: [
        'Only a guardian who stays on record with a brother or sister can be taken off here.',
      ],
    });
  }
  // Before it happens: the guardian is told, too.
  tellFamily(call, learner, adult, 'is no longer');
  takeOffRecord(call.db, learner, [], [{ id: adult, added: {}, isOwner: true }]);
  return null;
}

/** A guardian reads the learner's records. */
function tellFamily(call: Call, learner: number, adult: number, is: 'is now' | 'is no longer'): void {
  const { db, event } = call;
  const names = db.get<{ adult: string; learner: string }>(
    'SELECT p.spoken_name AS adult, l.spoken_name AS learner FROM parents p, learners l WHERE p.id = ? AND l.id = ?',
    [adult, learner],
  );
  // The same sentence serves as the notice and as the details of the audit event, which keeps the
  // two in agreement.
  const body = `${names?.adult} ${is} on record as a guardian of ${names?.learner}.`;
  // The adult can read it afterwards, too.
  const users = db.all<{ id: number }>('SELECT id FROM users WHERE parent_id = ?', [adult]);
  const whom = { learner, parentsOf: learner, users: users.map(({ id }) => id) };
  notify(call, whom, { title: 'Guardian on record', body, path: '/parents' });
  nameLearner(event, [learner]);
  event.details = body;
}

/** Changes what the request names: whoever may not see the contacts can't know what else to send. */
function saveContact(call: Call): null {
  const { db } = call;
  const parent = requireParent(call);
  const former = db.get('SELECT contact_number, email FROM parents WHERE id = ?', [parent]);
  // Only what changesOf hands back is validated and written, so an old address that would fail
  // today's check doesn't block a new phone number.
  const changes = changesOf(call, former ?? {});
  const contact = readFields(changes, { contact_number: optional(text(30)), email: optional(emailAddress) });
  for (const name of ['contact_number', 'email'] as const) {
    // The column name comes from the fixed list above and not from the request; the value is bound
    // as a parameter. A field that is absent from the changes keeps its stored value.
    if (name in changes) db.run(`UPDATE parents SET ${name} = ? WHERE id = ?`, [contact[name], parent]);
  }
  return null;
}
