import { ShownError } from '@/app/http/reply';
import { cleanText, isTruthyFlag, positiveIdOrNull, type Wire } from '../familyValues';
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
  SchoolYear,
  TambelResult,
} from './records';
import { asRecord, countOf, dayOf, entriesOf, fieldOf } from './wire';

const readingLevels: [value: string, label: string][] = [
  ['below_word', 'Below Word'],
  ['word', 'Word'],
  ['sentence', 'Sentence'],
  ['paragraph', 'Paragraph'],
  ['story', 'Story'],
  ['story_comprehension', 'Story with Comprehension'],
  ['local_material', 'Local Material'],
  ['comp_local_material', 'Local Material with Comprehension'],
  ['academic_text', 'Academic Text'],
  ['comp_academic_text', 'Academic Text with Comprehension'],
];

const bodyOf = (reply: { data?: unknown }): Wire => {
  const body = asRecord(reply.data);
  return asRecord(body?.data) ?? body ?? {};
};

function schoolYearOf(wire: Wire | null): SchoolYear | null {
  const id = positiveIdOrNull(wire?.id);
  const label = cleanText(fieldOf(wire, 'label', 'year_label'), 50);
  return id && label ? { id, label, isCurrent: isTruthyFlag(wire?.is_current) } : null;
}

function named(wire: Wire | null, ...names: string[]): { id: number; name: string } | null {
  const id = positiveIdOrNull(wire?.id);
  const name = cleanText(fieldOf(wire, ...names));
  return id && name ? { id, name } : null;
}

/** From the entry's own record of it, or from the fields that older replies have beside it. */
function gradeOf(entry: Wire): ChildSummary['grade'] {
  const grade = asRecord(entry.grade);
  const id = positiveIdOrNull(
    fieldOf(grade, 'id', 'grade_id') ?? fieldOf(entry, 'grade_id', 'grade_level_id'),
  );
  const name = cleanText(fieldOf(grade, 'name', 'grade_name') ?? entry.grade_name, 100);
  const level = countOf(fieldOf(grade, 'level', 'grade_level') ?? entry.grade_level, 20);
  return id && name && level !== null ? { id, name, level } : null;
}

function sectionOf(entry: Wire): ChildSummary['section'] | null {
  const section = asRecord(entry.section);
  const id = positiveIdOrNull(fieldOf(section, 'id', 'section_id') ?? entry.section_id);
  const name = cleanText(fieldOf(section, 'name', 'section_name') ?? entry.section_name);
  return id && name ? { id, name } : null;
}

function relationshipOf(entry: Wire): ChildSummary['relationship'] | null {
  const relationship = asRecord(entry.relationship);
  const text = relationship ? fieldOf(relationship, 'value', 'relationship') : entry.relationship;
  const value = cleanText(text, 20)?.toLowerCase();
  if (!value || !['father', 'mother', 'guardian', 'parent'].includes(value)) return null;
  const label = cleanText(relationship?.label ?? entry.relationship_label, 80);
  return { value, label: label ?? value.charAt(0).toUpperCase() + value.slice(1) };
}

const periodTypes = ['pre', 'mid', 'post'] as const;

function periodOf(entry: Wire): AssessmentPeriod | null {
  const period = asRecord(fieldOf(entry, 'period', 'assessment_period'));
  const id = positiveIdOrNull(fieldOf(period, 'id', 'assessment_period_id') ?? entry.assessment_period_id);
  const text = cleanText(fieldOf(period, 'type', 'period_type') ?? entry.period_type, 12)?.toLowerCase();
  const type = periodTypes.find((known) => known === text);
  const label = cleanText(fieldOf(period, 'label', 'period_label') ?? entry.period_label, 80);
  return id && type && label ? { id, type, label, order: periodTypes.indexOf(type) + 1 } : null;
}

function levelOf(given: unknown): ReadingLevel | null {
  const value = cleanText(asRecord(given)?.value ?? given, 40)
    ?.toLowerCase()
    .replace(/[\s-]+/g, '_');
  const index = readingLevels.findIndex(([known]) => known === value);
  const found = readingLevels[index];
  return found ? { value: found[0], label: found[1], rank: index + 1 } : null;
}

function tambelOf(entry: Wire | null): TambelResult | null {
  const level = levelOf(fieldOf(entry, 'level', 'tambel_level'));
  const period = entry && periodOf(entry);
  return level && period ? { level, period, assessedAt: dayOf(entry.assessed_at) } : null;
}

function philiriOf(entry: Wire | null): PhilIriResult | null {
  const maximumScore = countOf(fieldOf(entry, 'maximum_score', 'max_score') ?? 40, 100) ?? 40;
  const totalScore = countOf(entry?.total_score, maximumScore);
  const scoreBand = cleanText(entry?.score_band, 80);
  const period = entry && periodOf(entry);
  if (totalScore === null || !scoreBand || !period) return null;
  const language = cleanText(entry.language, 40);
  return { totalScore, maximumScore, scoreBand, language, period, assessedAt: dayOf(entry.assessed_at) };
}

function childOf(entry: Wire): ChildSummary | null {
  const id = positiveIdOrNull(entry.id);
  const displayName = cleanText(fieldOf(entry, 'display_name', 'name'));
  const relationship = relationshipOf(entry);
  const school = named(asRecord(entry.school), 'name', 'school_name');
  const section = sectionOf(entry);
  const status = cleanText(entry.reading_status, 20)?.toLowerCase();
  const latest = asRecord(entry.latest);
  const tambel = tambelOf(asRecord(latest?.tambel ?? entry.latest_tambel));
  const philiri = philiriOf(asRecord(latest?.philiri ?? entry.latest_philiri));
  const isKnown = status === 'available' || (status === 'unavailable' && !tambel && !philiri);
  if (!id || !displayName || !relationship || !school || !section || !isKnown) return null;
  const sex = cleanText(entry.sex, 12)?.toLowerCase() ?? '';
  return {
    id,
    displayName,
    sex: ['m', 'male'].includes(sex) ? 'Male' : ['f', 'female'].includes(sex) ? 'Female' : null,
    relationship,
    school,
    grade: gradeOf(entry),
    section,
    canRead: status === 'available',
    latest: { tambel, philiri },
  };
}

export function readChildrenDirectory(reply: { data?: unknown }): ChildrenDirectory {
  const body = bodyOf(reply);
  const schoolYear = schoolYearOf(asRecord(body.school_year));
  if (!schoolYear) throw new ShownError('The family service returned an invalid school year.');
  const schoolYears = entriesOf(body.school_years, schoolYearOf);
  if (!schoolYears.some(({ id }) => id === schoolYear.id)) {
    throw new ShownError('The family service returned a school year outside its authorized options.');
  }
  const children = entriesOf(body.children, childOf);
  const count = countOf(asRecord(body.summary)?.children_count ?? children.length, 1_000);
  if (count !== children.length) {
    throw new ShownError('The family service returned an inconsistent child directory.');
  }
  return { schoolYear, schoolYears, children };
}

const assessmentOf = (entry: Wire): ReadingAssessment | null => {
  const id = positiveIdOrNull(entry.id);
  const result = tambelOf(entry);
  return id && result ? { id, ...result } : null;
};

function screeningOf(entry: Wire): PhilIriScreening | null {
  const id = positiveIdOrNull(entry.id);
  const result = philiriOf(entry);
  if (!id || !result?.language) return null;
  const part = (name: string) => countOf(entry[name], result.maximumScore);
  return {
    id,
    ...result,
    literalScore: part('literal_score'),
    inferentialScore: part('inferential_score'),
    criticalScore: part('critical_score'),
  };
}

function interventionOf(entry: Wire): OrlenzIntervention | null {
  const id = positiveIdOrNull(entry.id);
  const interventionDate = dayOf(fieldOf(entry, 'intervention_date', 'date'));
  const component = cleanText(fieldOf(entry, 'component', 'orlenz_component'), 100);
  if (!id || !interventionDate || !component) return null;
  return {
    id,
    interventionDate,
    component,
    strategy: cleanText(fieldOf(entry, 'strategy', 'strategy_used'), 300),
    durationMinutes: countOf(entry.duration_minutes, 1_440),
    teacherName: cleanText(entry.teacher_name),
  };
}

const byPeriod = (one: { id: number; period: AssessmentPeriod }, other: typeof one) =>
  one.period.order - other.period.order || one.id - other.id;

export function readReadingProgress(reply: { data?: unknown }): ReadingProgress {
  const body = bodyOf(reply);
  const schoolYear = schoolYearOf(asRecord(body.school_year));
  const wire = asRecord(fieldOf(body, 'child', 'student'));
  const child = wire && childOf(wire);
  const status = cleanText(body.reading_status ?? wire?.reading_status, 20)?.toLowerCase();
  if (!schoolYear || !child || status !== (child.canRead ? 'available' : 'unavailable')) {
    throw new ShownError('The family service returned an invalid reading-progress record.');
  }
  const tambelResults = entriesOf(body.tambel_results, assessmentOf).sort(byPeriod);
  const philiriScreenings = entriesOf(body.philiri_screenings, screeningOf).sort(byPeriod);
  const interventions = entriesOf(body.interventions, interventionOf)
    .sort((one, other) => other.interventionDate.localeCompare(one.interventionDate) || other.id - one.id)
    .slice(0, 20);
  const summary = asRecord(body.summary);
  const lists = {
    tambel_result: tambelResults,
    philiri_screening: philiriScreenings,
    intervention: interventions,
  };
  const isWhole = Object.entries(lists).every(
    ([name, list]) =>
      countOf(summary?.[`${name}_count`] ?? list.length, 100) === list.length &&
      (child.canRead || list.length === 0),
  );
  if (!isWhole) throw new ShownError('The family service returned inconsistent reading-progress totals.');
  return { schoolYear, child, tambelResults, philiriScreenings, interventions };
}
