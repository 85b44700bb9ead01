/*
 * Builds the subjects of both schools from short tables, one for the learning areas of grades 7 to
 * 10 and one each for grades 11 and 12. The tables become plans of one shape, are numbered in one
 * run, and are then offered per school. Two views come out of that list: `subjects` holds the
 * plain rows, and `subjectsOf` gives a section its subjects with area, terms, subsection and
 * facility still attached. Both carry the same ids, so results of one can be looked up in the
 * other.
 */
import { gradeLevelId } from './places.ts';
import type { Section } from './sections.ts';
import type { Area } from './staff.ts';

type Plan = {
  code: string;
  name: string;
  grade: number;
  /**
   * Has to equal the section's curriculum as well as its grade, or the subject is not given to
   * that section.
   */
  curriculum: 'matatag' | 'sshs' | 'k12';
  category: string;
  subject_type: string;
  area: Area;
  /**
   * Eight subjects of 3.75 hours make 30 hours a week for a junior high section; senior high
   * subjects have 4 hours each.
   */
  weekly_hours: number;
  terms: number[];
  /** The subsection that takes it; without one, every section of the grade. */
  subsection?: string;
  /** The type of room in which it meets when one is free. */
  facility?: string;
};

const mapeh = 'Music, Arts, Physical Education, and Health';
/**
 * One array shared by many plans, so changing it in place would change the terms of all of them.
 */
const allTerms = [1, 2, 3];

/**
 * Each entry is repeated for four grades. The code gets the grade as its ending, so ENG becomes
 * ENG7 to ENG10, a form by which the textbooks find their subjects.
 */
const learningAreas: [code: string, name: string, area: Area, facility?: string][] = [
  ['FIL', 'Filipino', 'Filipino'],
  ['ENG', 'English', 'English'],
  ['MATH', 'Mathematics', 'Math'],
  ['SCI', 'Science', 'Science', 'laboratory'],
  ['AP', 'Araling Panlipunan', 'Araling Panlipunan'],
  ['VE', 'Values Education', 'Edukasyon sa Pagpapakatao'],
  ['TLE', 'Technology and Livelihood Education', 'Technology and Livelihood Education', 'workshop'],
  ['MAPEH', 'MAPEH', mapeh, 'multipurpose'],
];

/**
 * Grade by grade, eight subjects each, which gives ids 1 to 8 to grade 7 and 9 to 16 to grade 8.
 * TLE is the exception in its labels: its category is `tle` and its type `learning_area`, where
 * the others have `learning_area` and `core`.
 */
const juniorHigh = [7, 8, 9, 10].flatMap((grade) =>
  learningAreas.map(
    ([code, name, area, facility]): Plan => ({
      code: `${code}${grade}`,
      name: `${name} ${grade}`,
      grade,
      curriculum: 'matatag',
      category: code === 'TLE' ? 'tle' : 'learning_area',
      subject_type: code === 'TLE' ? 'learning_area' : 'core',
      area,
      weekly_hours: 3.75,
      terms: allTerms,
      facility,
    }),
  ),
);

/**
 * Taken from the keys below, so a new kind can be used in the rows as soon as it is added there,
 * and a misspelled one fails the type check.
 */
type Kind = keyof typeof kinds;
/**
 * Category and type are separate labels and don't always match: a specialized subject counts as
 * `core` by type, and immersion shares the category of the specialized ones.
 */
const kinds = {
  core: { category: 'core', subject_type: 'core' },
  applied: { category: 'applied', subject_type: 'applied' },
  specialized: { category: 'specialized', subject_type: 'core' },
  academic: { category: 'academic_elective', subject_type: 'academic_elective' },
  techpro: { category: 'techpro_elective', subject_type: 'techpro_elective' },
  immersion: { category: 'specialized', subject_type: 'techpro_work_immersion' },
};

/**
 * Read by position, so a row with a facility but no subsection needs `undefined` between them;
 * otherwise the room type would be taken for a subsection and no section would match.
 */
type Row = [
  code: string,
  name: string,
  kind: Kind,
  area: Area,
  terms: number[],
  subsection?: string,
  facility?: string,
];

// biome-ignore format: one subject a line
const grade11: Row[] = [
  ['SSHS-EC', 'Effective Communication', 'core', 'English', allTerms],
  ['SSHS-LCS', 'Life and Career Skills', 'core', 'Edukasyon sa Pagpapakatao', allTerms],
  ['SSHS-GM', 'General Mathematics', 'core', 'Math', allTerms],
  ['SSHS-GS', 'General Science', 'core', 'Science', allTerms, undefined, 'laboratory'],
  ['SSHS-KLP', 'Pag-aaral ng Kasaysayan at Lipunang Pilipino', 'core', 'Araling Panlipunan', allTerms],
  ['SSHS-CC1', 'Creative Composition 1', 'academic', 'English', [1], 'Academic'],
  ['SSHS-CC2', 'Creative Composition 2', 'academic', 'English', [2], 'Academic'],
  ['SSHS-PG', 'Philippine Governance', 'academic', 'Araling Panlipunan', [3], 'Academic'],
  ['SSHS-BIO', 'Biology', 'academic', 'Science', allTerms, 'Academic', 'laboratory'],
  ['SSHS-CSS', 'Computer Systems Servicing NC II', 'techpro', 'Technical-Vocational-Livelihood', allTerms, 'TechPro', 'computer_lab'],
  ['SSHS-VGD', 'Visual Graphic Design', 'techpro', 'Technical-Vocational-Livelihood', allTerms, 'TechPro', 'computer_lab'],
];

// biome-ignore format: one subject a line
const grade12: Row[] = [
  ['K12-PEH', 'Physical Education and Health 4', 'core', mapeh, allTerms, undefined, 'multipurpose'],
  ['K12-FPL', 'Filipino sa Piling Larang', 'applied', 'Filipino', allTerms],
  ['K12-LIT', '21st Century Literature from the Philippines and the World', 'core', 'English', [1]],
  ['K12-PHILO', 'Introduction to the Philosophy of the Human Person', 'core', 'Edukasyon sa Pagpapakatao', [1]],
  ['K12-PR2', 'Practical Research 2', 'applied', 'Math', [1]],
  ['K12-CPAR', 'Contemporary Philippine Arts from the Regions', 'core', mapeh, [2]],
  ['K12-MIL', 'Media and Information Literacy', 'core', 'English', [2]],
  ['K12-EAPP', 'English for Academic and Professional Purposes', 'applied', 'English', [3]],
  ['K12-ENTREP', 'Entrepreneurship', 'applied', 'Technical-Vocational-Livelihood', [3]],
  ['K12-III', 'Inquiries, Investigations and Immersion', 'applied', 'Science', [3]],
  ['K12-GB1', 'General Biology 1', 'specialized', 'Science', [1], 'STEM', 'laboratory'],
  ['K12-GB2', 'General Biology 2', 'specialized', 'Science', [2], 'STEM', 'laboratory'],
  ['K12-GP1', 'General Physics 1', 'specialized', 'Science', [1], 'STEM', 'laboratory'],
  ['K12-GP2', 'General Physics 2', 'specialized', 'Science', [2], 'STEM', 'laboratory'],
  ['K12-GC2', 'General Chemistry 2', 'specialized', 'Science', [3], 'STEM', 'laboratory'],
  ['K12-CW', 'Creative Writing', 'specialized', 'English', [1], 'HUMSS'],
  ['K12-WR', 'Introduction to World Religions and Belief Systems', 'specialized', 'Araling Panlipunan', [1], 'HUMSS'],
  ['K12-CNF', 'Creative Nonfiction', 'specialized', 'English', [2], 'HUMSS'],
  ['K12-PPG', 'Philippine Politics and Governance', 'specialized', 'Araling Panlipunan', [2], 'HUMSS'],
  ['K12-TNCT', 'Trends, Networks, and Critical Thinking in the 21st Century', 'specialized', 'Araling Panlipunan', [3], 'HUMSS'],
  ['K12-CSS', 'Computer Systems Servicing', 'specialized', 'Technical-Vocational-Livelihood', [1, 2], 'ICT', 'computer_lab'],
  ['K12-WI', 'Work Immersion', 'immersion', 'Technical-Vocational-Livelihood', [3], 'ICT'],
];

/**
 * Spreading the kind replaces it with its category and subject type, so the plan itself no longer
 * holds the kind.
 */
const seniorHigh = (grade: number, curriculum: 'sshs' | 'k12', rows: Row[]): Plan[] =>
  rows.map(([code, name, kind, area, terms, subsection, facility]) => ({
    code,
    name,
    grade,
    curriculum,
    ...kinds[kind],
    area,
    weekly_hours: 4,
    terms,
    subsection,
    facility,
  }));

/**
 * Numbered only after joining: 1 to 32 for junior high, 33 to 43 for grade 11 and 44 to 65 for
 * grade 12. A row added to an earlier table moves the ids of the later ones.
 */
const plans = [...juniorHigh, ...seniorHigh(11, 'sshs', grade11), ...seniorHigh(12, 'k12', grade12)].map(
  (plan, index) => ({ id: index + 1, ...plan }),
);

/** Each school has its own subjects, so that neither changes those of the other. */
const newSchoolPlans = plans.filter(({ grade }) => grade < 9);
/**
 * The id of the second school's copy is set after the spread, so it replaces the one from the
 * plan. ENG7 is 2 in the first school and 67 in the second, which means that a code alone doesn't
 * identify a subject.
 */
const offered = [
  ...plans.map((plan) => ({ ...plan, school_id: 1 })),
  ...newSchoolPlans.map((plan, index) => ({ ...plan, id: plans.length + index + 1, school_id: 2 })),
];

export type OfferedSubject = (typeof offered)[number];

/**
 * The grade becomes a grade level id and the terms become JSON text such as [1,2,3]. Area,
 * subsection and facility are left out of these rows.
 */
export const subjects = offered.map((plan) => ({
  id: plan.id,
  school_id: plan.school_id,
  code: plan.code,
  name: plan.name,
  curriculum: plan.curriculum,
  category: plan.category,
  subject_type: plan.subject_type,
  grade_level_id: gradeLevelId(plan.grade),
  offered_terms: JSON.stringify(plan.terms),
  weekly_hours: plan.weekly_hours,
}));

/**
 * A grade 12 STEM section gets the ten subjects without a subsection and the five for STEM, 15
 * over the whole year. Terms are not looked at, so the caller has to pick those of one term. A
 * grade 11 section of year 1 has the k12 curriculum, which no grade 11 plan carries, and gets an
 * empty list.
 */
export function subjectsOf(section: Section): OfferedSubject[] {
  return offered.filter(
    (plan) =>
      plan.school_id === section.school_id &&
      plan.curriculum === section.curriculum &&
      gradeLevelId(plan.grade) === section.grade_level_id &&
      (!plan.subsection || plan.subsection === section.subsection),
  );
}
