/*
 * Holds the basic vocabulary of the family links: relations, schools, years, grades and sections,
 * with a reader for each. The readers build on named, which demands a positive id and a name, and
 * they return null when a required part is missing, so callers decide whether to drop the entry or
 * refuse the reply.
 */
import { cleanText } from '@/app/http/cleanText';
import { asRecord, isTruthyFlag, positiveIdOrNull, wholeNumberOrNull } from './familyValues';

/**
 * The union type and the lookups in relationshipOrNull and the directory's filters derive from
 * this list; a relation added here is accepted by all of them.
 */
export const familyRelations = ['father', 'mother', 'guardian'] as const;
export type FamilyRelation = (typeof familyRelations)[number];

export type FamilySchoolYear = { id: number; label: string; isCurrent: boolean };
export type Named = { id: number; name: string };
export type FamilyGrade = Named & { level: number };
export type FamilySection = Named & { grade: FamilyGrade };
/** The school and year that a reply is about. */
export type FamilyLinkScope = { schoolYear: FamilySchoolYear; school: Named };

/**
 * Case is ignored, so "Mother" gives mother; anything outside the list gives null.
 */
export function relationshipOrNull(value: unknown): FamilyRelation | null {
  const cleaned = cleanText(value, 20)?.toLowerCase();
  return familyRelations.find((relation) => relation === cleaned) ?? null;
}

/** An id with its name, which some replies write under a longer key. */
export function named(value: unknown, longerKey = '', most = 180): Named | null {
  const wire = asRecord(value);
  const id = positiveIdOrNull(wire.id);
  const name = cleanText(wire.name ?? wire[longerKey], most);
  return id && name ? { id, name } : null;
}

export function normalizeSchoolYear(value: unknown): FamilySchoolYear | null {
  const { id, label, year_label, is_current } = asRecord(value);
  // The year's label may come under either key; label wins unless it is null or absent.
  const year = named({ id, name: label ?? year_label }, '', 50);
  return year && { id: year.id, label: year.name, isCurrent: isTruthyFlag(is_current) };
}

export const normalizeScopeSchool = (value: unknown) => named(value, 'school_name');

export function normalizeGradeLevel(value: unknown): FamilyGrade | null {
  const grade = named(value, 'grade_name', 100);
  const level = wholeNumberOrNull(asRecord(value).level);
  // Level is compared with null rather than tested for truth, so that a level of 0 would not lose
  // the grade.
  return grade && level !== null ? { ...grade, level } : null;
}

export function normalizeGradedSection(value: unknown): FamilySection | null {
  const { grade, grade_id, grade_name, grade_level } = asRecord(value);
  const section = named(value, 'section_name');
  // The grade may be nested in the section or spread over flat grade_ fields. The flat ones are
  // used only when there is no nested grade; the two are not mixed.
  const ofGrade = normalizeGradeLevel(grade ?? { id: grade_id, name: grade_name, level: grade_level });
  return section && ofGrade && { ...section, grade: ofGrade };
}

export function normalizeFamilyScope(value: unknown): FamilyLinkScope | null {
  const wire = asRecord(value);
  const schoolYear = normalizeSchoolYear(wire.school_year);
  const school = normalizeScopeSchool(wire.school);
  // Half a scope is no scope: both year and school have to be readable.
  return schoolYear && school && { schoolYear, school };
}
