import { cachedGet } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

/** The signed-in user's own profile. */
export type ProfileRecord = {
  student_id?: number | null;
  school_id?: number | null;
  school_year_id?: number | null;
  firstname?: string;
  birthdate?: string | null;
};

/** Several parts of the frame ask for it as the page starts; they share one request. */
export async function getOwnProfile(): Promise<ProfileRecord> {
  return unwrapResponseData<ProfileRecord>(await cachedGet('/tavrel/profile'));
}
