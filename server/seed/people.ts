/*
 * Turns the seats of the demo classes into learners, their parents and their enrollments, one
 * family at a time. Ids are positions in the growing lists, so rows are added in order and never
 * removed. All chance comes from one shared source, so a draw that is added, dropped or moved also
 * changes the people after it. A learner may get a row for last year as well, in a section that
 * fits the present one.
 */
import { addDays, yearOf } from '../core/dates.ts';
import { buildFamilies, type Child, type Family } from './families.ts';
import { livelihoodOf } from './livelihoods.ts';
import type { Random } from './random.ts';
import type { School } from './school.ts';
import type { Section } from './sections.ts';
import type { SchoolYear } from './years.ts';

export type Learner = {
  id: number;
  school_id: number;
  lrn: string;
  firstname: string;
  middlename: string;
  lastname: string;
  suffix: string | null;
  sex: string;
  birthdate: string;
  /**
   * JSON in a string, not an object.
   */
  learner_tags: string;
};
type Parent = {
  id: number;
  school_id: number;
  firstname: string;
  middlename: string | null;
  lastname: string;
  sex: string;
  contact_number: string;
} & ReturnType<typeof livelihoodOf>;
type FamilyLink = { parent_id: number; learner_id: number; relationship: string };
export type Enrollment = {
  learner_id: number;
  school_year_id: number;
  section_id: number;
  enrolled_on: string;
  entered_on: string;
  exit_type: string | null;
  exit_date: string | null;
};

export type People = {
  learners: Learner[];
  parents: Parent[];
  familyLinks: FamilyLink[];
  enrollments: Enrollment[];
};

/**
 * Six digits each; a learner's id modulo 4 picks one as the start of the lrn.
 */
const elementarySchools = ['108213', '108221', '108234', '108240'];

export function buildPeople({ sections, seats }: School, years: SchoolYear[], random: Random): People {
  const people: People = { learners: [], parents: [], familyLinks: [], enrollments: [] };
  const [lastYear, thisYear] = years;
  // The order counts as well: last year first, then this year.
  if (!lastYear || !thisYear) throw new Error('The demo school needs two school years.');

  for (const family of buildFamilies(seats, random)) {
    // Children come before the adults, because the links need their ids and the first child's id
    // also decides the family's address and whether a phone number is known.
    const ids = family.children.map((child) => {
      const learner = newLearner(people.learners.length + 1, child, family, thisYear, random);
      people.learners.push(learner);
      const before = sectionsBefore(child.seat.section, sections);
      people.enrollments.push(...enrollmentsOf(learner.id, child, before, { lastYear, thisYear }, random));
      return learner.id;
    });
    // The relationship is taken off the adult, as it belongs to the link: one parent row serves
    // all children of the family.
    for (const { relationship, ...adult } of adultsOf(family)) {
      const id = people.parents.length + 1;
      const school_id = family.children[0]?.seat.section.school_id ?? 1;
      // Some families have yet to tell the school how to reach them.
      const contact_number = (ids[0] ?? 0) % 8 === 3 ? '' : `0900${1_000_000 + id * 7_919}`;
      people.parents.push({ id, school_id, ...adult, contact_number, ...livelihoodOf(id, ids[0] ?? 0) });
      people.familyLinks.push(...ids.map((learner_id) => ({ parent_id: id, learner_id, relationship })));
    }
  }
  return people;
}

/** One learner has left this month: the month's forms have something to tell. */
export function transferOut(enrollments: Enrollment[], section: Section | undefined, today: string): void {
  // Without a section nothing matches and nobody leaves. The row found is changed in place, so the
  // caller's list shows the exit too.
  const leaver = enrollments.findLast(({ section_id }) => section_id === section?.id);
  if (leaver) Object.assign(leaver, { exit_type: 'transferred_out', exit_date: `${today.slice(0, 7)}-01` });
}

function newLearner(id: number, child: Child, family: Family, year: SchoolYear, random: Random): Learner {
  const { seat, firstname, suffix, sex } = child;
  // An only child alone may be a year older for the grade; with siblings the draw is not even
  // made.
  const late = family.children.length === 1 && random.chance(0.08) ? 1 : 0;
  // The birthday on which the learner reaches the usual age, set on opening day: for Grade 7 in
  // 2024 it is 2024 - 7 - 5 = 2012. Up to 359 days are then taken off, so the learner is already
  // 12 when classes start.
  const turnsOfAge = `${yearOf(year.start_date) - seat.grade - 5 - late}${year.start_date.slice(4)}`;
  const { ip = false, four_ps = false, muslim = false } = family.tags ?? {};
  return {
    id,
    school_id: seat.section.school_id,
    lrn: `${elementarySchools[id % 4]}${27 - seat.grade}${String(id).padStart(4, '0')}`,
    firstname,
    middlename: family.maiden,
    lastname: family.lastname,
    suffix: suffix ?? null,
    sex,
    birthdate: addDays(turnsOfAge, -random.below(360)),
    learner_tags: JSON.stringify({ ip, four_ps, alive: muslim, sned: random.chance(0.02), muslim }),
  };
}

function adultsOf({ lastname, maiden, mother, father, grandmother }: Family) {
  // Gives an empty list for an adult whom the family lacks, so that spreading it adds no row.
  const adult = (
    firstname: string | undefined,
    middlename: string | null,
    surname: string,
    sex: string,
    relationship: string,
  ) => (firstname ? [{ firstname, middlename, lastname: surname, sex, relationship }] : []);
  return [
    ...adult(mother, maiden, lastname, 'Female', 'mother'),
    ...adult(father, null, lastname, 'Male', 'father'),
    ...adult(grandmother, null, maiden, 'Female', 'guardian'),
  ];
}

function enrollmentsOf(
  id: number,
  child: Child,
  before: Section[],
  { lastYear, thisYear }: Record<'lastYear' | 'thisYear', SchoolYear>,
  random: Random,
) {
  const enroll = (year: SchoolYear, section: Section, exit?: string): Enrollment => {
    // A few enter 3 to 10 days late. An exit comes 18 days after the opening, so it always follows
    // the entry.
    const first = addDays(year.start_date, random.chance(0.04) ? 3 + random.below(8) : 0);
    return {
      learner_id: id,
      school_year_id: year.id,
      section_id: section.id,
      enrolled_on: first,
      entered_on: first,
      exit_type: exit ?? null,
      exit_date: exit ? addDays(year.start_date, 18) : null,
    };
  };
  const { section } = child.seat;
  // A seat in a section of last year gives that one row and none for this year.
  if (section.school_year_id === lastYear.id) return [enroll(lastYear, section)];
  const current = enroll(thisYear, section, child.exit);
  // The empty case is tested first, so that a section is never picked from an empty list.
  const isNewHere = before.length === 0 || random.chance(0.05);
  return isNewHere ? [current] : [enroll(lastYear, random.pick(before)), current];
}

/** Where the section's learners can have been last year. */
function sectionsBefore(section: Section, sections: Section[]): Section[] {
  // Relies on ids that rise by one with the year and the grade. Grade 7 finds nothing, as no grade
  // has the id 0. A section with a strand takes learners from that strand alone; one without
  // accepts any.
  return sections.filter(
    (candidate) =>
      candidate.school_year_id === section.school_year_id - 1 &&
      candidate.school_id === section.school_id &&
      candidate.grade_level_id === section.grade_level_id - 1 &&
      (!section.strand_id || candidate.strand_id === section.strand_id),
  );
}
