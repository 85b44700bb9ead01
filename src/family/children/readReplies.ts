/*
 * Reads replies of the family service into the records that the views draw, checking each field on
 * the way. Small readers return null for what they can't make sense of, and the readers above them
 * decide whether that costs a field, an entry or the whole reply. The two exported functions
 * compare what is left with the counts the reply declares and throw a ShownError on a mismatch.
 * Views can therefore rely on the ids, labels and ranges without checking them again.
 */
import { cleanText } from '@/app/http/cleanText';
import { ShownError } from '@/app/http/reply';
import { named, normalizeSchoolYear, normalizeScopeSchool } from '../familyScope';
import {
  asList,
  asRecord,
  isTruthyFlag,
  positiveIdOrNull,
  toBoundedCount,
  toIsoDate,
  uniqueById,
  unwrapObjectData,
  type Wire,
} from '../familyValues';
import { readingLevels } from '../readingLevels';
import type {
  AssessmentPeriod,
  ChildrenDirectory,
  ChildSummary,
  OrlenzIntervention,
  PhilIriResult,
  PhilIriScreening,
  ReadingAssessment,
  ReadingLevel,
  ReadingProgress,
  TambelResult,
} from './records';

/** What doesn't fit is left out, never shown by half; a reply that doesn't add up is refused. */

/** From the entry's own record of it, or from the fields that older replies have beside it. */
function normalizeGrade(entry: Wire): ChildSummary['grade'] {
  const own = asRecord(entry.grade);
  // The first name that holds a value wins, the grade's own record before the entry's loose
  // fields.
  const id = own.id ?? own.grade_id ?? entry.grade_id ?? entry.grade_level_id;
  const grade = named({ id, name: own.name ?? own.grade_name ?? entry.grade_name }, '', 100);
  const level = toBoundedCount(own.level ?? own.grade_level ?? entry.grade_level, 20);
  // Compared with null because a level of 0 is a value too. A grade without a usable level is
  // dropped whole, which the child itself survives.
  return grade && level !== null ? { ...grade, level } : null;
}

function normalizeSection(entry: Wire): ChildSummary['section'] | null {
  const own = asRecord(entry.section);
  return named({
    id: own.id ?? own.section_id ?? entry.section_id,
    name: own.name ?? own.section_name ?? entry.section_name,
  });
}

function normalizeRelationship(entry: Wire): ChildSummary['relationship'] | null {
  const own = asRecord(entry.relationship);
  // The relationship may be a record or plain text: for "Parent" the record has no fields, and the
  // text itself is taken.
  const value = cleanText(own.value ?? own.relationship ?? entry.relationship, 20)?.toLowerCase();
  if (!value || !['father', 'mother', 'guardian', 'parent'].includes(value)) return null;
  const label = cleanText(own.label ?? entry.relationship_label, 80);
  // A missing label is made from the value, so "mother" becomes "Mother".
  return { value, label: label ?? value.charAt(0).toUpperCase() + value.slice(1) };
}

/**
 * Unlike the relationship, an unknown value does not cost the child its place; the view just
 * leaves out the badge.
 */
function normalizeSex(value: unknown): ChildSummary['sex'] {
  const sex = cleanText(value, 12)?.toLowerCase() ?? '';
  if (['m', 'male'].includes(sex)) return 'Male';
  return ['f', 'female'].includes(sex) ? 'Female' : null;
}

function normalizeAvailability(value: unknown): 'available' | 'unavailable' | null {
  const status = cleanText(value, 20)?.toLowerCase();
  return status === 'available' || status === 'unavailable' ? status : null;
}

/**
 * The sequence matters: a period's order is its position here plus one, so pre is 1, mid 2 and
 * post 3.
 */
const periodTypes = ['pre', 'mid', 'post'] as const;

/**
 * The parts may lie in a record of their own or loose in the entry. Id, type and label are all
 * required, and a result without a usable period is dropped by its reader.
 */
function normalizeAssessmentPeriod(entry: Wire): AssessmentPeriod | null {
  const own = asRecord(entry.period ?? entry.assessment_period);
  const id = positiveIdOrNull(own.id ?? own.assessment_period_id ?? entry.assessment_period_id);
  const text = cleanText(own.type ?? own.period_type ?? entry.period_type, 12)?.toLowerCase();
  const type = periodTypes.find((known) => known === text);
  const label = cleanText(own.label ?? own.period_label ?? entry.period_label, 80);
  return id && type && label ? { id, type, label, order: periodTypes.indexOf(type) + 1 } : null;
}

function normalizeReadingLevel(given: unknown): ReadingLevel | null {
  // The level may come as a record with a value or as plain text. Spaces and hyphens become
  // underscores, so "Story-comprehension" is looked up as "story_comprehension".
  const value = cleanText(asRecord(given).value ?? given, 40)
    ?.toLowerCase()
    .replace(/[\s-]+/g, '_');
  // An unknown level gives -1, and reading that index yields undefined, so null is returned. A
  // known one at index 5 gets rank 6, which makes the sequence of readingLevels part of the
  // result.
  const index = readingLevels.findIndex(([known]) => known === value);
  const found = readingLevels[index];
  return found ? { value: found[0], label: found[1], rank: index + 1 } : null;
}

function normalizeReadingResult(value: unknown): TambelResult | null {
  const entry = asRecord(value);
  const level = normalizeReadingLevel(entry.level ?? entry.tambel_level);
  const period = normalizeAssessmentPeriod(entry);
  // Level and period are required, but a date that can't be read is kept as null.
  return level && period ? { level, period, assessedAt: toIsoDate(entry.assessed_at) } : null;
}

function normalizeScoreResult(value: unknown): PhilIriResult | null {
  const entry = asRecord(value);
  // The maximum has to be settled first, as it bounds the total: with the fallback of 40, a total
  // of 30 is kept and 41 becomes null, which drops the result.
  const maximumScore = toBoundedCount(entry.maximum_score ?? entry.max_score, 100) ?? 40;
  const totalScore = toBoundedCount(entry.total_score, maximumScore);
  const scoreBand = cleanText(entry.score_band, 80);
  const period = normalizeAssessmentPeriod(entry);
  // The total is compared with null so that a score of 0 still counts.
  if (totalScore === null || !scoreBand || !period) return null;
  const language = cleanText(entry.language, 40);
  return { totalScore, maximumScore, scoreBand, language, period, assessedAt: toIsoDate(entry.assessed_at) };
}

function normalizeChildSummary(value: unknown): ChildSummary | null {
  const entry = asRecord(value);
  const person = named({ id: entry.id, name: entry.display_name ?? entry.name });
  const relationship = normalizeRelationship(entry);
  const school = normalizeScopeSchool(entry.school);
  const section = normalizeSection(entry);
  const status = normalizeAvailability(entry.reading_status);
  const latest = asRecord(entry.latest);
  const tambel = normalizeReadingResult(latest.tambel ?? entry.latest_tambel);
  const philiri = normalizeScoreResult(latest.philiri ?? entry.latest_philiri);
  // A child whose record is called unavailable must not carry results. The whole child is dropped
  // then, rather than showing one of two statements that exclude each other.
  const contradicts = status === 'unavailable' && (tambel || philiri);
  // Sex, grade, enrollment status and the latest results are not on this list: a child may lack
  // them and is still shown.
  if (!person || !relationship || !school || !section || !status || contradicts) return null;
  return {
    id: person.id,
    displayName: person.name,
    sex: normalizeSex(entry.sex),
    relationship,
    school,
    grade: normalizeGrade(entry),
    section,
    isActive: entry.is_active === undefined || isTruthyFlag(entry.is_active),
    enrollmentStatus: cleanText(entry.enrollment_status, 40),
    canRead: status === 'available',
    latest: { tambel, philiri },
  };
}

export function normalizeChildrenDirectory(reply: { data?: unknown }): ChildrenDirectory {
  const body = unwrapObjectData(reply);
  const schoolYear = normalizeSchoolYear(body.school_year);
  if (!schoolYear) throw new ShownError('The family service returned an invalid school year.');
  const schoolYears = uniqueById(asList(body.school_years).map(normalizeSchoolYear));
  // The year picker is filled from these options, so a shown year that is not among them could not
  // be selected there.
  if (!schoolYears.some(({ id }) => id === schoolYear.id)) {
    throw new ShownError('The family service returned a school year outside its authorized options.');
  }
  const children = uniqueById(asList(body.children).map(normalizeChildSummary));
  // Without a declared count the list is measured against itself and passes up to 1,000. A
  // declared 2 with one child left, be it through a dropped or a repeated entry, refuses the
  // directory.
  const count = toBoundedCount(asRecord(body.summary).children_count ?? children.length, 1_000);
  if (count !== children.length) {
    throw new ShownError('The family service returned an inconsistent child directory.');
  }
  return { schoolYear, schoolYears, children };
}

function normalizeReadingAssessment(value: unknown): ReadingAssessment | null {
  const id = positiveIdOrNull(asRecord(value).id);
  const result = normalizeReadingResult(value);
  return id && result ? { id, ...result } : null;
}

function normalizePhilIriScreening(value: unknown): PhilIriScreening | null {
  const entry = asRecord(value);
  const id = positiveIdOrNull(entry.id);
  const result = normalizeScoreResult(entry);
  // Stricter than the latest result in the directory, where the language may be null: here it
  // fills a column of its own.
  if (!id || !result?.language) return null;
  return {
    id,
    ...result,
    literalScore: toBoundedCount(entry.literal_score, result.maximumScore),
    inferentialScore: toBoundedCount(entry.inferential_score, result.maximumScore),
    criticalScore: toBoundedCount(entry.critical_score, result.maximumScore),
  };
}

/**
 * Id, date and component are required, the date because the list is sorted by it. Strategy,
 * teacher and duration may be null, and a duration above 1,440 minutes counts as not given.
 */
function normalizeOrlenzIntervention(value: unknown): OrlenzIntervention | null {
  const entry = asRecord(value);
  const id = positiveIdOrNull(entry.id);
  const interventionDate = toIsoDate(entry.intervention_date ?? entry.date);
  const component = cleanText(entry.component ?? entry.orlenz_component, 100);
  if (!id || !interventionDate || !component) return null;
  return {
    id,
    interventionDate,
    component,
    strategy: cleanText(entry.strategy ?? entry.strategy_used, 300),
    durationMinutes: toBoundedCount(entry.duration_minutes, 1_440),
    teacherName: cleanText(entry.teacher_name),
  };
}

/**
 * A difference of 0 falls through to the id, so results of the same period keep a fixed order:
 * pretest 9 comes before posttest 3, and pretest 4 before pretest 9.
 */
const byPeriod = (one: { id: number; period: AssessmentPeriod }, other: typeof one) =>
  one.period.order - other.period.order || one.id - other.id;

export function normalizeReadingProgress(reply: { data?: unknown }): ReadingProgress {
  const body = unwrapObjectData(reply);
  const schoolYear = normalizeSchoolYear(body.school_year);
  const wire = asRecord(body.child ?? body.student);
  const child = normalizeChildSummary(wire);
  // A status given for the whole reply goes before the child's own, so the two can disagree.
  const status = normalizeAvailability(body.reading_status ?? wire.reading_status);
  // The child is tested before canRead is read from it. A status that is unknown or differs from
  // the child's refuses the reply, so results never appear under a contradictory state.
  if (!schoolYear || !child || status !== (child.canRead ? 'available' : 'unavailable')) {
    throw new ShownError('The family service returned an invalid reading-progress record.');
  }
  const tambelResults = uniqueById(asList(body.tambel_results).map(normalizeReadingAssessment));
  const philiriScreenings = uniqueById(asList(body.philiri_screenings).map(normalizePhilIriScreening));
  // ISO dates sort correctly as text, and swapping the operands puts the newest first. The cut to
  // 20 has to follow the sorting, or recent support could be lost instead of the oldest.
  const interventions = uniqueById(asList(body.interventions).map(normalizeOrlenzIntervention))
    .sort((one, other) => other.interventionDate.localeCompare(one.interventionDate) || other.id - one.id)
    .slice(0, 20);
  const summary = asRecord(body.summary);
  // Pairs each declared count with the list after dropping, removing repeats and cutting. A
  // declared 25 interventions therefore fails against the 20 that are kept.
  const counted = [
    [summary.tambel_result_count, tambelResults],
    [summary.philiri_screening_count, philiriScreenings],
    [summary.intervention_count, interventions],
  ] as const;
  // A missing count is replaced by the list's own length, which still has to be within 100. For a
  // child that can't be read, each list must be empty as well, even where no counts are declared.
  const isWhole = counted.every(
    ([count, list]) =>
      toBoundedCount(count ?? list.length, 100) === list.length && (child.canRead || list.length === 0),
  );
  if (!isWhole) throw new ShownError('The family service returned inconsistent reading-progress totals.');
  return {
    schoolYear,
    child,
    tambelResults: tambelResults.sort(byPeriod),
    philiriScreenings: philiriScreenings.sort(byPeriod),
    interventions,
  };
}
