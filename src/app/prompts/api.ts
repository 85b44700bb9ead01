/*
 * Reads and writes a learner's flags and family profile through `apiClient`. The reads and the
 * flag saves unwrap the reply before returning it, while `submitFamily` hands back the client's
 * response as it is. A member can be sent with less than the form holds: just the relationship and
 * the surname are required.
 */
import { apiClient } from '@/app/http/apiClient';
import { formerValues } from '@/app/http/formerValues';
import { unwrapResponseData } from '@/app/http/reply';
import type { LearnerFlag, LearnerFlags, OtherInformation } from './learnerInformation';

const otherInformation = (learner: number) => `/tavrel/students/${learner}/other-information`;

export async function getOtherInformation(learner: number, signal?: AbortSignal): Promise<OtherInformation> {
  return unwrapResponseData(await apiClient.get(otherInformation(learner), { signal }));
}

/** Saves the whole form. What was left as it was `shown` doesn't undo what a colleague has ticked meanwhile. */
export async function saveOtherInformation(
  learner: number,
  flags: LearnerFlags,
  shown: LearnerFlags,
): Promise<OtherInformation> {
  // The former values travel as headers, so the body stays the plain set of flags.
  const headers = formerValues(shown);
  return unwrapResponseData(await apiClient.put(otherInformation(learner), flags, { headers }));
}

/** Saves one box. */
export async function saveLearnerFlag(
  learner: number,
  flag: LearnerFlag,
  on: boolean,
): Promise<OtherInformation> {
  // The body holds this flag alone, under its own name, and no former values go with it.
  return unwrapResponseData(await apiClient.put(otherInformation(learner), { [flag]: on }));
}

export type FamilyRelationship = 'mother' | 'father' | 'guardian';

export type FamilyMember = {
  relationship: FamilyRelationship;
  firstname: string;
  middlename: string;
  lastname: string;
  contact_number: string;
  email: string;
  occupation: string;
  is_deceased: boolean;
  /** Of a guardian. */
  guardian_relationship: string;
  /** The parent's record, for a correction. */
  parent_id?: number;
};

export type FamilyProfile = {
  /** Those that are on record. */
  relationships?: FamilyRelationship[];
  /**
   * A mother on record has at least an `id` and a surname; other details may be missing. A
   * correction sends the `id` back as `parent_id`.
   */
  mother?: (Partial<FamilyMember> & { id: number; lastname: string }) | null;
  /** The latest submission. */
  request?: { status: string; review_note?: string | null } | null;
};

const familyProfile = (learner: number) => `/family-profile/students/${learner}`;

export async function getFamilyProfile(
  learner: number,
  school_year_id: number,
  signal?: AbortSignal,
): Promise<FamilyProfile> {
  return unwrapResponseData(
    await apiClient.get(familyProfile(learner), { params: { school_year_id }, signal }),
  );
}

export type SubmittedMember = Partial<FamilyMember> & Pick<FamilyMember, 'relationship' | 'lastname'>;

type FamilySubmission = { school_id: number; school_year_id: number; members: SubmittedMember[] };

export function submitFamily(learner: number, submission: FamilySubmission) {
  const { school_id, school_year_id } = submission;
  // Both ids go out twice: in the body, as part of `submission`, and in the query.
  return apiClient.post(familyProfile(learner), submission, { params: { school_id, school_year_id } });
}
