/*
 * Shows the family on record for a learner, and takes a submission with corrections or additions.
 * A submission changes neither the parents nor their links: it is stored as a pending request and
 * the reviewers are told. Both routes first pass through requireKept, so only who keeps the
 * learner's record gets any further. The submission is checked against the same profile that the
 * form is filled from.
 */
import type { FamilyProfile, FamilyRelationship } from '../../src/app/prompts/api.ts';
import type { Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { detailKeepers } from '../core/callers.ts';
import { invalid, notFound } from '../core/errors.ts';
import {
  type Check,
  emailAddress,
  flag,
  id,
  listOf,
  oneOf,
  optional,
  personName,
  readFields,
  text,
} from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { tellFamilyReviewers } from '../family/familyRequests.ts';
import { refuseNamedTwice } from '../family/namedTwice.ts';
import { ofOwnPresent, requireLearner } from './learnerInReach.ts';
import { keeps } from './learners.ts';

/** The family that a learner names, until the school has approved it. */
export const familyProfileRoutes: Routes = {
  'GET /family-profile/students/:id': detailKeepers((call) => familyProfile(ofOwnPresent(call))),
  'POST /family-profile/students/:id': detailKeepers((call) => submit(ofOwnPresent(call))),
};

function requireKept(call: Call): number {
  const learner = requireLearner(call);
  // A learner within reach whose record the viewer doesn't keep gets the same kind of answer as
  // one who doesn't exist.
  if (!keeps(call).of(learner)) throw notFound('This learner was not found.');
  return learner.id;
}

function familyProfile(call: Call): FamilyProfile {
  const { db, viewer } = call;
  const learner = requireKept(call);
  const links = db.all<{ relationship: FamilyRelationship }>(
    'SELECT DISTINCT relationship FROM family_links WHERE learner_id = ?',
    [learner],
  );
  const mother = db.get<NonNullable<FamilyProfile['mother']>>(
    `SELECT p.id, p.firstname, p.middlename, p.lastname, p.contact_number, p.email, p.occupation, p.is_deceased
     FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE f.learner_id = ? AND f.relationship = 'mother'`,
    [learner],
  );
  // Only the latest request of this school year counts, so one left pending last year doesn't
  // block a new one.
  const request = db.get<NonNullable<FamilyProfile['request']>>(
    `SELECT status, review_note FROM family_requests WHERE learner_id = ? AND school_year_id = ?
     ORDER BY id DESC LIMIT 1`,
    [learner, viewer.school_year_id],
  );
  return {
    relationships: links.map(({ relationship }) => relationship),
    mother: mother ?? null,
    request: request ?? null,
  };
}

function submit(call: Call): null {
  const { db, viewer, now } = call;
  const learner = requireKept(call);
  // Read before the fields, because the check of the email address compares with the mother on
  // record.
  const { mother, request: former } = familyProfile(call);
  // Who corrects a surname sends the address on record along unseen, also one that wouldn't be taken any more.
  const email: Check<string> = (value) =>
    mother?.email && value === mother.email ? { value: mother.email } : emailAddress(value);
  const { members } = readFields(call.body, {
    members: listOf(
      {
        relationship: oneOf('mother', 'father', 'guardian'),
        firstname: personName(),
        middlename: optional(personName()),
        lastname: personName(),
        contact_number: optional(text(30)),
        email: optional(email),
        occupation: optional(text(150)),
        is_deceased: optional(flag, false),
        guardian_relationship: optional(text(80)),
        parent_id: optional(id),
      },
      3,
    ),
  });
  // An empty list would leave the reviewers with nothing to approve.
  if (!members.length) throw invalid({ members: ['Name at least one parent or guardian.'] });
  // Without a mother on record, mother?.id is undefined and any parent_id is refused. Members
  // without one are new entries and pass.
  if (members.some(({ parent_id }) => parent_id && parent_id !== mother?.id)) {
    throw invalid({ members: ['Only the record of the learner’s own mother can be corrected here.'] });
  }
  // One pending request at a time: the next can follow once the status is no longer "pending".
  if (former?.status === 'pending') {
    throw invalid({ members: ['The former submission still waits for the school’s approval.'] });
  }
  refuseNamedTwice(db, learner, members);
  // By the time of the review, the record may read otherwise.
  const submitted = members.map((member) =>
    member.parent_id ? { ...member, previous_lastname: mother?.lastname } : member,
  );
  // The members are kept as JSON, with the mother's surname as it is now beside the corrected one.
  const { id: request } = db.run(
    `INSERT INTO family_requests (learner_id, school_year_id, members, status, created_at)
     VALUES (?, ?, ?, 'pending', ?)`,
    [learner, viewer.school_year_id, JSON.stringify(submitted), now.toISOString()],
  );
  // The request has to be stored first, as the reviewers are told of it by its id.
  tellFamilyReviewers(call, learner, request);
  nameLearner(call.event, [learner]);
  return null;
}
