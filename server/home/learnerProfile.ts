import type { LearnerProfile } from '../../src/home/dashboard/records.ts';
import { hasPhoto } from '../app/photos.ts';
import { learnerRecord } from '../app/profile.ts';
import type { Call } from '../core/request.ts';

/** What the record of the signed-in learner holds, for the count of what is still missing. */
export function learnerProfile({ db, viewer }: Call): LearnerProfile {
  const { account, school_year_id } = viewer;
  return {
    firstname: account.firstname,
    lastname: account.lastname,
    profile_photo_ready: hasPhoto(db, account),
    student_completion: account.student_id ? learnerRecord(db, account.student_id, school_year_id) : null,
  };
}
