/*
 * Carries the page's selection between the browser address, the requests and the replies. An
 * address is read into a selection, which is then settled against the options the reader has, and
 * from there turned into request parameters or back into an address. The matching functions at the
 * end tell whether loaded data answers the current selection. Ids, relation and search text pass
 * through the same cleaners in both directions, so a selection survives the round trip.
 */
import { type FamilyDirectoryPage, type FamilyLinkOptions, queryOf } from './familyDirectory';
import type { FamilyRecord } from './familyRecord';
import { type FamilyLinkScope, type FamilyRelation, relationshipOrNull } from './familyScope';
import { positiveIdOrNull } from './familyValues';

type Id = number | null;

/** What the family links page is asked to show. */
export type FamilyLinkSelection = {
  /**
   * Null and undefined both mean not chosen; the comparisons below turn undefined into null where
   * a reply says null.
   */
  schoolYearId?: Id;
  schoolId?: Id;
  sectionId?: Id;
  parentId?: Id;
  relationship?: FamilyRelation | null;
  query?: string | null;
  page?: number;
  /** A section was asked for that the reader can't choose. */
  invalidSection?: boolean;
};

type Params = Record<string, number | string>;
/** The school and year of a request, as far as they are known. */
export type ScopeParams = { school_id?: number; school_year_id?: number };
export type DirectoryParams = ScopeParams & {
  section_id?: number;
  relationship?: FamilyRelation;
  q?: string;
  page?: number;
  per_page?: number;
};

/**
 * Drops everything falsy: null, undefined, 0 and empty text. No parameter with a meaningful zero
 * may pass through here.
 */
const present = (values: Record<string, Id | string | undefined>) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value)) as Params;

export const scopeParams = ({ schoolYearId, schoolId }: FamilyLinkSelection): ScopeParams =>
  present({ school_year_id: positiveIdOrNull(schoolYearId), school_id: positiveIdOrNull(schoolId) });

function requireScope(selection: FamilyLinkSelection, what: string): ScopeParams {
  const scope = scopeParams(selection);
  // Thrown before a request is built, as a plain Error rather than a ShownError: the caller has to
  // settle the selection first.
  if (!scope.school_year_id || !scope.school_id) {
    throw new Error(`A school year and scope school are required for ${what}.`);
  }
  return scope;
}

export const requireFamilyScope = (selection: FamilyLinkSelection): ScopeParams =>
  requireScope(selection, 'a family-link record');

export function buildFamilyDirectoryParams(selection: FamilyLinkSelection): DirectoryParams {
  return {
    ...requireScope(selection, 'family-link records'),
    ...present({
      section_id: positiveIdOrNull(selection.sectionId),
      relationship: relationshipOrNull(selection.relationship),
      q: queryOf(selection.query),
    }),
    page: positiveIdOrNull(selection.page) ?? 1,
  };
}

/**
 * Unreadable values become null instead of failing, so a mistyped address still opens the page; a
 * bad page number becomes 1.
 */
export function readFamilyLinkQuery(query: URLSearchParams): FamilyLinkSelection {
  return {
    schoolYearId: positiveIdOrNull(query.get('school_year_id')),
    schoolId: positiveIdOrNull(query.get('school_id')),
    sectionId: positiveIdOrNull(query.get('section_id')),
    parentId: positiveIdOrNull(query.get('parent_id')),
    relationship: relationshipOrNull(query.get('relationship')),
    query: queryOf(query.get('q')),
    page: positiveIdOrNull(query.get('page')) ?? 1,
  };
}

export function familyLinkSearchParams(selection: FamilyLinkSelection): URLSearchParams {
  // Page 1 is left out of the address, and readFamilyLinkQuery puts it back when the parameter is
  // missing.
  const page = positiveIdOrNull(selection.page) ?? 1;
  const values = present({
    ...scopeParams(selection),
    section_id: positiveIdOrNull(selection.sectionId),
    relationship: relationshipOrNull(selection.relationship),
    q: queryOf(selection.query),
    page: page > 1 ? page : null,
    parent_id: positiveIdOrNull(selection.parentId),
  });
  return new URLSearchParams(Object.entries(values).map(([key, value]) => [key, String(value)]));
}

/** The first of the wished ids that the list has, else the list's first. */
function pickPreferredId(list: { id: number }[], wished: (Id | undefined)[]): Id {
  // Order is preference. With schools 1 and 4, a wish for 9 and then 4 gives 4; if none fits, the
  // first school is taken, and an empty list gives null. Wishes that are null or undefined match
  // no entry.
  return wished.find((id) => list.some((entry) => entry.id === id)) ?? list[0]?.id ?? null;
}

export function resolveFamilyLinkSelection(
  { schoolYears, schools, sections, defaults, scope }: FamilyLinkOptions,
  requested: FamilyLinkSelection,
): FamilyLinkSelection {
  // These defaults apply to undefined only. The other fields, such as the parent and the search
  // text, pass through unchanged.
  const { schoolYearId, schoolId, sectionId = null, page = 1 } = requested;
  return {
    ...requested,
    schoolYearId: pickPreferredId(schoolYears, [schoolYearId, defaults.schoolYearId, scope.schoolYear.id]),
    schoolId: pickPreferredId(schools, [schoolId, defaults.schoolId, scope.school.id]),
    sectionId,
    invalidSection: sectionId !== null && !sections.some(({ id }) => id === sectionId),
    page,
  };
}

/**
 * Strict: a selection without a year or school matches nothing, whereas scopeMatches lets a
 * missing id pass.
 */
const isOf = ({ schoolYear, school }: FamilyLinkScope, { schoolYearId, schoolId }: FamilyLinkSelection) =>
  schoolYear.id === schoolYearId && school.id === schoolId;

/** Whether the reply is about the school and year that were asked for, if any were. */
export function scopeMatches(
  options: Pick<FamilyLinkOptions, 'scope'> | null,
  { schoolYearId, schoolId }: FamilyLinkSelection,
): boolean {
  // Without loaded options there is nothing to match, even if no year or school was asked for.
  if (!options) return false;
  const { schoolYear, school } = options.scope;
  return (!schoolYearId || schoolYear.id === schoolYearId) && (!schoolId || school.id === schoolId);
}

export function familyListMatches(
  { scope, filters, pagination }: FamilyDirectoryPage,
  selection: FamilyLinkSelection,
): boolean {
  // Every part has to agree, or rows for an earlier filter or page could be taken for the current
  // ones. The search text is cleaned first because the reply's text was cleaned too.
  return (
    isOf(scope, selection) &&
    filters.sectionId === (selection.sectionId ?? null) &&
    filters.relationship === (selection.relationship ?? null) &&
    filters.query === queryOf(selection.query) &&
    pagination.page === (selection.page ?? 1)
  );
}

/**
 * Parent ids in a record are positive numbers, so a selection without a parent never matches.
 */
export const familyDetailMatches = (
  { scope, parent }: Pick<FamilyRecord, 'scope' | 'parent'>,
  selection: FamilyLinkSelection,
): boolean => isOf(scope, selection) && parent.id === selection.parentId;
