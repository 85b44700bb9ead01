import type { FamilyProfileRequest, SubmittedRelative } from '../../src/home/notifications/records.ts';
import { notify } from '../app/notify.ts';
import { notifyStaff, settleNotices } from '../app/staffNotices.ts';
import type { Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { classListKeepers } from '../core/callers.ts';
import { invalid, notFound, overtaken } from '../core/errors.ts';
import { oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { inPresentYear, isWithinScope } from '../directory/reach.ts';
import { learnersInCare } from './familyEdits.ts';

/** What learners say of their families counts once the adviser or the school's offices have approved it. */
export const familyRequestRoutes: Routes = {
  'GET /family-profile/requests/:id': classListKeepers(familyRequest),
  'POST /family-profile/requests/:id/review': classListKeepers(review),
};

const pathOf = (request: number) => `/parents?family_request=${request}`;

export function tellFamilyReviewers(call: Call, learner: number, request: number): void {
  const { db, viewer } = call;
  const place = db.get<{
    id: number;
    school_id: number;
    adviser_id: number | null;
    name: string;
    section_name: string;
  }>(
    `SELECT s.id, s.school_id, s.adviser_id, s.section_name, l.spoken_name AS name FROM class_places e
     JOIN sections s ON s.id = e.section_id JOIN learners l ON l.id = e.learner_id
     WHERE e.learner_id = ? AND e.school_year_id = ?`,
    [learner, viewer.school_year_id],
  );
  if (!place) return;
  const { school_id, adviser_id, name, section_name } = place;
  notifyStaff(
    call,
    school_id,
    (standing, { teacher_id }) =>
      (standing.capabilities.has('tavrel.master_data.write') &&
        standing.reach.has('school') &&
        isWithinScope(db, standing, place.id)) ||
      (standing.capabilities.has('tavrel.section_enrollment.write') &&
        teacher_id !== null &&
        teacher_id === adviser_id),
    {
      title: 'Family details to review',
      body: `${name} · ${section_name}`,
      path: pathOf(request),
      tone: 'warning',
    },
  );
}

type Stored = Omit<FamilyProfileRequest, 'learner' | 'section' | 'members'> & {
  id: number;
  learner_id: number;
  name: string;
  section_name: string | null;
  members: string;
};

function requireRequest(call: Call): Stored {
  const stored = call.db.get<Stored>(
    `SELECT r.id, r.learner_id, r.members, r.status, r.created_at AS submitted_at, l.spoken_name AS name,
       (SELECT s.section_name FROM class_places e JOIN sections s ON s.id = e.section_id
        WHERE e.learner_id = l.id AND e.school_year_id = r.school_year_id) AS section_name
     FROM family_requests r JOIN learners l ON l.id = r.learner_id WHERE r.id = ?`,
    [pathId(call)],
  );
  // It waits now, whichever year the page shows.
  const isInCare = (learner: number) =>
    [call, inPresentYear(call)].some((asked) => learnersInCare(asked, [learner]).length > 0);
  if (!stored || !isInCare(stored.learner_id)) {
    throw notFound('This submission was not found.');
  }
  return stored;
}

const membersOf = ({ members }: Stored) => JSON.parse(members) as SubmittedRelative[];

function familyRequest(call: Call): FamilyProfileRequest {
  const stored = requireRequest(call);
  const { name, section_name, status, submitted_at } = stored;
  return {
    learner: { name },
    section: section_name ? { name: section_name } : null,
    status,
    submitted_at,
    members: membersOf(stored),
  };
}

function review(call: Call): null {
  const { db, body } = call;
  const { decision, note } = readFields(body, {
    decision: oneOf('approved', 'rejected'),
    note: optional(text(1_000)),
  });
  const stored = requireRequest(call);
  const { id, learner_id: learner } = stored;
  if (decision === 'rejected' && !note) throw invalid({ note: ['Say what the learner needs to correct.'] });
  if (stored.status !== 'pending') throw overtaken('A colleague has reviewed this submission already.');
  if (decision === 'approved') for (const member of membersOf(stored)) record(call, learner, member);
  db.run('UPDATE family_requests SET status = ?, review_note = ? WHERE id = ?', [decision, note, id]);
  settleNotices(call, pathOf(id));
  notify(
    call,
    { learner },
    {
      title: decision === 'approved' ? 'Your family details were approved' : 'Correct your family details',
      body: note ?? 'They are on record now.',
      path: '/settings/profile?tab=family',
      tone: decision === 'approved' ? 'success' : 'warning',
    },
  );
  nameLearner(call.event, [learner]);
  call.event.details = `Family details: ${decision}`;
  return null;
}

function record(call: Call, learner: number, member: SubmittedRelative): void {
  const { db } = call;
  const { relationship, guardian_relationship, parent_id, lastname } = member;
  if (parent_id) {
    // All else was copied from the record, which may have changed since.
    db.run(
      `UPDATE parents SET lastname = ? WHERE id = ?
         AND id IN (SELECT parent_id FROM family_links WHERE learner_id = ?)`,
      [lastname, parent_id, learner],
    );
    return;
  }
  const links = 'SELECT 1 FROM family_links WHERE learner_id = ? AND relationship = ?';
  if (relationship !== 'guardian' && db.get(links, [learner, relationship])) {
    throw overtaken(`A ${relationship} is on record by now. Return the submission for correction.`);
  }
  db.run(
    `INSERT INTO family_links (parent_id, learner_id, relationship, guardian_relationship) VALUES (?, ?, ?, ?)
     ON CONFLICT (parent_id, learner_id) DO NOTHING`,
    [
      knownRelative(call, learner, member) ?? newParent(call, learner, member),
      learner,
      relationship,
      guardian_relationship || null,
    ],
  );
}

/** The parent of a brother or sister who has this name: one person has one record. */
function knownRelative({ db }: Call, learner: number, member: SubmittedRelative): number | null {
  const known = db.get<{ id: number }>(
    `SELECT p.id FROM family_links own JOIN family_links sibling ON sibling.parent_id = own.parent_id
     JOIN family_links f ON f.learner_id = sibling.learner_id JOIN parents p ON p.id = f.parent_id AND p.is_active = 1
     WHERE own.learner_id = ? AND lower(p.firstname) = lower(?) AND lower(p.lastname) = lower(?)`,
    [learner, member.firstname ?? '', member.lastname],
  );
  return known?.id ?? null;
}

function newParent({ db }: Call, learner: number, member: SubmittedRelative): number {
  const { firstname = '', middlename, lastname, contact_number, email, occupation, is_deceased } = member;
  return db.run(
    `INSERT INTO parents (school_id, firstname, middlename, lastname, contact_number, email, occupation, is_deceased)
     SELECT school_id, ?, ?, ?, ?, ?, ?, ? FROM learners WHERE id = ?`,
    [
      firstname,
      middlename || null,
      lastname,
      contact_number || null,
      email || null,
      occupation || null,
      Boolean(is_deceased),
      learner,
    ],
  ).id;
}
