import type { Choice } from '@/app/ui/ChoiceField';

/** How a parent lives; "none" takes back what was said. */
export const familyStatuses = [
  { value: 'none', label: 'No special status' },
  { value: 'single_mom', label: 'Single mom' },
  { value: 'single_dad', label: 'Single dad' },
  { value: 'widowed', label: 'Widowed' },
  { value: 'deceased', label: 'Deceased' },
  { value: 'separated', label: 'Separated' },
  { value: 'divorced', label: 'Divorced' },
  { value: 'annulled', label: 'Annulled' },
] as const satisfies Choice[];
export type FamilyStatus = (typeof familyStatuses)[number]['value'];

/** What a guardian is to the learner. */
export const guardianRelationships = [
  { value: 'relative', label: 'Relative' },
  { value: 'grandparent', label: 'Grandparent' },
  { value: 'aunt', label: 'Aunt' },
  { value: 'uncle', label: 'Uncle' },
  { value: 'adult sibling', label: 'Adult sibling' },
  { value: 'foster parent', label: 'Foster parent' },
  { value: 'legal guardian', label: 'Legal guardian' },
  { value: 'other responsible adult', label: 'Other responsible adult' },
] as const satisfies Choice[];
export type GuardianRelationship = (typeof guardianRelationships)[number]['value'];

/** Takes back that somebody was marked at the wrong learner. */
export const notTheGuardian = {
  value: 'none',
  label: 'Not this learner’s guardian',
} as const satisfies Choice;
