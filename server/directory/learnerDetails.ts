import type { Learner } from '../../src/directory/records.ts';
import type { LearnerDetails } from '../../src/home/dashboard/api.ts';
import type { Database } from '../core/database.ts';
import { readRecord } from '../core/records.ts';
import { type Call, pathId } from '../core/request.ts';
import { students } from './learners.ts';
import { learnerIdsOfFamily } from './reach.ts';

/** In SQL with a learner `l`: whether the school can reach a parent or guardian. */
export const hasGuardian = `EXISTS (SELECT 1 FROM family_links f JOIN parents p ON p.id = f.parent_id
  WHERE f.learner_id = l.id AND p.is_active = 1 AND p.contact_number <> '')`;

/** A learner as far as the reader may know them, with how the family can be reached. */
export function learnerDetails(call: Call): LearnerDetails {
  const { db, viewer } = call;
  const { is_4ps, ...learner } = readRecord(call, students, pathId(call)) as unknown as Learner;
  const left = db.get<{ exit_type: string | null }>(
    'SELECT exit_type FROM enrollments WHERE learner_id = ? AND section_id = ? AND is_active = 1',
    [learner.id, learner.section_id ?? null],
  );
  const mayCall =
    viewer.flags.has('view_family_links') || learnerIdsOfFamily(db, viewer).includes(learner.id);
  return {
    ...learner,
    name: learner.name ?? '',
    profile_photo_ready: Boolean(learner.profile_photo_ready),
    ...(is_4ps !== undefined && { is_4ps: Boolean(is_4ps) }),
    enrollment_status: left?.exit_type ?? learner.enrollment_status,
    ...(mayCall && { contact_number: learner.contact_number ?? guardianNumber(db, learner.id) }),
  };
}

function guardianNumber(db: Database, learnerId: number): string | null {
  const guardian = db.get<{ contact_number: string }>(
    `SELECT p.contact_number FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE f.learner_id = ? AND p.is_active = 1 AND p.contact_number <> '' ORDER BY f.id`,
    [learnerId],
  );
  return guardian?.contact_number ?? null;
}
