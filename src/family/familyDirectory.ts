/*
 * Turns two replies of the family-link service into typed data: the choices a reader has, and one
 * page of the parent directory. Fields arrive as unknown values and pass through the readers of
 * familyScope and familyValues. A fault in something the page depends on, such as scope or
 * pagination, refuses the whole reply with a ShownError, while an unreadable list entry is merely
 * left out. The search-text cleaner is shared with familySelection, so that a request and its
 * reply can be compared.
 */
import { cleanText } from '@/app/http/cleanText';
import { ShownError } from '@/app/http/reply';
import {
  type FamilyLinkScope,
  type FamilyRelation,
  type FamilySchoolYear,
  type FamilySection,
  familyRelations,
  type Named,
  named,
  normalizeFamilyScope,
  normalizeGradedSection,
  normalizeSchoolYear,
  normalizeScopeSchool,
  relationshipOrNull,
} from './familyScope';
import {
  asList,
  asRecord,
  isTruthyFlag,
  labelsOf,
  positiveIdOrNull,
  uniqueById,
  unwrapObjectData,
  wholeNumberOrNull,
} from './familyValues';

type RelationshipFilter = { id: FamilyRelation | 'all'; label: string };

/** Which schools, years and sections the reader may choose from. */
export type FamilyLinkOptions = {
  scope: FamilyLinkScope;
  schoolYears: FamilySchoolYear[];
  schools: Named[];
  sections: FamilySection[];
  relationshipFilters: RelationshipFilter[];
  canSelectSchool: boolean;
  defaults: { schoolYearId: number; schoolId: number };
};

/** One parent of the directory. */
export type FamilyDirectoryRow = {
  id: number;
  displayName: string;
  childrenCount: number;
  relationshipLabels: string[];
  sections: (Named & { gradeName: string | null })[];
  profilePhotoReady: boolean;
};
export type FamilyLinkPagination = { page: number; perPage: number; total: number; lastPage: number };
export type FamilyDirectoryPage = {
  scope: FamilyLinkScope;
  parents: FamilyDirectoryRow[];
  pagination: FamilyLinkPagination;
  /** What the server searched for. */
  filters: { sectionId: number | null; relationship: FamilyRelation | null; query: string | null };
};

/**
 * Stands in when the reply offers no usable filter, so the choice is not left empty.
 */
const usualFilters: RelationshipFilter[] = [
  { id: 'all', label: 'All family links' },
  { id: 'father', label: 'Father' },
  { id: 'mother', label: 'Mother' },
  { id: 'guardian', label: 'Guardian' },
];

/**
 * The message puts "an" before the text, so callers pass words that begin with a vowel sound. The
 * return type never lets a call stand on the right of ?? without widening the result.
 */
function refuse(what: string): never {
  throw new ShownError(`The family-link service returned an ${what}.`);
}

function relationshipFiltersOf(value: unknown): RelationshipFilter[] {
  const filters = asList(value).flatMap((entry): RelationshipFilter[] => {
    const wire = asRecord(entry);
    const cleaned = cleanText(wire.id, 20)?.toLowerCase();
    // Searching the known ids, rather than testing the text, gives the narrow type without a cast.
    // "Father" is lowercased first and so matches father; an unknown id drops the entry.
    const id = (['all', ...familyRelations] as const).find((known) => known === cleaned);
    const label = cleanText(wire.label, 80);
    return id && label ? [{ id, label }] : [];
  });
  return filters.length ? filters : usualFilters;
}

export function normalizeFamilyLinkOptions(reply: { data?: unknown }): FamilyLinkOptions {
  const wire = unwrapObjectData(reply);
  const scope = normalizeFamilyScope(wire.scope) ?? refuse('invalid authorized scope');
  const schoolYears = uniqueById(asList(wire.school_years).map(normalizeSchoolYear));
  const schools = uniqueById(asList(wire.schools).map(normalizeScopeSchool));
  const has = (list: { id: number }[], { id }: { id: number }) => list.some((entry) => entry.id === id);
  // The current scope must be among the choices. That also ensures that both lists have an entry,
  // and that resolveFamilyLinkSelection can always fall back on the scope's own ids.
  if (!has(schoolYears, scope.schoolYear) || !has(schools, scope.school)) refuse('unauthorized scope');
  // Defaults are not checked against the lists here; resolveFamilyLinkSelection skips one that
  // isn't among the choices.
  const defaults = asRecord(wire.defaults);
  return {
    scope,
    schoolYears,
    schools,
    sections: uniqueById(asList(wire.sections).map(normalizeGradedSection)),
    relationshipFilters: relationshipFiltersOf(wire.relationship_filters),
    canSelectSchool: isTruthyFlag(asRecord(wire.filters).can_select_school),
    defaults: {
      schoolYearId: positiveIdOrNull(defaults.school_year_id) ?? scope.schoolYear.id,
      schoolId: positiveIdOrNull(defaults.school_id) ?? scope.school.id,
    },
  };
}

function normalizeFamilyDirectoryRow(value: unknown): FamilyDirectoryRow | null {
  const wire = asRecord(value);
  const person = named({ id: wire.id, name: wire.display_name });
  const childrenCount = wholeNumberOrNull(wire.children_count) ?? 0;
  const relationshipLabels = labelsOf(wire.relationship_labels);
  // A parent belongs in the directory through a child, so a row with no count, a count of 0 or no
  // relationship label is left out.
  if (!person || childrenCount < 1 || relationshipLabels.length === 0) return null;
  const sections = asList(wire.sections).map((entry) => {
    const section = named(entry);
    // An unreadable section becomes null, which uniqueById drops below; a missing grade name alone
    // doesn't cost the section.
    return section && { ...section, gradeName: cleanText(asRecord(entry).grade_name, 100) };
  });
  return {
    id: person.id,
    displayName: person.name,
    childrenCount,
    relationshipLabels,
    sections: uniqueById(sections),
    profilePhotoReady: isTruthyFlag(wire.profile_photo_ready),
  };
}

function normalizePagination(value: unknown): FamilyLinkPagination | null {
  const wire = asRecord(value);
  const page = positiveIdOrNull(wire.page);
  const perPage = positiveIdOrNull(wire.per_page);
  const lastPage = positiveIdOrNull(wire.last_page);
  // A total of 0 is valid for an empty result, so an unreadable total becomes -1 to be told apart
  // from it. Page and last page still have to be positive: an empty directory is page 1 of 1.
  const total = wholeNumberOrNull(wire.total) ?? -1;
  return page && perPage && lastPage && total >= 0 && page <= lastPage
    ? { page, perPage, total, lastPage }
    : null;
}

/** The server says what it searched for, null for nothing: a reply to another question is refused. */
function filterOf<T>(value: unknown, read: (value: unknown) => T | null, name: string): T | null {
  // Only a literal null means that no filter was applied. Any other value that the reader can't
  // make out is refused, as the page could not tell which question was answered.
  return value === null ? null : (read(value) ?? refuse(`invalid ${name} filter`));
}

export function normalizeFamilyDirectory(reply: { data?: unknown }): FamilyDirectoryPage {
  const wire = unwrapObjectData(reply);
  const scope = normalizeFamilyScope(wire.scope);
  const pagination = normalizePagination(wire.pagination);
  const parents = asList(wire.parents).flatMap((entry) => normalizeFamilyDirectoryRow(entry) ?? []);
  // Rows are counted after the unreadable ones are dropped. With 20 per page and a total of 3,
  // four rows are refused but two are accepted.
  if (!scope || !pagination || parents.length > Math.min(pagination.perPage, pagination.total)) {
    return refuse('invalid directory response');
  }
  const { section_id, relationship, q } = asRecord(wire.filters);
  const filters = {
    sectionId: filterOf(section_id, positiveIdOrNull, 'section'),
    relationship: filterOf(relationship, relationshipOrNull, 'relationship'),
    query: filterOf(q, queryOf, 'search'),
  };
  return { scope, parents, pagination, filters };
}

/**
 * The request, the page address and the reply all go through this one function. familyListMatches
 * compares its results exactly, so a different limit or cleaning in one place would make matching
 * searches look different.
 */
export const queryOf = (value: unknown) => cleanText(value, 120);
