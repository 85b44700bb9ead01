/*
 * Answers the request for a school's organization chart and gathers the routes around it. One
 * request reads the serving staff once, and that list, the `draw` function and the `isHead` test
 * then feed the charts. Grade teams are built before the Senior High School chart, which reuses
 * them already drawn. Charts pass through `chartOf`, which drops empty tiers and gives null when
 * none is left. Viewers who govern the school get the teachers, grades, positions and coordinators
 * on top.
 */
import type {
  ChartPerson,
  OrganizationChart,
  SchoolOrganizationData,
  SubjectAreaChart,
} from '../../src/directory/chartRecords.ts';
import type { Routes } from '../core/api.ts';
import { everyone, managers } from '../core/callers.ts';
import type { Call } from '../core/request.ts';
import { isTaught } from '../scheduling/standing.ts';
import { chartFrame, governsSchool } from './chartAccess.ts';
import { type ChartTeacher, drawTeacher, ranAsClass, schoolHeadOf, serving } from './chartPeople.ts';
import { facultyAssociationRoutes } from './facultyAssociation.ts';
import { officialDocument } from './legalReferences.ts';
import { positionOptions, saveManagement } from './management.ts';
import { gradesCoordinated, staffTiers } from './organizationTiers.ts';
import { sectionChart } from './sectionChart.ts';
import { studentGovernmentRoutes } from './studentGovernment.ts';
import { areaCatalog, areaFinder } from './subjectAreas.ts';

/**
 * The spreads stand last, so a route in them with the same method and path would replace one
 * written above.
 */
export const organizationRoutes: Routes = {
  'GET /tavrel/school-organization': everyone(schoolOrganization),
  'PUT /tavrel/school-organization/management': managers(saveManagement),
  'GET /tavrel/sections/:id/organization-chart': everyone(sectionChart),
  ...studentGovernmentRoutes,
  ...facultyAssociationRoutes,
};

type Tiers = NonNullable<OrganizationChart['tiers']>;
type Draw = ReturnType<typeof drawTeacher>;
type Advisory = { adviser_id: number; section_name: string; grade_level: number };
type Grade = { id: number; name: string; level: number };

/** The school's staff from every side: all of it, by grade, by subject area, and Senior High School. */
function schoolOrganization(call: Call): SchoolOrganizationData {
  const { db, viewer } = call;
  // Fills the two placeholders of both queries below, so the order of school and year must match
  // theirs.
  const scope = [viewer.school_id, viewer.school_year_id];
  const staff = serving(call);
  const draw = drawTeacher(call);
  const isHead = schoolHeadOf(call);
  // The order by section name carries through to `gradeTeam`: advisers stand in it, and so do
  // their joined section names. An adviser of two sections has two rows here.
  const advisory = db.all<Advisory>(
    `SELECT s.adviser_id, s.section_name, g.level AS grade_level
     FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.school_id = ? AND s.school_year_id = ? AND ${ranAsClass} AND s.adviser_id IS NOT NULL
     ORDER BY s.section_name`,
    scope,
  );
  // A grade counts as soon as it has a section this year, even one without an adviser. Its team
  // may then be empty, and `chartOf` leaves it out.
  const grades = db.all<Grade>(
    `SELECT id, name, level FROM grade_levels WHERE id IN (
       SELECT grade_level_id FROM sections s WHERE school_id = ? AND school_year_id = ? AND ${ranAsClass}
     ) ORDER BY level`,
    scope,
  );
  // `toReversed` copies, so the chart runs from the highest grade down while `grades` stays
  // ascending for the lists further below.
  const byGrade = grades.toReversed().map(({ name, level }) => ({
    level,
    label: name,
    people: gradeTeam(staff, advisory, level, draw),
  }));
  return {
    ...chartFrame(call),
    charts: {
      staffing: chartOf('School Staffing', drawn(staffTiers(staff, isHead), draw)),
      advisory: chartOf('Grade Levels and Class Advisers', byGrade),
      shs: seniorHigh(staff.filter(isHead), staff, byGrade, draw),
    },
    subject_area_charts: subjectAreaCharts(call, staff, draw, isHead),
    legal_references: [
      officialDocument(
        'Morvad Order No. 19, s. 2016',
        'Organizational structures and staffing patterns of public Senior High Schools',
        'MO_s2016_19.pdf',
      ),
    ],
    can_manage: governsSchool(viewer),
    ...(governsSchool(viewer) && {
      teachers: staff.map(({ id, list_name, employee_id, position }) => ({
        id,
        name: list_name,
        employee_id,
        position,
      })),
      grade_levels: grades,
      position_options: positionOptions(call),
      grade_level_coordinators: grades.flatMap(({ id, name, level }) =>
        staff
          .filter(({ designations }) => gradesCoordinated(designations).includes(level))
          .map((teacher) => ({
            grade_level_id: id,
            grade_name: name,
            teacher_id: teacher.id,
            teacher_name: teacher.spoken_name,
          })),
      ),
    }),
  };
}

/** A chart on which nobody stands is left out. */
function chartOf(title: string, tiers: Tiers): OrganizationChart | null {
  // Tiers of 3, 0 and 2 people leave two tiers; if all are empty, the answer is null, and
  // `subjectAreaCharts` then skips the area.
  const filled = tiers.filter(({ people }) => people.length > 0);
  return filled.length > 0 ? { chart_type: 'school', title, tiers: filled } : null;
}

const drawn = (tiers: { label: string; people: ChartTeacher[] }[], draw: Draw): Tiers =>
  tiers.map(({ label, people }) => ({ label, people: people.map((teacher) => draw(teacher)) }));

/** The coordinators of a grade, then its advisers by section. */
function gradeTeam(staff: ChartTeacher[], advisory: Advisory[], level: number, draw: Draw): ChartPerson[] {
  const classes = advisory.filter(({ grade_level }) => grade_level === level);
  // Designations can name several grades, so one person may stand in more than one team.
  const coordinators = staff.filter(({ designations }) => gradesCoordinated(designations).includes(level));
  // An adviser who isn't among the serving staff becomes an empty list, which `flatMap` drops.
  const advisers = classes.flatMap(({ adviser_id }) => staff.find(({ id }) => id === adviser_id) ?? []);
  // The set works because both lists hold the same objects out of `staff`. A coordinator who also
  // advises Rosal and Sampaguita stands once, among the coordinators, with “Rosal, Sampaguita” as
  // sections. The position comes after the spread, so it replaces the one that `draw` may give.
  return [...new Set([...coordinators, ...advisers])].map((teacher) => ({
    ...draw(teacher),
    position: coordinators.includes(teacher) ? 'Grade Level Coordinator' : 'Class Adviser',
    section_names: classes
      .filter(({ adviser_id }) => adviser_id === teacher.id)
      .map(({ section_name }) => section_name)
      .join(', '),
  }));
}

function seniorHigh(
  heads: ChartTeacher[],
  staff: ChartTeacher[],
  byGrade: (Tiers[number] & { level: number })[],
  draw: Draw,
): OrganizationChart | null {
  // Levels 11 and up; they arrive highest first and stay so. Without such a grade, there is no
  // chart, even if staff belong to the program.
  const grades = byGrade.filter(({ level }) => level > 10);
  if (grades.length === 0) return null;
  const coordinators = staff.filter(({ designations }) => /senior high/i.test(designations ?? ''));
  // Compares by id, because the people of the grade teams are already drawn and are no longer the
  // objects in `staff`. Only the last tier leaves out who is placed: someone may stand both as a
  // coordinator and as an adviser.
  const placed = new Set(
    [...heads, ...coordinators, ...grades.flatMap(({ people }) => people)].map(({ id }) => id),
  );
  const others = staff.filter(
    ({ id, program_pool }) => ['shs', 'both'].includes(program_pool ?? '') && !placed.has(id),
  );
  return chartOf('Senior High School', [
    ...drawn(
      [
        { label: 'School Principal', people: heads },
        { label: 'Senior High School Coordinators', people: coordinators },
      ],
      draw,
    ),
    ...grades.map(({ label, people }) => ({ label: `${label} Advisers`, people })),
    ...drawn([{ label: 'Senior High School Teachers', people: others }], draw),
  ]);
}

/** A teacher belongs to the area of the own profile, those of the subjects taught, and those assigned. */
function subjectAreaCharts(
  call: Call,
  staff: ChartTeacher[],
  draw: Draw,
  isHead: (teacher: ChartTeacher) => boolean,
): SubjectAreaChart[] {
  const { db, viewer } = call;
  const areaOf = areaFinder(call);
  const members = new Map<string, Set<number>>();
  // Makes the set of an area on first use. A teacher who comes in by profile, by load and by
  // assignment still counts once.
  const add = (key: string, teacher: number) =>
    members.set(key, (members.get(key) ?? new Set<number>()).add(teacher));
  for (const { id, subject_area } of staff) add(areaOf(subject_area), id);
  const taught = db.all<{ teacher_id: number; name: string }>(
    `SELECT DISTINCT l.teacher_id, b.name FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id
     JOIN sections s ON s.id = l.section_id WHERE s.school_id = ? AND s.school_year_id = ? AND ${isTaught}`,
    [viewer.school_id, viewer.school_year_id],
  );
  for (const { teacher_id, name } of taught) add(areaOf(name), teacher_id);
  // Unlike the loads, assignments aren't tied to a school year, and their key goes in as stored,
  // without `areaOf`.
  const assigned = db.all<{ teacher_id: number; key: string }>(
    `SELECT a.teacher_id, a.key FROM teacher_subject_areas a JOIN teachers t ON t.id = a.teacher_id
     WHERE t.school_id = ?`,
    [viewer.school_id],
  );
  for (const { teacher_id, key } of assigned) add(key, teacher_id);

  // The catalog decides which areas are drawn and in what order: members under a key that it lacks
  // show up nowhere. Going through `staff` also drops ids of teachers who aren't serving.
  return Object.entries(areaCatalog(call)).flatMap(([key, name]) => {
    const people = staff.filter(({ id }) => members.get(key)?.has(id));
    // With that tier left out, a coordinator who is a Master Teacher stands among the Master
    // Teachers.
    const chart = chartOf(name, drawn(staffTiers(people, isHead, ['Coordinators']), draw));
    return chart ? [{ ...chart, key, name }] : [];
  });
}
