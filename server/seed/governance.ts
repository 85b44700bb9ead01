/*
 * Builds the rows for teachers' designations and for the officers of five kinds of body: faculty
 * association, student government, classes, and the parents' associations of classes and school.
 * Nothing is drawn by chance: people are picked by their place in the lists, so the order of
 * teachers, enrollments and family links decides who holds what. Subsections with the same grade
 * and base name act as one class, which is recorded under the first of them.
 */
import { facultyPositions } from '../directory/facultyAssociation.ts';
import { designationKeyOf } from '../directory/governance.ts';
import { classPositions } from '../directory/officers.ts';
import { executivePositions } from '../directory/studentGovernment.ts';
import { ptaFacultySeats, ptaPositions } from '../family/ptaChart.ts';
import type { Enrollment, People } from './people.ts';
import type { School } from './school.ts';
import type { Section } from './sections.ts';

/**
 * Spread into the rows of the bodies of the whole school; rows of a class name their own section
 * as the scope.
 */
const elected = { scope_id: 1, school_year_id: 2 };

/** The designations of the teachers, and the officers of the school's bodies and of the classes that have chosen. */
export function buildGovernance(school: School, people: People) {
  const { enrollments } = people;
  const { teachers, sections } = school;
  // Rosal is the class that hasn't chosen yet, so it gets no officers.
  const chosen = sections.filter(
    ({ school_year_id, base_name }) => school_year_id === 2 && base_name !== 'Rosal',
  );
  // A teacher's designations are one text: "A | B" gives A at place 0 and B at place 1. A null
  // becomes an empty text, whose single empty piece is filtered out, so it gives no row.
  return {
    teacher_designations: teachers.flatMap(({ id, designations }) =>
      (designations ?? '')
        .split(' | ')
        .filter(Boolean)
        .map((name, place) => ({ teacher_id: id, place, key: designationKeyOf(name), name })),
    ),
    officers: [
      ...facultyPositions.map((position, index) => ({
        body: 'faculty_association',
        ...elected,
        position,
        // Every third teacher after the principal.
        person_id: teachers[2 + 3 * index]?.id ?? 0,
      })),
      ...studentGovernment(school, enrollments),
      ...parentsAssociation(school, people),
      ...chosen
        .filter((section) => chosen.find(isOfFamily(section)) === section)
        .flatMap((section) => {
          // Only the first section of a family gets here, but the officers come from the members
          // of all its subsections.
          const family = new Set(chosen.filter(isOfFamily(section)).map(({ id }) => id));
          const members = enrollments.filter(
            ({ section_id, exit_type }) => family.has(section_id) && !exit_type,
          );
          // A class with fewer members than positions fills only the first positions.
          return classPositions.slice(0, members.length).map((position, index) => ({
            body: 'section',
            scope_id: section.id,
            school_year_id: section.school_year_id,
            position,
            person_id: members[index]?.learner_id ?? 0,
          }));
        }),
    ],
  };
}

/** Subsections elect their officers together. */
const isOfFamily = (one: Section) => (other: Section) =>
  other.school_id === one.school_id &&
  other.grade_level_id === one.grade_level_id &&
  other.base_name === one.base_name;

/** Two learners of each section stand, so that nobody holds two offices; one office is still vacant. */
function studentGovernment({ sections }: School, enrollments: Enrollment[]) {
  const candidates = sections
    .filter(({ school_id, school_year_id }) => school_id === 1 && school_year_id === 2)
    .flatMap((section) => {
      const members = enrollments.filter(
        ({ section_id, exit_type }) => section_id === section.id && !exit_type,
      );
      // The ninth and tenth of those still enrolled; a section with eight or fewer puts up nobody.
      // Grade level ids start at 1 for Grade 7, hence the 6.
      return members
        .slice(8, 10)
        .map(({ learner_id }) => ({ learner_id, grade: section.grade_level_id + 6 }));
    });
  // Searches from the end of the list, so from the highest sections, and removes the one it finds,
  // which keeps a learner from being taken twice.
  const take = (grade?: number) => {
    const index = candidates.findLastIndex((one) => grade === undefined || one.grade === grade);
    return candidates.splice(index, 1)[0]?.learner_id ?? 0;
  };
  // The representatives must be chosen first: the executives take a candidate of any grade and
  // could use up those of one grade. Leaving off the last executive position makes the vacancy.
  const positions = [
    ...[12, 11, 10, 9, 8, 7].map((grade) => ({ position: `grade_representative_${grade}`, grade })),
    ...executivePositions.slice(0, -1).map(({ position }) => ({ position, grade: undefined })),
  ];
  return positions.map(({ position, grade }) => ({
    body: 'sslg',
    ...elected,
    position,
    person_id: take(grade),
  }));
}

/** A parent of each class presides over its own association; others serve in that of the whole school. */
function parentsAssociation({ sections, teachers }: School, { enrollments, parents, familyLinks }: People) {
  const treasurer =
    parents.find(({ firstname, lastname }) => `${firstname} ${lastname}` === 'Edwin Ocampo')?.id ?? 0;
  // A Map keeps the last value set for a key, so the links are reversed to let the first parent of
  // each learner win.
  const parentOf = new Map(familyLinks.toReversed().map((link) => [link.learner_id, link.parent_id]));
  // One parent of a family speaks for it, and the treasurer for his own.
  const ofTreasurer = familyLinks.find(({ parent_id }) => parent_id === treasurer)?.learner_id ?? 0;
  // The treasurer's family already has an office, so the parent who speaks for his child is taken
  // from the start.
  const taken = new Set([parentOf.get(ofTreasurer)]);
  const take = (section: Section) => {
    const free = enrollments.find(
      ({ section_id, learner_id, exit_type }) =>
        section_id === section.id && !exit_type && !taken.has(parentOf.get(learner_id)),
    );
    const parent = parentOf.get(free?.learner_id ?? 0) ?? 0;
    taken.add(parent);
    return parent;
  };
  const here = sections.filter(({ school_id, school_year_id }) => school_id === 1 && school_year_id === 2);
  const classes = here.filter((section) => here.find(isOfFamily(section)) === section);
  // Class presidents are taken first, then the officers of the whole school in turns over the
  // classes: with 10 classes, index 10 is back at the first. The faculty seats use the teachers at
  // 3, 6, 9 and so on, who can't meet those of the faculty association at 2, 5, 8.
  return [
    ...classes.map((section) => ({
      body: 'hrpta',
      scope_id: section.id,
      school_year_id: 2,
      position: 'president',
      person_id: take(section),
    })),
    ...ptaPositions.map((position, index) => ({
      body: 'gpta',
      ...elected,
      position,
      person_id: position === 'treasurer' ? treasurer : take(classes[index % classes.length] as Section),
    })),
    ...ptaFacultySeats.map((position, index) => ({
      body: 'gpta_faculty',
      ...elected,
      position,
      person_id: teachers[3 + 3 * index]?.id ?? 0,
    })),
  ];
}
