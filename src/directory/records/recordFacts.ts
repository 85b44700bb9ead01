/*
 * Turns the raw fields of a record into what people read: pictograms, a subject's colour group,
 * its terms, and the label and value pairs of the details. Pictograms and groups come from ordered
 * pattern lists in which the first match wins, so the order of entries is part of the rule. The
 * detail lines are built by one function per type, and recordDetailLines picks among them.
 */
import { namePartsIn, spokenName } from '@/app/personNames';
import { orDash } from '@/papers/orDash';
import { sectionBaseName, subsectionName } from '../recordRules';
import type { DirectoryRecords, DirectoryType, Room, Section, Subject } from '../records';

type Value = string | number | null | undefined;

/**
 * Null and undefined become an empty string, so a caller can add its own default with ||.
 */
export const spaced = (key: Value) => String(key ?? '').replaceAll('_', ' ');
/**
 * Zero counts as filled, unlike in a plain truth test.
 */
const isFilled = (value: Value) => value !== null && value !== undefined && value !== '';

// Pictograms

const pictograms: [words: RegExp, icon: string][] = [
  [/computer|ict|program/, '💻'],
  [/science|laboratory|lab|stem/, '🔬'],
  [/workshop|tvl|industrial/, '🛠️'],
  [/library|reading/, '📚'],
  [/office|admin/, '🏢'],
  [/language|english|filipino/, '📖'],
  [/math|algebra|calculus/, '📐'],
  [/social|history|culture|politic|philosophy/, '🌏'],
];
/**
 * A type without an entry here gets the cap that recordIcon falls back to.
 */
const otherwise: Partial<Record<DirectoryType, string>> = { subjects: '📘', rooms: '🚪' };
/**
 * The last pattern fits whatever text is left, so it has to stay last. Empty text fits none of
 * them, which leaves a record without a subsection icon.
 */
const ofSubsection: [words: RegExp, icon: string][] = [
  [/ict|program/, '💻'],
  [/house|hk|front office/, '🧹'],
  [/stem|science/, '🔬'],
  [/humss/, '🗣️'],
  [/abm/, '📊'],
  [/./, '✨'],
];

type Pictured = Partial<
  Record<'section_name' | 'room_name' | 'name' | 'room_type' | 'category' | 'subject_type', Value>
>;

/** What a record's card shows: its own pictogram, and one for its subsection. */
export function recordIcon(type: DirectoryType, record: Pictured): { icon: string; subIcon: string } {
  const { section_name, room_name, name, room_type, category, subject_type } = record;
  // Joining turns null and undefined into empty strings, so a missing field adds no word that a
  // pattern could meet.
  const text = [section_name || room_name || name, room_type, category, subject_type].join(' ').toLowerCase();
  // "Rizal (HUMSS)" gives "humss". A name without parentheses gives no match, and the empty list
  // in its place lets the default apply.
  const [, inside = ''] = /\(([^)]*)\)/.exec(String(section_name ?? '').toLowerCase()) ?? [];
  return {
    icon: pictograms.find(([words]) => words.test(text))?.[1] ?? otherwise[type] ?? '🎓',
    subIcon: ofSubsection.find(([words]) => words.test(inside))?.[1] ?? '',
  };
}

// Subjects

type SubjectGroup = { key: string; label: string; rank: number };

const coreSubjects: SubjectGroup = { key: 'core', label: 'Core subjects', rank: 0 };
/**
 * Listed in the order of matching, not of rank. Work immersion and academic electives must be
 * caught before the broader "immersion" and "elective" of the specialized group.
 */
const subjectGroups: [words: RegExp, group: SubjectGroup][] = [
  [/techpro|tech-pro|tvl|technical|work.?immersion/, { key: 'techpro', label: 'TechPro / TVL', rank: 4 }],
  [/academic.?elective|elective.?field/, { key: 'academic-elective', label: 'Academic electives', rank: 3 }],
  [/specialized|elective|immersion/, { key: 'specialized', label: 'Specialized subjects', rank: 5 }],
  [/applied/, { key: 'applied', label: 'Applied subjects', rank: 2 }],
  [/learning.?area/, { key: 'learning-area', label: 'Learning areas', rank: 1 }],
];

/** The colour group of a subject; lower ranks stand first. */
export function subjectCategoryGroup({
  category,
  subject_type,
}: Pick<Subject, 'category' | 'subject_type'>): SubjectGroup {
  // Both fields are searched as one text, so the earlier pattern wins whichever field it is found
  // in. A learning area of type "core" is a learning area, since no pattern looks for "core".
  const text = `${category ?? ''} ${subject_type ?? ''}`.toLowerCase();
  return subjectGroups.find(([words]) => words.test(text))?.[1] ?? coreSubjects;
}

/** The terms in which a subject is offered, as "Term 1, Term 2". */
export function termsText({ offered_terms, semester }: Pick<Subject, 'offered_terms' | 'semester'>): string {
  // Without a list the semester counts, and without that the first term, so an empty subject gives
  // "Term 1". An empty list is kept and gives an empty text, which the details show as "Not
  // assigned".
  const terms = offered_terms ?? [semester ?? 1];
  return terms
    .filter(isFilled)
    .map((term) => `Term ${term}`)
    .join(', ');
}

// The facts of a record

const curriculumNames: Record<string, string> = {
  k12: 'K-12',
  sshs: 'Strengthened SHS',
  k12_als: 'K-12 ALS',
  sshs_als: 'Strengthened SHS ALS',
};

/**
 * An empty adviser_name falls through to the separate name parts, just as a missing one does.
 */
export const adviserOf = (section: Partial<Section>) =>
  section.adviser_name || spokenName(namePartsIn(section, 'adviser') ?? {});

type Line = [label: string, value: string];

function sectionLines(section: Section): Line[] {
  // A missing grade becomes 0, which fails the comparisons below and is shown as a dash unless the
  // grade has a name.
  const grade = Number(section.grade_level ?? 0);
  const subsection = subsectionName(section.section_name);
  // Empty text counts as not assigned too. The learner counts go through orDash instead, because a
  // zero there is a fact to show.
  const assigned = (value: Value) => String(value || 'Not assigned');
  // The lines depend on the grade. Grade 11 has a curriculum and calls its track a pathway; grade
  // 12 has a curriculum, a track and a strand; lower grades have the track alone. An unknown
  // curriculum code reads "Not assigned".
  return [
    ...(subsection
      ? ([
          ['Parent section', sectionBaseName(section.section_name)],
          ['Subsection', subsection],
        ] as Line[])
      : []),
    ['Grade level', section.grade_name || (grade ? `Grade ${grade}` : '—')],
    ['Class adviser', assigned(adviserOf(section))],
    ...(grade >= 11
      ? ([['Curriculum', assigned(curriculumNames[section.curriculum_code ?? ''])]] as Line[])
      : []),
    [grade === 11 ? 'SHS pathway' : 'K-12 track', assigned(section.track_name)],
    ...(grade === 12 ? ([['K-12 strand', assigned(section.strand_name)]] as Line[]) : []),
    ['Specialization', assigned(section.specialization_name)],
    ['Room', assigned(section.room_name)],
    ['Learners', orDash(section.total_count)],
    ['Male', orDash(section.male_count)],
    ['Female', orDash(section.female_count)],
  ];
}

const roomLines = (room: Room): Line[] => [
  ['Room type', spaced(room.room_type) || 'Classroom'],
  ['Building', orDash(room.building)],
  ['Floor', orDash(room.floor)],
  ['Location', orDash(room.location_name)],
  ['Capacity', orDash(room.capacity)],
  ['Description', room.description || 'No description'],
];

/**
 * A subject counts as offered if neither flag is present, since true becomes 1. Where is_offered
 * is filled, is_active isn't looked at.
 */
const subjectLines = (subject: Subject): Line[] => [
  ['Subject code', orDash(subject.code)],
  [
    'Grade level',
    subject.grade_level ? `Grade ${subject.grade_level}` : subject.level_group?.toUpperCase() || 'All grades',
  ],
  ['Category', spaced(subject.category) || 'Subject'],
  ['Subject type', spaced(subject.subject_type) || 'Core'],
  ['Offered terms', termsText(subject) || 'Not assigned'],
  ['Hours per week', orDash(subject.hours_per_week)],
  ['Currently offered', Number(subject.is_offered ?? subject.is_active ?? true) === 1 ? 'Yes' : 'No'],
];

/** The facts that the details of a section, room or subject list. */
export function recordDetailLines<Type extends 'sections' | 'rooms' | 'subjects'>(
  type: Type,
  record: DirectoryRecords[Type],
): Line[] {
  // Testing the type doesn't narrow the record for the compiler, hence the casts.
  if (type === 'sections') return sectionLines(record as Section);
  return type === 'rooms' ? roomLines(record as Room) : subjectLines(record as Subject);
}
