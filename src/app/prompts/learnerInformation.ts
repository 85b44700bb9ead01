/** What a learner is entitled to, as the form, the class list and the school's forms have it. */

export type LearnerFlag =
  'is_4ps_beneficiary' | 'is_alive_learner' | 'is_sned_recipient' | 'is_muslim_learner' | 'is_ip_learner';
export type LearnerFlags = Record<LearnerFlag, boolean>;
export type OtherInformation = LearnerFlags & { completed: boolean };

/** What can be ticked of a learner, in the order of the forms. */
export const learnerFlagOptions: readonly (readonly [flag: LearnerFlag, label: string])[] = [
  ['is_4ps_beneficiary', '4Ps household beneficiary'],
  ['is_alive_learner', 'ALIVE learner'],
  ['is_sned_recipient', 'SNED recipient'],
  ['is_muslim_learner', 'Muslim learner'],
  ['is_ip_learner', 'Indigenous Peoples (IP) learner'],
];
