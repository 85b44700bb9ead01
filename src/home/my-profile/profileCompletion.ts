/*
 * Lists what a person is expected to fill in, with the present values, and says where the rest is
 * added. The list depends on the profile type: learners are judged by the directory's rules,
 * teachers by their core details and health, others by a short list. It does not decide itself
 * what counts as missing; completionSummary does that from the values.
 */
import { type CompletionField, completionSummary } from '@/app/ui/completion';
import { learnerCompletion } from '@/directory/learnerCompletion';
import type { HealthMeasurement } from '@/health/records';
import type { TeacherHealth } from './health/api';
import type { OwnProfile } from './records';

/** What is read beside the profile: learners have measurements of each term, teachers the latest of the year. */
export type ProfileHealth = {
  /**
   * Only the term and the review status matter for learners, not the measured values. The terms
   * are those for which a record is expected.
   */
  learner?: { history: Pick<HealthMeasurement, 'term' | 'review_status'>[]; terms: number[] };
  teacher?: Pick<TeacherHealth, 'latest'> | null;
};

/** What each kind of person keeps in the own profile. */
export function profileCompletion(profile: OwnProfile, health: ProfileHealth): CompletionField[] {
  const { firstname, lastname, profile_photo_ready, contact_number, email } = profile;
  const name = [
    { label: 'first name', value: firstname },
    { label: 'last name', value: lastname },
  ];
  if (profile.profile_type === 'student') {
    // The defaults come first, so they stand only where student_completion is absent or lacks the
    // field.
    const record = { birthdate: null, other_info_completed: false, ...profile.student_completion };
    // Name and photo come from the profile itself and override what the completion record may
    // hold.
    return [
      ...learnerCompletion(
        { ...record, firstname, lastname, profile_photo_ready },
        health.learner?.history,
        health.learner?.terms,
      ),
      { label: 'payments current', value: profile.payment_profile?.complete },
    ];
  }
  // Health that could not be read leaves height and weight undefined, so they count as missing,
  // just as when no measurement exists.
  if (profile.profile_type === 'teacher') {
    return [
      ...name,
      ...coreDetails(profile),
      { label: 'height', value: health.teacher?.latest?.height_cm },
      { label: 'weight', value: health.teacher?.latest?.weight_kg },
    ];
  }
  // Everyone else, parents included. A username is enough where there is no email.
  return [
    ...name,
    { label: 'email or username', value: email || profile.username },
    { label: 'contact number', value: contact_number },
    { label: 'birthdate', value: profile.birthdate },
    { label: 'profile photo', value: profile_photo_ready },
  ];
}

/**
 * The position may stand in the profile or in role_profile, and either will do. The subject area
 * is met by one listed subject or by a major specialization, so an empty list alone does not fail
 * it.
 */
function coreDetails({ role_profile, subject_areas, ...profile }: OwnProfile): CompletionField[] {
  return [
    { label: 'position', value: profile.position || role_profile?.position },
    { label: 'contact number', value: profile.contact_number },
    { label: 'email', value: profile.email },
    { label: 'profile picture', value: profile.profile_photo_ready },
    {
      label: 'subject area',
      value: Boolean(subject_areas?.length || role_profile?.major_specialization),
    },
  ];
}

/** Whether a teacher has left out something on the first tab of the profile. */
export const lacksCoreDetails = (profile: OwnProfile) =>
  completionSummary(
    profileCompletion(profile, {}).filter(
      ({ label }) => !['profile picture', 'height', 'weight'].includes(label),
    ),
  ).missing.length > 0;

/** Where the person adds what is missing. */
export function completionPath({ profile_type }: OwnProfile, health: ProfileHealth): string {
  // Learners are sent to the health tab whatever they lack, but teachers only while they have no
  // latest measurement. A teacher who lacks just a contact number gets the plain address.
  const isHealth = profile_type === 'student' || (profile_type === 'teacher' && !health.teacher?.latest);
  return isHealth ? '/settings/profile?tab=health' : '/settings/profile';
}
