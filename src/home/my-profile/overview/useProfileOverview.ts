/*
 * Loads the profile with a page of its activity, and after it the health that belongs to that kind
 * of person. The page number lives in a ref of the caller, so changing it renders nothing by
 * itself; turnTo sets it and reloads.
 */
import type { RefObject } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { useLoad } from '@/app/http/useLoad';
import { getLearnerHealth } from '@/health/api';
import { begunTerms } from '@/health/termRecords';
import { getProfileWithActivity } from '../api';
import { getOwnHealth } from '../health/api';
import type { ProfileHealth } from '../profileCompletion';
import type { OwnProfile } from '../records';

/** Without it the dialog opens all the same, and counts it as missing. */
async function healthOf(profile: OwnProfile, signal: AbortSignal): Promise<ProfileHealth> {
  const { profile_type, student_id, school_id, school_year_id } = profile;
  if (profile_type === 'teacher') return { teacher: await getOwnHealth(signal) };
  // Parents, other staff and a student without an id have nothing to read, which is no error.
  if (profile_type !== 'student' || !student_id) return {};
  const bundle = await getLearnerHealth(student_id, { scope: { school_id, school_year_id }, signal });
  return { learner: { history: bundle.history, terms: begunTerms(bundle, manilaDate()) } };
}

/** The record of the signed-in person, with a page of their activity that can be turned. */
export function useProfileOverview(open: boolean, page: RefObject<number>) {
  const profile = useLoad((signal) => getProfileWithActivity(page.current, signal), [], { enabled: open });
  // It depends on the id and not on the whole profile, so a turned page, which brings the same
  // person again, gives no new reason to read health.
  const health = useLoad(
    (signal) => (profile.data ? healthOf(profile.data, signal) : Promise.resolve({})),
    [profile.data?.id],
    { enabled: profile.data !== null },
  );
  // Null health means it is still awaited, and an empty object that it failed or does not apply.
  return {
    ...profile,
    health: health.data ?? (health.error ? {} : null),
    turnTo(next: number) {
      // This must come before the reload, whose loader reads the ref when it runs.
      page.current = next;
      void profile.reload();
    },
  };
}
