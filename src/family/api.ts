/*
 * Holds the requests about families: readings that return records and changes that return nothing.
 * Most replies pass through a normalizer, so callers don't meet the raw form. Family links hand
 * the school and year to apiClient as scope, while the children's pages send the year as a query
 * parameter. The changes also put the scope, or its year alone, into the body.
 */
import { apiClient, type RequestScope } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { ShownError, unwrapResponseData } from '@/app/http/reply';
import { normalizeChildrenDirectory, normalizeReadingProgress } from './children/readReplies';
import type { ChildrenDirectory, ReadingProgress } from './children/records';
import type { PtaWorkspace } from './community/records';
import type { FamilyStatus, GuardianRelationship, notTheGuardian } from './familyChoices';
import {
  type FamilyDirectoryPage,
  type FamilyLinkOptions,
  normalizeFamilyDirectory,
  normalizeFamilyLinkOptions,
} from './familyDirectory';
import { type FamilyRecord, normalizeFamilyRecord } from './familyRecord';
import type { DirectoryParams, ScopeParams } from './familySelection';

export type { PtaMeeting } from './community/records';

/**
 * The reply is only unwrapped; the return type is declared here and not checked against the data.
 */
export async function getPtaWorkspace(signal?: AbortSignal, params?: ScopeParams): Promise<PtaWorkspace> {
  return unwrapResponseData(await apiClient.get('/community/pta', { params, signal }));
}

// Family links. A request that names a school and year is about these, whichever the workspace has chosen.

export async function getLearnerFamily(
  learner: number,
  call: { scope?: RequestScope; signal?: AbortSignal } = {},
): Promise<FamilyRecord> {
  // Without a scope in call none is passed on, and the choice of school and year is left to
  // apiClient.
  return normalizeFamilyRecord(await apiClient.get(`/family-links/students/${learner}`, call));
}

export async function getParentFamily(
  parent: number,
  scope: ScopeParams,
  signal?: AbortSignal,
): Promise<FamilyRecord> {
  return normalizeFamilyRecord(await apiClient.get(`/family-links/parents/${parent}`, { scope, signal }));
}

/** The parents whose families the reader may open. */
export async function getFamilyParents(
  { school_id, school_year_id, ...params }: DirectoryParams,
  signal?: AbortSignal,
): Promise<FamilyDirectoryPage> {
  // School and year are split off from the filters, so that they travel as scope and don't appear
  // in params as well.
  const scope = { school_id, school_year_id };
  return normalizeFamilyDirectory(await apiClient.get('/family-links/parents', { params, scope, signal }));
}

export async function getFamilyLinkOptions(
  scope: ScopeParams,
  signal?: AbortSignal,
): Promise<FamilyLinkOptions> {
  return normalizeFamilyLinkOptions(await apiClient.get('/family-links/options', { scope, signal }));
}

// My children

export async function getChildren(
  school_year_id: number | undefined,
  signal?: AbortSignal,
): Promise<ChildrenDirectory> {
  const reply = await apiClient.get('/family/children', { params: { school_year_id }, signal });
  const directory = normalizeChildrenDirectory(reply);
  // Asked for year 3, a reply about year 4 is an error instead of being shown under the wrong
  // year. When no year was given, whichever one the service picks is accepted.
  if (school_year_id && directory.schoolYear.id !== school_year_id) {
    throw new ShownError('The family service returned a different school year.');
  }
  return directory;
}

export async function getReadingProgress(
  child: number,
  school_year_id: number | undefined,
  signal?: AbortSignal,
): Promise<ReadingProgress> {
  const path = `/family/children/${child}/reading-progress`;
  const progress = normalizeReadingProgress(
    await apiClient.get(path, { params: { school_year_id }, signal }),
  );
  // The learner must match in any case, the year only if one was asked for: for child 5 without a
  // year, a reply about child 5 passes whatever its year.
  const isAsked =
    progress.child.id === child && (!school_year_id || progress.schoolYear.id === school_year_id);
  if (!isAsked) {
    throw new ShownError('The family service returned a different learner or school year.');
  }
  return progress;
}

// Changes to a family. They are about the school and year of the record, whichever the workspace has chosen.

type Changed = { scope: RequestScope } & SaveOptions;

export async function saveFamilyStatus(
  parent: number,
  change: { status: FamilyStatus; related_parent_id: string | null },
  options: Changed,
): Promise<void> {
  // The scope is spread into the body and also goes along in options. It comes first, so a key of
  // the same name in change would win.
  await apiClient.put(`/family-links/parents/${parent}/status`, { ...options.scope, ...change }, options);
}

/**
 * Also takes a guardian off: guardian_relationship then carries the value of notTheGuardian, which
 * arrives as "none" in the view's test.
 */
export async function nameGuardian(
  learner: number,
  guardian: { parent_id: number; guardian_relationship: GuardianRelationship | typeof notTheGuardian.value },
  options: Changed,
): Promise<void> {
  await apiClient.post(
    `/family-links/students/${learner}/guardian`,
    { ...options.scope, ...guardian },
    options,
  );
}

/** What is left out stays as it is; null clears it. */
export type ContactChange = { contact_number?: string | null; email?: string | null };

export async function saveParentContact(
  parent: number,
  change: ContactChange,
  options: Changed,
): Promise<void> {
  // Only the year is taken from the scope for this body. An email of null is sent and clears the
  // stored one, whereas a missing email leaves it alone, so callers must not fill in null for a
  // field that was merely not shown.
  const { school_year_id } = options.scope;
  await apiClient.put(`/community/parents/${parent}`, { school_year_id, ...change }, options);
}
