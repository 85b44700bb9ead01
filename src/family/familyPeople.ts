/*
 * Reads the people of a family record, and the ties between them, from untyped reply values. Small
 * readers for identity, contacts, years and profiles are combined into parents, learners,
 * households and the record's owner. A reader gives null, or an empty list, when a required part
 * is missing, and leaves it to normalizeFamilyRecord whether that drops an entry or refuses the
 * record. Permission to see profiles comes in as an argument; contacts are read regardless and
 * removed later by the caller.
 */
import { cleanText } from '@/app/http/cleanText';
import type {
  FamilyBranch,
  FamilyChild,
  FamilyContact,
  FamilyLearner,
  FamilyOwner,
  FamilyParent,
  FamilyRelationship,
  FamilySibling,
  FamilyUnion,
  ParentProfile,
  YearLabel,
} from './familyRecord';
import { named, normalizeGradeLevel, relationshipOrNull } from './familyScope';
import {
  asList,
  asRecord,
  isTruthyFlag,
  labelsOf,
  positiveIdOrNull,
  uniqueById,
  type Wire,
  wholeNumberOrNull,
} from './familyValues';

/**
 * Both the relation and its label are needed. The relation is matched without regard to case, so
 * "Mother" becomes mother, while the label keeps its own case for display.
 */
function normalizeRelationOption(value: unknown): FamilyRelationship | null {
  const wire = asRecord(value);
  const relation = relationshipOrNull(wire.value);
  const label = cleanText(wire.label, 100);
  return relation && label ? { value: relation, label } : null;
}

/**
 * The type is compared in lowercase, so "Phone" counts as phone. A contact of another type or
 * without a value is dropped.
 */
function normalizeContactPoint(value: unknown): FamilyContact | null {
  const wire = asRecord(value);
  const type = cleanText(wire.type, 20)?.toLowerCase();
  const contact = cleanText(wire.value);
  return contact && (type === 'phone' || type === 'email') ? { type, value: contact } : null;
}

/** An adviser may have one child of a family in class and not the next. */
const canEditOf = ({ can_edit }: Wire) => (can_edit === undefined ? undefined : isTruthyFlag(can_edit));

/**
 * Keeps the order of the reply, which matters because contactFieldsOf takes the first phone and
 * the first email as the ones to edit.
 */
export const contactsOf = (value: unknown) =>
  asList(value).flatMap((entry) => normalizeContactPoint(entry) ?? []);

/**
 * Replies write a person's name as display_name; it is passed to named under the key that function
 * reads, so people follow the same id and name rules as schools and sections.
 */
function personOf({ id, display_name }: Wire) {
  const person = named({ id, name: display_name });
  return person && { id: person.id, displayName: person.name };
}

function normalizeParentProfile(value: unknown): ParentProfile | null {
  // Without this check, a missing profile would turn into an object full of nulls and could not be
  // told from a profile with nothing filled in.
  if (!value || typeof value !== 'object' || Array.isArray(value)) return null;
  const wire = asRecord(value);
  const status = cleanText(wire.status, 20);
  return {
    sex: cleanText(wire.sex, 20),
    occupation: cleanText(wire.occupation),
    educationLevel: cleanText(wire.education_level, 120),
    monthlyIncome: cleanText(wire.monthly_income, 80),
    status: status === 'Living' || status === 'Deceased' ? status : null,
    familyStatus: cleanText(wire.family_status, 32),
    address: cleanText(wire.address, 500),
  };
}

/**
 * Contacts are read here whatever the permissions say; normalizeFamilyRecord empties them for a
 * reader who may not see them.
 */
export function normalizeFamilyParent(value: unknown, withProfile: boolean): FamilyParent | null {
  const wire = asRecord(value);
  const person = personOf(wire);
  const relationshipLabels = labelsOf(wire.relationship_labels);
  if (!person || relationshipLabels.length === 0) return null;
  return {
    ...person,
    relationshipLabels,
    contacts: contactsOf(wire.contacts),
    ptaBadges: asList(wire.pta_badges).flatMap((badge) => {
      const type = cleanText(asRecord(badge).type, 20);
      const position = cleanText(asRecord(badge).position, 80);
      return type && position ? [{ type, position }] : [];
    }),
    profilePhotoReady: isTruthyFlag(wire.profile_photo_ready),
    canEdit: canEditOf(wire),
    mayLeave: asList(wire.may_leave).flatMap((learner) => positiveIdOrNull(learner) ?? []),
    ...(withProfile && { profile: normalizeParentProfile(wire.profile) }),
  };
}

/**
 * Only id and label are handed on, with the label as the name, and at most 50 characters are asked
 * for, as in normalizeSchoolYear.
 */
function yearLabelOf(value: unknown): YearLabel | null {
  const { id, label } = asRecord(value);
  const year = named({ id, name: label }, '', 50);
  return year && { id: year.id, label: year.name };
}

/**
 * Shared by children and siblings. Grade and section are required because classOf prints both; a
 * learner without them is null, and the counts in the summary then reveal the gap.
 */
function learnerOf(wire: Wire): FamilyLearner | null {
  const person = personOf(wire);
  const grade = normalizeGradeLevel(wire.grade);
  const section = named(wire.section);
  if (!person || !grade || !section) return null;
  return {
    ...person,
    grade,
    section,
    profilePhotoReady: isTruthyFlag(wire.profile_photo_ready),
    isActive: wire.is_active === undefined || isTruthyFlag(wire.is_active),
    enrollmentStatus: cleanText(wire.enrollment_status, 40),
    schoolYear: yearLabelOf(wire.school_year),
  };
}

export function normalizeFamilyChild(value: unknown): FamilyChild | null {
  const wire = asRecord(value);
  const learner = learnerOf(wire);
  const relationship = normalizeRelationOption(wire.relationship);
  const schoolYears = asList(wire.school_years).flatMap((year) => yearLabelOf(year) ?? []);
  // A child needs a relationship as well as the learner's own data. School years that can't be
  // read are left out without losing the child.
  return learner && relationship && { ...learner, relationship, schoolYears, canEdit: canEditOf(wire) };
}

/**
 * The age order is optional: familyMembers sorts a sibling without one as 999, after those with
 * smaller numbers, and then by name.
 */
export function normalizeFamilySibling(value: unknown): FamilySibling | null {
  const wire = asRecord(value);
  const learner = learnerOf(wire);
  const siblingType = cleanText(wire.sibling_type, 40);
  return learner && siblingType
    ? { ...learner, siblingType, ageOrder: wholeNumberOrNull(wire.age_order) }
    : null;
}

export function normalizeFamilyBranch(value: unknown, withProfile: boolean): FamilyBranch | null {
  const wire = asRecord(value);
  const key = cleanText(wire.key, 120);
  const parents = uniqueById(
    asList(wire.parents).map((entry): FamilyParent | null => {
      // Photo flag and profile are taken out so that they are read on their own below. Households
      // carry no labels, contacts or badges for their parents, so these start empty and canEdit
      // and mayLeave stay absent.
      const { profile_photo_ready, profile, ...parent } = asRecord(entry);
      const person = personOf(parent);
      return (
        person && {
          ...person,
          relationshipLabels: [],
          contacts: [],
          ptaBadges: [],
          profilePhotoReady: isTruthyFlag(profile_photo_ready),
          ...(withProfile && { profile: normalizeParentProfile(profile) }),
        }
      );
    }),
  );
  // Ids are converted before the Set removes repeats, since "5" and 5 would otherwise count as
  // two: ["5", 5, 0] becomes [5].
  const studentIds = [...new Set(asList(wire.student_ids).flatMap((id) => positiveIdOrNull(id) ?? []))];
  // A household without a key, a readable parent or a learner can't be drawn, so it is dropped.
  if (!key || parents.length === 0 || studentIds.length === 0) return null;
  return { key, parents, studentIds, status: cleanText(wire.status, 24) };
}

/**
 * Gives a list of one or none, so that it can be handed straight to flatMap, which removes
 * incomplete unions.
 */
export function unionOf(value: unknown): FamilyUnion[] {
  const wire = asRecord(value);
  const parentOneId = positiveIdOrNull(wire.parent_one_id);
  const parentTwoId = positiveIdOrNull(wire.parent_two_id);
  const status = cleanText(wire.status, 24);
  return parentOneId && parentTwoId && status ? [{ parentOneId, parentTwoId, status }] : [];
}

export function ownerOf(value: unknown): FamilyOwner | null {
  const wire = asRecord(value);
  const person = personOf(wire);
  const firstname = cleanText(wire.firstname, 120);
  const lastname = cleanText(wire.lastname, 120);
  // First name, last name and display name are all required here; middle name and suffix may be
  // null.
  if (!person || !firstname || !lastname) return null;
  const middlename = cleanText(wire.middlename, 120);
  return { ...person, firstname, middlename, lastname, suffix: cleanText(wire.suffix, 40) };
}
