import type { LearnerDetails } from '../../src/home/dashboard/api.ts';
import { readRecord } from '../core/records.ts';
import { type Call, pathId } from '../core/request.ts';
import { advisorySections, learnerIdsOfFamily, reachesSchool } from './reach.ts';
import { students } from './records.ts';

/** In SQL with a learner `l`: whether the school can reach a parent or guardian. */
export const hasGuardian = `EXISTS (SELECT 1 FROM family_links f JOIN parents p ON p.id = f.parent_id
  WHERE f.learner_id = l.id AND p.is_active = 1 AND p.contact_number <> '')`;

type Known = Pick<
  LearnerDetails,
  'id' | 'name' | 'lrn' | 'grade_name' | 'section_name' | 'enrollment_date'
> & {
  section_id: number;
  profile_photo_ready: unknown;
};
type Personal = { birthdate: string; email: string | null; is_4ps: number };

/** A learner as far as the reader may know them; what is left out is not for the reader. */
export function learnerDetails(call: Call): LearnerDetails {
  const { db, viewer } = call;
  const learner = readRecord(call, students, pathId(call)) as unknown as Known;
  const { id, section_id } = learner;
  const enrolled = db.get<{ exit_type: string | null }>(
    'SELECT exit_type FROM enrollments WHERE learner_id = ? AND section_id = ? AND is_active = 1',
    [id, section_id],
  );
  const details: LearnerDetails = {
    ...learner,
    profile_photo_ready: Boolean(learner.profile_photo_ready),
    enrollment_status: enrolled?.exit_type ?? 'enrolled',
  };
  const isOwn = learnerIdsOfFamily(db, viewer).includes(id);
  if (isOwn || viewer.flags.has('view_family_links')) {
    const guardian = db.get<{ contact_number: string }>(
      `SELECT p.contact_number FROM family_links f JOIN parents p ON p.id = f.parent_id
       WHERE f.learner_id = ? AND p.is_active = 1 AND p.contact_number <> '' ORDER BY f.id`,
      [id],
    );
    details.contact_number = guardian?.contact_number ?? null;
  }
  if (isOwn || keepsRecordsOf(call, section_id)) {
    const personal = db.get<Personal>(
      `SELECT birthdate, email, COALESCE(learner_tags ->> 'four_ps', 0) AS is_4ps FROM learners WHERE id = ?`,
      [id],
    );
    Object.assign(details, personal, { is_4ps: Boolean(personal?.is_4ps) });
  }
  return details;
}

/** The offices that enroll learners or print their forms, and the class adviser for the own class. */
function keepsRecordsOf({ db, viewer }: Call, sectionId: number): boolean {
  const { flags } = viewer;
  if (!flags.has('view_sf9') && !flags.has('import_sf1')) return false;
  return reachesSchool(viewer) || advisorySections(db, viewer).some(({ id }) => id === sectionId);
}
