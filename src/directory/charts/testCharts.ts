/*
 * Builds a sample chart of each kind from generated people. people makes plain lists, small
 * helpers add offices, grades and sections, and each chart function joins these with the common
 * school and year. Nothing is random, so the same call gives the same chart.
 */
import type { ChartPerson, OrganizationChart } from '../chartRecords';

/** For tests: full charts with the long names that a school has. */

const surnames = [
  'Dela Cruz',
  'Villavicencio',
  'Santos',
  'Macapagal',
  'Buenconsejo',
  'Reyes',
  'Evangelista',
  'Ng',
  'Panganiban',
];
/**
 * Seven given names against nine surnames, so a pair comes back only after 63 people.
 */
const given = [
  'Maria Christina Angelica',
  'John Paul',
  'Ana',
  'Christopher James',
  'Princess Nicole',
  'Jose Emmanuel',
  'Bernadette',
];

/**
 * first sets the ids and also where the names begin: person 1 is 'Villavicencio, John Paul A.' The
 * fields of common are spread last and win over the defaults, so a null birthdate there replaces
 * the date.
 */
function people(count: number, first: number, common: Partial<ChartPerson> = {}): ChartPerson[] {
  return Array.from({ length: count }, (_, index) => ({
    id: first + index,
    name: `${surnames[(first + index) % surnames.length]}, ${given[(first + index) % given.length]} ${'ABCDEFG'[index % 7]}.`,
    sex: index % 2 ? 'Male' : 'Female',
    person_type: 'student',
    profile_photo_ready: true,
    birthdate: '2010-06-03',
    ...common,
  }));
}

const school = {
  id: 1,
  name: 'Maliwanag National High School',
  region_name: 'Region Davrin',
  city_name: 'Maliwanag',
  province_name: 'Laguna',
};
/**
 * Spread first into each chart, so that the chart's own fields win.
 */
const common: OrganizationChart = {
  school,
  school_year: { year_label: '2026-2027' },
  school_year_id: 3,
  detail_access: { unrestricted: true },
};

/**
 * The section chart takes the first eight of these, which leaves out the business manager;
 * officers takes all nine.
 */
const offices = [
  'president',
  'vice_president',
  'secretary',
  'treasurer',
  'auditor',
  'pio',
  'sgt_at_arms',
  'protocol_officer',
  'business_manager',
];

/**
 * One person for each office, with ids counted from first. The office is set after details, so a
 * position given there is overwritten.
 */
const officers = (first: number, details: Partial<ChartPerson> = {}) =>
  people(offices.length, first, details).map((person, index) => ({ ...person, position: offices[index] }));

const teacher = { person_type: 'teacher', birthdate: null };
/**
 * The same person closes the advisers of both the learner government and the parents' association.
 */
const principal = { ...people(1, 900, teacher)[0], position: 'School Principal IV', public_detail: true };

/**
 * The officers are copies of the first eight members, with the same ids, so 37 of 45 learners hold
 * no office. With fewer than eight learners, some officers would have a position but no name.
 */
export function sectionChart(learners = 45): OrganizationChart {
  // Learners alternate between a short and a long subsection name. The section lists two
  // subsections, which is what makes SectionOrganizationChart show them.
  const members = people(learners, 1).map((member, index) => ({
    ...member,
    subsection_name: index % 2 ? 'STEM' : 'Humanities and Social Sciences',
  }));
  return {
    ...common,
    chart_type: 'section',
    section: {
      id: 4,
      name: 'RIZAL (stem)',
      grade_name: 'Grade 11',
      grade_level: 11,
      subsections: ['rizal (stem)', 'rizal (humss)'],
      adviser: { ...people(1, 800, teacher)[0], position: 'Master Teacher II', designation: 'Class Adviser' },
    },
    members,
    officers: offices.slice(0, 8).map((position, index) => ({ ...members[index], position: `${position}` })),
    subject_teachers: people(10, 810, {
      ...teacher,
      subjects: [{ name: 'General Mathematics', terms: [1, 2] }, 'Earth and Life Science'],
    }),
  };
}

/**
 * Thirty classes in grades 7 to 12, five to a grade. As 6 and 5 share no factor, each pair of
 * grade and section name comes up once.
 */
const classPresidents = (details: Partial<ChartPerson> = {}) =>
  people(30, 300, details).map((person, index) => ({
    ...person,
    position: 'class_president',
    grade_level: 7 + (index % 6),
    section_name: ['Sampaguita', 'Rosal', 'Narra', 'Mahogany', 'Bonifacio'][index % 5],
    section_id: index,
  }));

/**
 * The six representatives stand for grades 7 to 12, lowest first, so the chart has to turn them
 * round.
 */
export const sslgChart = (): OrganizationChart => ({
  ...common,
  chart_type: 'sslg',
  officers: [
    ...officers(200, { section_name: 'Aurora', grade_level: 10 }),
    ...people(6, 220).map((person, index) => ({
      ...person,
      position: 'grade_representative',
      grade_level: 7 + index,
      section_name: 'Rosal',
    })),
  ],
  class_presidents: classPresidents(),
  advisers: [{ ...people(1, 820, teacher)[0], position: 'SSLG Adviser' }, principal],
});

export function ptaChart(): OrganizationChart {
  const parent = { person_type: 'parent', parent_id: 70, birthdate: null };
  // Seats alternate, from board_member_parent_0 and board_member_faculty_1 on, which gives four of
  // each for the two board groups of the chart.
  const board = people(8, 420, parent).map((person, index) => ({
    ...person,
    position: 'board_member',
    seat_key: `board_member_${index % 2 ? 'faculty' : 'parent'}_${index}`,
  }));
  return {
    ...common,
    chart_type: 'pta',
    officers: [...officers(400, parent), ...board],
    class_presidents: classPresidents(parent),
    advisers: [principal],
  };
}

/**
 * Both lists start at id 500, so the nine officers are also the first nine of the sixty members.
 */
export const facultyChart = (): OrganizationChart => ({
  ...common,
  chart_type: 'faculty_association',
  officers: officers(500, teacher),
  members: people(60, 500, { ...teacher, position: 'Teacher III' }),
});

export function schoolChart(): OrganizationChart {
  // Label, number of people and position for each tier, 100 people in all.
  const tiers: [string, number, string][] = [
    ['School Head', 1, 'School Principal IV'],
    ['Assistant Principals', 2, 'Assistant School Principal II'],
    ['Head Teachers', 8, 'Head Teacher III'],
    ['Master Teachers', 13, 'Master Teacher II'],
    ['Teachers', 64, 'Teacher III'],
    ['Non-teaching Personnel', 12, 'Administrative Assistant II'],
  ];
  let first = 600;
  return {
    ...common,
    chart_type: 'school',
    title: 'School Staffing Structure',
    tiers: tiers.map(([label, count, position]) => {
      first += count;
      const details = {
        ...teacher,
        position,
        designation: 'Grade 8 Adviser',
        section_names: '8 Rosal, 9 Narra',
      };
      return { label, people: people(count, first, details) };
    }),
  };
}
