/*
 * Defines the shape of a family record and builds one from a reply. Permissions are read first
 * because they decide whether profiles and contacts are taken over. Scope, owner, learners and
 * summary must then agree, or a ShownError ends the reading; parents, households and unions are
 * more loosely held, and unreadable ones are dropped. The people themselves are read by
 * familyPeople, which takes its result types from here.
 */
import { ShownError } from '@/app/http/reply';
import {
  contactsOf,
  normalizeFamilyBranch,
  normalizeFamilyChild,
  normalizeFamilyParent,
  normalizeFamilySibling,
  ownerOf,
  unionOf,
} from './familyPeople';
import {
  type FamilyGrade,
  type FamilyLinkScope,
  type FamilyRelation,
  type Named,
  normalizeFamilyScope,
} from './familyScope';
import {
  asList,
  asRecord,
  isTruthyFlag,
  labelsOf,
  uniqueById,
  unwrapObjectData,
  wholeNumberOrNull,
} from './familyValues';

type Text = string | null;

/** The family of a parent or learner, as far as the reader may know it. */
export type FamilyRecord = {
  /**
   * familyDetailMatches compares this and the parent's id with the selection to tell whether the
   * record is the one asked for.
   */
  scope: FamilyLinkScope;
  /** Under whom the family is on record. */
  parent: FamilyOwner;
  /**
   * The contacts of the record's owner; empty too when the reader may not see them, so an empty
   * list doesn't prove that there are none.
   */
  contacts: FamilyContact[];
  parents: FamilyParent[];
  children: FamilyChild[];
  siblings: FamilySibling[];
  /** The households, when the parents have more than one. */
  branches: FamilyBranch[];
  /**
   * Pairs of adults with the status they share; partnerOf looks a parent's partner up here.
   */
  unions: FamilyUnion[];
  summary: { childrenCount: number; siblingsCount: number; relationshipLabels: string[] };
  permissions: { canViewContacts: boolean; canViewProfileDetails: boolean; canUpdateFamilyStatus: boolean };
};

export type FamilyOwner = {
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
  /**
   * Absent when the reader may not see profiles, null when they may but the reply holds none.
   */
  profile?: ParentProfile | null;
  /**
   * Undefined when the reply doesn't say, which is kept apart from a clear false.
   */
  canEdit?: boolean;
  /** The learners whose guardian this adult can stop being. */
  mayLeave?: number[];
};
export type YearLabel = { id: number; label: string };
export type FamilyLearner = {
  id: number;
  displayName: string;
  grade: FamilyGrade;
  section: Named;
  profilePhotoReady: boolean;
  isActive: boolean;
  enrollmentStatus: Text;
  schoolYear: YearLabel | null;
};
export type FamilyChild = FamilyLearner & {
  relationship: FamilyRelationship;
  schoolYears: YearLabel[];
  canEdit?: boolean;
};
export type FamilySibling = FamilyLearner & {
  siblingType: string;
  /** 1 for the eldest. */
  ageOrder: number | null;
};
/**
 * The adults here carry fewer details than those in the record's parents list: no labels, contacts
 * or badges.
 */
export type FamilyBranch = {
  key: string;
  parents: FamilyParent[];
  /**
   * Ids of learners, each once, rather than the learners themselves.
   */
  studentIds: number[];
  status: Text;
};
export type FamilyUnion = { parentOneId: number; parentTwoId: number; status: string };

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
  // Unreadable and repeated children are gone before the count is compared. If the summary says 2
  // and the same child is listed twice, the length is 1 and the record is refused.
  const children = uniqueById(asList(wire.children).map(normalizeFamilyChild));
  const siblings = uniqueById(asList(wire.siblings).map(normalizeFamilySibling));
  const summary = asRecord(wire.summary);
  const relationshipLabels = labelsOf(summary.relationship_labels);
  // At least one child is required. A reply without siblings_count is compared with the number of
  // siblings read, so that the missing count alone doesn't refuse it.
  const isWhole =
    children.length > 0 &&
    wholeNumberOrNull(summary.children_count) === children.length &&
    wholeNumberOrNull(summary.siblings_count ?? siblings.length) === siblings.length;
  if (!scope || !parent || !isWhole || relationshipLabels.length === 0) {
    throw new ShownError('The family-link service returned an invalid family record.');
  }
  const contacts = permissions.canViewContacts ? contactsOf(wire.contacts) : [];
  const { id, displayName } = parent;
  // The arrow function is needed: handing normalizeFamilyParent directly to map would pass the
  // index as withProfile.
  const listed = uniqueById(asList(wire.parents).map((entry) => normalizeFamilyParent(entry, withProfile)));
  // When no parent could be read from the list, the owner stands in, with the summary's labels and
  // the contacts already filtered above. Listed parents lose their contacts here if the reader may
  // not see them.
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
