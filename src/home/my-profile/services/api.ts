import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

/** Where a learner is enrolled, and where the learner has asked to be. */
export type OwnEnrollment = {
  school_year: { label: string };
  current: {
    section_id: number;
    base_name: string;
    /** None of a section that isn't divided. */
    subsection: string | null;
    grade_name: string;
  } | null;
  pending_request: { section_name: string } | null;
  can_update: boolean;
  /** Why nothing can be asked for. */
  unavailable_message: string | null;
  section_groups: SectionGroup[];
};

type SectionGroup = { name: string; sections: { id: number; subsection: string | null }[] };

const enrollment = '/tavrel/profile/enrollment';

export async function getOwnEnrollment(signal?: AbortSignal): Promise<OwnEnrollment> {
  return unwrapResponseData(await apiClient.get(enrollment, { signal }));
}

/** The school decides. Asked again, the new request takes the place of the one that waits. */
export async function askForSection(
  section_id: number,
): Promise<{ enrollment: OwnEnrollment; message?: string }> {
  const reply = await apiClient.put<{ message?: string }>(enrollment, { section_id });
  return { enrollment: unwrapResponseData(reply), message: reply.data.message };
}
