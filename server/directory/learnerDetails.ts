/*
 * Puts together the reply for one learner's page in layers. The record comes first, already cut
 * down to what the reader may know; the family's number is added for those who answer for the
 * learner, and badges, photo date and payments for those who keep the record. A layer that is
 * withheld leaves its keys out instead of setting them to null, so a missing key means no access
 * and null means no data.
 */
import type { ProfileLearner } from '../../src/directory/learner/records.ts';
import type { Learner } from '../../src/directory/records.ts';
import type { LearnerDetails } from '../../src/home/dashboard/api.ts';
import type { Database } from '../core/database.ts';
import { readRecord } from '../core/records.ts';
import { type Call, pathId } from '../core/request.ts';
import { paymentProfile } from '../payments/learnerPayments.ts';
import { answersFor } from './learnerInReach.ts';
import { keeps, learnerOfPath } from './learners.ts';
import { leadershipOf, ptaBadgesOf } from './officers.ts';
import { otherInformation } from './otherInformation.ts';

/** In SQL with a learner `l`: whether the school can reach a parent or guardian. */
export const hasGuardian = `EXISTS (SELECT 1 FROM family_links f JOIN parents p ON p.id = f.parent_id
  WHERE f.learner_id = l.id AND p.is_active = 1 AND p.is_deceased = 0 AND p.contact_number <> '')`;

/** A learner as far as the reader may know them, with how the family can be reached. */
export function learnerDetails(call: Call): LearnerDetails & ProfileLearner {
  const { db, viewer } = call;
  const id = pathId(call);
  // Taken out of the rest because it needs turning into a boolean, and only if the record has it:
  // `Boolean(undefined)` would tell a reader without access that the answer is no.
  const { is_4ps, ...learner } = readRecord(call, learnerOfPath(call), id) as unknown as Learner;
  // The flag alone isn't enough: a subject teacher who has it still doesn't answer for the
  // learner. A learner without a section is asked about as section 0.
  const mayCall =
    viewer.flags.has('view_family_links') &&
    answersFor(call, { id: learner.id, section_id: learner.section_id ?? 0 });
  return {
    ...learner,
    name: learner.name ?? '',
    profile_photo_ready: Boolean(learner.profile_photo_ready),
    ...(is_4ps !== undefined && { is_4ps: Boolean(is_4ps) }),
    ...(mayCall && { guardian_contact_number: guardianNumber(db, learner.id) }),
    leadership_badges: leadershipOf(db, learner.id, viewer.school_year_id),
    ...(keeps(call).of(learner) && keptDetails(call, learner.id)),
  } as LearnerDetails & ProfileLearner;
}

/** For those who work with the learner's personal data. */
function keptDetails(call: Call, learner: number): Partial<ProfileLearner> {
  // `hasGuardian` refers to the learner as `l`, so the query must keep that alias.
  const row = call.db.get<{ learner_tags: string; reachable: number; photo: string | null }>(
    `SELECT l.learner_tags, ${hasGuardian} AS reachable,
       (SELECT updated_at FROM photos WHERE owner_type = 'school_photo' AND owner_id = l.id) AS photo
     FROM learners l WHERE l.id = ?`,
    [learner],
  );
  return {
    other_info_completed: otherInformation({ learner_tags: row?.learner_tags ?? '{}' }).completed,
    family_profile_badge: Boolean(row?.reachable),
    school_photo_updated_at: row?.photo ?? null,
    pta_badges: ptaBadgesOf(call, parentsOf(call.db, learner)),
    ...(call.viewer.flags.has('view_payments') && { payment_profile: paymentProfile(call, learner) }),
  };
}

/**
 * Every linked parent, also inactive or deceased ones, unlike in `guardianNumber`.
 */
const parentsOf = (db: Database, learner: number): number[] =>
  db
    .all<{ id: number }>('SELECT parent_id AS id FROM family_links WHERE learner_id = ?', [learner])
    .map(({ id }) => id);

/**
 * The oldest link with a usable number wins: if link 5 is to a deceased parent and 7 and 9 have
 * numbers, 7 is taken. The conditions are those of `hasGuardian` and must change with them, or the
 * badge would promise a number that isn't there.
 */
function guardianNumber(db: Database, learnerId: number): string | null {
  const guardian = db.get<{ contact_number: string }>(
    `SELECT p.contact_number FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE f.learner_id = ? AND p.is_active = 1 AND p.is_deceased = 0 AND p.contact_number <> '' ORDER BY f.id`,
    [learnerId],
  );
  return guardian?.contact_number ?? null;
}
