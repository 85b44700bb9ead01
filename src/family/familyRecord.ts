import { ShownError } from '@/app/http/reply';
import {
  type FamilyGrade,
  type FamilyLinkScope,
  type FamilyRelation,
  type Named,
  named,
  normalizeFamilyScope,
  normalizeGradeLevel,
  relationshipOrNull,
} from './familyScope';
import {
  asList,
  asRecord,
  cleanText,
  isTruthyFlag,
  labelsOf,
  positiveIdOrNull,
  uniqueById,
  unwrapObjectData,
  type Wire,
  wholeNumberOrNull,
} from './familyValues';

type Text = string | null;

/** The family of a parent or learner, as far as the reader may know it. */
export type FamilyRecord = {
  scope: FamilyLinkScope;
  /** Under whom the family is on record. */
  parent: FamilyOwner;
  contacts: FamilyContact[];
  parents: FamilyParent[];
  children: FamilyChild[];
  siblings: FamilySibling[];
  /** The households, when the parents have more than one. */
  branches: FamilyBranch[];
  unions: FamilyUnion[];
  summary: { childrenCount: number; siblingsCount: number; relationshipLabels: string[] };
  permissions: { canViewContacts: boolean; canViewProfileDetails: boolean; canUpdateFamilyStatus: boolean };
};

type FamilyOwner = {
  id: number;
  firstname: string;
  middlename: Text;
  lastname: string;
  suffix: Text;
  displayName: string;
};
export type FamilyRelationship = { value: FamilyRelation; label: string };
export type FamilyContact = { type: 'phone' | 'email'; value: string };
export type ParentProfile = {
  sex: Text;
  occupation: Text;
  educationLevel: Text;
  monthlyIncome: Text;
  status: 'Living' | 'Deceased' | null;
  familyStatus: Text;
  address: Text;
};
export type FamilyParent = {
  id: number;
  displayName: string;
  relationshipLabels: string[];
  contacts: FamilyContact[];
  ptaBadges: { type: string; position: string }[];
  /** Absent when the reply doesn't say; then the photo is asked for. */
  profilePhotoReady?: boolean;
  profile?: ParentProfile | null;
};
type YearLabel = { id: number; label: string };
type FamilyLearner = {
  id: number;
  displayName: string;
  grade: FamilyGrade;
  section: Named;
  profilePhotoReady: boolean;
  isActive: boolean;
  enrollmentStatus: Text;
  schoolYear: YearLabel | null;
};
export type FamilyChild = FamilyLearner & { relationship: FamilyRelationship; schoolYears: YearLabel[] };
export type FamilySibling = FamilyLearner & {
  siblingType: string;
  /** 1 for the eldest. */
  ageOrder: number | null;
};
export type FamilyBranch = {
  key: string;
  parents: FamilyParent[];
  studentIds: number[];
  status: Text;
};
export type FamilyUnion = { parentOneId: number; parentTwoId: number; status: string };

export function normalizeRelationOption(value: unknown): FamilyRelationship | null {
  const wire = asRecord(value);
  const relation = relationshipOrNull(wire.value);
  const label = cleanText(wire.label, 100);
  return relation && label ? { value: relation, label } : null;
}

export function normalizeContactPoint(value: unknown): FamilyContact | null {
  const wire = asRecord(value);
  const type = cleanText(wire.type, 20)?.toLowerCase();
  const contact = cleanText(wire.value);
  return contact && (type === 'phone' || type === 'email') ? { type, value: contact } : null;
}

const contactsOf = (value: unknown) => asList(value).flatMap((entry) => normalizeContactPoint(entry) ?? []);

function personOf({ id, display_name }: Wire) {
  const person = named({ id, name: display_name });
  return person && { id: person.id, displayName: person.name };
}

export function normalizeParentProfile(value: unknown): ParentProfile | null {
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
    ...(withProfile && { profile: normalizeParentProfile(wire.profile) }),
  };
}

function yearLabelOf(value: unknown): YearLabel | null {
  const { id, label } = asRecord(value);
  const year = named({ id, name: label }, '', 50);
  return year && { id: year.id, label: year.name };
}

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
  return learner && relationship && { ...learner, relationship, schoolYears };
}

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
  const studentIds = [...new Set(asList(wire.student_ids).flatMap((id) => positiveIdOrNull(id) ?? []))];
  if (!key || parents.length === 0 || studentIds.length === 0) return null;
  return { key, parents, studentIds, status: cleanText(wire.status, 24) };
}

function unionOf(value: unknown): FamilyUnion[] {
  const wire = asRecord(value);
  const parentOneId = positiveIdOrNull(wire.parent_one_id);
  const parentTwoId = positiveIdOrNull(wire.parent_two_id);
  const status = cleanText(wire.status, 24);
  return parentOneId && parentTwoId && status ? [{ parentOneId, parentTwoId, status }] : [];
}

function ownerOf(value: unknown): FamilyOwner | null {
  const wire = asRecord(value);
  const person = personOf(wire);
  const firstname = cleanText(wire.firstname, 120);
  const lastname = cleanText(wire.lastname, 120);
  if (!person || !firstname || !lastname) return null;
  const middlename = cleanText(wire.middlename, 120);
  return { ...person, firstname, middlename, lastname, suffix: cleanText(wire.suffix, 40) };
}

/** Reads a reply of the family-link service. Half a family would mislead, so a record that doesn't add up is refused. */
export function normalizeFamilyRecord(reply: { data?: unknown }): FamilyRecord {
  const wire = unwrapObjectData(reply);
  const allowed = asRecord(wire.permissions);
  const permissions = {
    canViewContacts: isTruthyFlag(allowed.can_view_contacts),
    canViewProfileDetails: isTruthyFlag(allowed.can_view_profile_details),
    canUpdateFamilyStatus: isTruthyFlag(allowed.can_update_family_status),
  };
  const withProfile = permissions.canViewProfileDetails;
  const scope = normalizeFamilyScope(wire.scope);
  const parent = ownerOf(wire.parent);
  const children = uniqueById(asList(wire.children).map(normalizeFamilyChild));
  const siblings = uniqueById(asList(wire.siblings).map(normalizeFamilySibling));
  const summary = asRecord(wire.summary);
  const relationshipLabels = labelsOf(summary.relationship_labels);
  const isWhole =
    children.length > 0 &&
    wholeNumberOrNull(summary.children_count) === children.length &&
    wholeNumberOrNull(summary.siblings_count ?? siblings.length) === siblings.length;
  if (!scope || !parent || !isWhole || relationshipLabels.length === 0) {
    throw new ShownError('The family-link service returned an invalid family record.');
  }
  const contacts = permissions.canViewContacts ? contactsOf(wire.contacts) : [];
  const { id, displayName } = parent;
  const listed = uniqueById(asList(wire.parents).map((entry) => normalizeFamilyParent(entry, withProfile)));
  const parents = listed.length
    ? listed.map((entry) => (permissions.canViewContacts ? entry : { ...entry, contacts: [] }))
    : [{ id, displayName, relationshipLabels, contacts, ptaBadges: [] }];
  return {
    scope,
    parent,
    contacts,
    parents,
    children,
    siblings,
    branches: asList(wire.branches).flatMap((entry) => normalizeFamilyBranch(entry, withProfile) ?? []),
    unions: asList(wire.unions).flatMap(unionOf),
    summary: { childrenCount: children.length, siblingsCount: siblings.length, relationshipLabels },
    permissions,
  };
}
