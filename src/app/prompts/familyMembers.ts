/*
 * Makes blank family members, tells whether one has been filled in, and prepares members for
 * sending.
 */
import type { FamilyMember, FamilyProfile, FamilyRelationship, SubmittedMember } from './api';

export const blankFamilyMember = (relationship: FamilyRelationship): FamilyMember => ({
  relationship,
  firstname: '',
  middlename: '',
  lastname: '',
  contact_number: '',
  email: '',
  occupation: '',
  is_deceased: false,
  guardian_relationship: '',
});

/**
 * The relationship is left out because a blank member has one too. A name of spaces doesn't count,
 * but a ticked `is_deceased` does.
 */
export const isFilledIn = ({ relationship: _, ...details }: FamilyMember) =>
  Object.values(details).some((value) => value !== null && value !== false && String(value).trim() !== '');

/**
 * Just the three names are trimmed; other details stay as typed.
 */
export const trimmedMember = (member: FamilyMember): FamilyMember => ({
  ...member,
  firstname: member.firstname.trim(),
  middlename: member.middlename.trim(),
  lastname: member.lastname.trim(),
});

/** The mother as she is on record, with another surname. What the record doesn't tell isn't sent as empty. */
export function correctedMother(
  { id, ...mother }: NonNullable<FamilyProfile['mother']>,
  surname: string,
): SubmittedMember {
  // The record is spread first so that the new surname replaces its own: id 5, `Cruz` and `Santos`
  // give `parent_id: 5` and `lastname: 'Santos'`.
  return {
    ...mother,
    parent_id: id,
    relationship: 'mother',
    lastname: surname.trim(),
    is_deceased: Boolean(mother.is_deceased),
  };
}
