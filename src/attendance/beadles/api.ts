import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { PersonName } from '@/app/personNames';

type Person = PersonName & {
  lrn: string | null;
  profile_photo_ready: boolean;
};

/** The selected subsection only, or the section with all its subsections. */
export type BeadleScope = 'subsection' | 'section';

/** A learner who takes the attendance of the class. */
export type BeadleAssignment = Person & {
  id: number;
  student_id: number;
  scope_type: BeadleScope;
  grade_level: number;
  section_name: string;
  nominated_by: string | null;
};

export type BeadleRoster = {
  active: BeadleAssignment[];
  students: (Person & { id: number })[];
  /** How many the section may have. */
  maximum: number;
  /** The viewer sees the beadles of the whole school. */
  manager_view: boolean;
  all_active?: BeadleAssignment[];
};

const path = '/tavrel/attendance/beadles';

export async function getBeadles(section_id: number, signal?: AbortSignal): Promise<BeadleRoster> {
  return unwrapResponseData(await apiClient.get(path, { params: { section_id }, signal }));
}

export const postBeadle = (body: { section_id: number; student_id: number; scope_type: BeadleScope }) =>
  apiClient.post(path, body);

export const deleteBeadle = (id: number) => apiClient.delete(`${path}/${id}`);
