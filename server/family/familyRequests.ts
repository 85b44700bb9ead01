/*
 * Lets staff read a learner's family submission, then approve it, reject it or take an approval
 * back. Both routes load the row through requireRequest, which also decides whether the caller may
 * see it. An approval stores in put_on_record whom it added to the learner's record, and taking it
 * back hands that list on for removal. The version sent with a pending submission covers its
 * members together with their matches on record, so that approve can tell whether those matches
 * have changed since it was read.
 */
import type { FamilyProfileRequest, SubmittedRelative } from '../../src/home/notifications/records.ts';
import { notify } from '../app/notify.ts';
import { notifyStaff, settleNotices } from '../app/staffNotices.ts';
import type { Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { classListKeepers } from '../core/callers.ts';
import { manilaDate } from '../core/clock.ts';
import { forbidden, invalid, notFound, overtaken } from '../core/errors.ts';
import { flag, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { undoable } from '../core/undoable.ts';
import { versionOfStored } from '../core/version.ts';
import { inPresentYear, isWithinScope } from '../directory/reach.ts';
import { passOnCashOfParent } from '../payments/remittances.ts';
import { learnersInCare } from './familyEdits.ts';
import { knownRelatives } from './knownRelatives.ts';
import { refuseNamedTwice } from './namedTwice.ts';
import { reviewNews, reviewPath, tellNextReviewer } from './nextReviewer.ts';
import { type PutOnRecord, putOnRecord, takeOffRecord } from './relativesOnRecord.ts';

/** What learners say of their families counts once the adviser or the school's offices have approved it. */
export const familyRequestRoutes: Routes = {
  'GET /family-profile/requests/:id': classListKeepers(familyRequest),
  'POST /family-profile/requests/:id/review': undoable(classListKeepers(review), isDecidedAnew),
};

/**
 * Picks staff by two separate grounds: school-wide reach with this section in scope, or being the
 * teacher who stands as the section's adviser. The null check keeps a colleague without a teacher
 * id from matching a section without an adviser.
 */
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
  // Without a class in the viewer's school year there is no section to find reviewers by, so
  // nobody is told.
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
    reviewNews(request, name, section_name),
  );
  // With a move that is entered already, they go to the next adviser.
  const coming = db.all<{ section: number }>(
    'SELECT section_id AS section FROM enrollments WHERE learner_id = ? AND is_active = 1 AND enrolled_on > ?',
    [learner, manilaDate(call.now)],
  );
  // Comes after the notices above, because tellNextReviewer skips a user who has an unread notice
  // for the same request.
  for (const { section } of coming) tellNextReviewer(call, section, { learner });
}

/**
 * The row as the database holds it: members and put_on_record are JSON text, and section_name is
 * null if the learner has no class in the submission's school year.
 */
type Stored = Omit<FamilyProfileRequest, 'learner' | 'section' | 'members' | 'version'> & {
  id: number;
  learner_id: number;
  name: string;
  section_name: string | null;
  members: string;
  put_on_record: string | null;
};

function requireRequest(call: Call): Stored {
  const stored = call.db.get<Stored>(
    `SELECT r.id, r.learner_id, r.members, r.put_on_record, r.status, r.created_at AS submitted_at, l.spoken_name AS name,
       (SELECT s.section_name FROM class_places e JOIN sections s ON s.id = e.section_id
        WHERE e.learner_id = l.id AND e.school_year_id = r.school_year_id) AS section_name
     FROM family_requests r JOIN learners l ON l.id = r.learner_id WHERE r.id = ?`,
    [pathId(call)],
  );
  // It waits now, whichever year the page shows.
  const isInCare = (learner: number) =>
    [call, inPresentYear(call)].some((asked) => learnersInCare(asked, [learner]).length > 0);
  // A submission that doesn't exist and one outside the caller's care end in the same answer, so a
  // 404 doesn't disclose which it was.
  if (!stored || !isInCare(stored.learner_id)) {
    // Notices are found by their exact path, such as /parents?family_request=12 for request 12.
    // Somebody who was told of it learns why it is closed to them now.
    const wasTold = call.db.get('SELECT 1 FROM notifications WHERE user_id = ? AND path = ?', [
      call.viewer.account.id,
      reviewPath + pathId(call),
    ]);
    if (wasTold) throw forbidden('The learner’s present adviser reviews this submission.');
    throw notFound('This submission was not found.');
  }
  return stored;
}

const membersOf = ({ members }: Stored) => JSON.parse(members) as SubmittedRelative[];

function familyRequest(call: Call): FamilyProfileRequest {
  const stored = requireRequest(call);
  const { name, section_name, status, submitted_at } = stored;
  // Matches are looked up while a decision is open. Afterwards the members go out as they were
  // stored.
  const members = status === 'pending' ? withWhoIsKnown(call, stored) : membersOf(stored);
  return {
    learner: { name },
    section: section_name ? { name: section_name } : null,
    status,
    submitted_at,
    members,
    version: versionOfStored(members),
  };
}

/** An approval opens the learner's record to whoever is on record with other children already. */
function withWhoIsKnown({ db }: Call, stored: Stored): SubmittedRelative[] {
  // Parsed once and passed on: the lookup below compares member objects by identity, so a second
  // parse would find no match.
  const members = membersOf(stored);
  const known = knownRelatives(db, stored.learner_id, members);
  return members.map((member) => {
    // Members who came with a parent_id are left out by knownRelatives. They get a null parent
    // here, and the query below then finds no children, since nothing equals NULL in SQL.
    const { parent = null, hasNamesake, hasNumber } = known.find((one) => one.member === member) ?? {};
    const children = db.all<{ name: string }>(
      `SELECT l.spoken_name AS name FROM family_links f JOIN learners l ON l.id = f.learner_id
       WHERE f.parent_id = ? AND l.id <> ? ORDER BY l.birthdate, l.id`,
      [parent, stored.learner_id],
    );
    return {
      ...member,
      ...(children.length > 0 && { parent_of: children.map(({ name }) => name) }),
      ...(hasNamesake && { has_namesake: true }),
      ...(hasNumber && { has_number: true }),
    };
  });
}

/** A colleague has taken back by now what this press had approved. */
function isDecidedAnew(call: Call): boolean {
  // After an approval was taken back, the status is rejected while the repeated body still says
  // approved, so this answers true. If the decision still stands, the two are equal.
  const { status } = requireRequest(call);
  return status !== call.body.decision;
}

function review(call: Call): null {
  const { db, body } = call;
  const { decision, note, takes_back, version } = readFields(body, {
    decision: oneOf('approved', 'rejected'),
    note: optional(text(1_000)),
    takes_back: optional(flag, false),
    version: optional(text()),
  });
  const stored = requireRequest(call);
  const { id, learner_id: learner } = stored;
  // The note becomes the text of the learner's notice, so a rejection can't go without one.
  if (decision === 'rejected' && !note) throw invalid({ note: ['Say what the learner needs to correct.'] });
  const isTakenBack = decision === 'rejected' && takes_back;
  // Taking back starts from approved, every other decision from pending. A second press of either
  // kind therefore finds a changed status and is refused.
  if (stored.status !== (isTakenBack ? 'approved' : 'pending')) {
    throw overtaken('A colleague has reviewed this submission already.');
  }
  if (isTakenBack) {
    takeOffRecord(db, learner, membersOf(stored), stored.put_on_record && JSON.parse(stored.put_on_record));
  }
  // Runs before the status is written, since it may still refuse. A rejection leaves null here,
  // which also clears the list of an approval that was taken back.
  const put = decision === 'approved' ? approve(call, stored, version) : null;
  db.run('UPDATE family_requests SET status = ?, review_note = ?, put_on_record = ? WHERE id = ?', [
    decision,
    note,
    put && JSON.stringify(put),
    id,
  ]);
  settleNotices(call, reviewPath + id);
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
  // Both kinds of rejection are stored as rejected, so the event's details are where they differ.
  call.event.details = `Family details: ${isTakenBack ? 'approval taken back' : decision}`;
  return null;
}

/** Answers whom it has put on the learner's record. */
function approve(call: Call, stored: Stored, version: string | null): PutOnRecord[] {
  const { db } = call;
  const members = membersOf(stored);
  // A caller who sends no version skips this comparison. Otherwise the matches are worked out
  // anew: if a mother's record has been deactivated since, her parent_of is gone and the versions
  // differ.
  if (version && version !== versionOfStored(withWhoIsKnown(call, stored))) {
    throw overtaken('Others of this family have been put on record meanwhile. Read the details again first.');
  }
  // Compares with the record as it is now, and before anything is put on it: a parent may have
  // been added after the learner sent this.
  refuseNamedTwice(db, stored.learner_id, members);
  const put = putOnRecord(db, stored.learner_id, members);
  for (const { id, died } of put) if (died) passOnCashOfParent(call, id);
  return put;
}
