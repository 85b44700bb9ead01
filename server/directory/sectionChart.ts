/*
 * Answers a request for the chart of one class, with its officers, learners, adviser and subject
 * teachers. The section in the path must lie within the viewer's reach; sectionFamily then gives
 * its subsections, whose ids choose both the learners and the schedule entries. The learner query
 * feeds two lists, since the officers are picked out of the same rows that the members are drawn
 * from. The adviser alone is looked up for the requested section and not for the whole family.
 */
import type { ChartPerson, OrganizationChart } from '../../src/directory/chartRecords.ts';
import { forbidden } from '../core/errors.ts';
import { oneOf, optional, readFields } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isPresent } from '../scheduling/standing.ts';
import { adviserOfYear } from './advisers.ts';
import { chartFrame } from './chartAccess.ts';
import {
  type ChartLearner,
  type ChartTeacher,
  chartLearnerColumns,
  drawLearner,
  drawTeacher,
  seatedLearners,
  selectChartTeachers,
} from './chartPeople.ts';
import { classBody, classPositions, officersOf } from './officers.ts';
import { idList, sectionsInReach } from './reach.ts';
import { sectionFamily } from './sectionFamily.ts';

/** A class with its officers, learners, adviser and teachers; subsections form one class. */
export function sectionChart(call: Call): OrganizationChart {
  const { db, viewer, query } = call;
  const { term } = readFields(query, { term: optional(oneOf('all', '1', '2', '3'), 'all') });
  const [section] = sectionsInReach(db, viewer, pathId(call));
  const family = section && sectionFamily(call, section.id);
  // A section out of reach and one without a family end in the same refusal, so the answer doesn't
  // tell which it was.
  if (!family) throw forbidden('The chart of a class is open to its learners, families and teachers.');

  const { subsections } = family;
  const sections = subsections.map(({ id }) => id);
  const learners = db.all<ChartLearner>(
    `SELECT ${chartLearnerColumns} FROM ${seatedLearners}
     WHERE s.id IN (SELECT value FROM json_each(?)) ORDER BY l.sort_name, l.id`,
    [idList(sections)],
  );
  const learner = drawLearner(call);
  const elected = officersOf(db, classBody(call, family));
  const teacher = drawTeacher(call);
  const adviser = db.get<ChartTeacher>(
    `${selectChartTeachers} WHERE t.id = (SELECT ${adviserOfYear} FROM sections s WHERE s.id = ?)`,
    [section.id],
  );
  return {
    chart_type: 'section',
    ...chartFrame(call),
    section: {
      id: section.id,
      name: sections.length > 1 ? section.base_name : section.section_name,
      grade_name: section.grade_name,
      grade_level: section.grade_level,
      subsections: subsections.flatMap(({ subsection }) => subsection ?? []),
      adviser: adviser ? { ...teacher(adviser), position: 'Class Adviser' } : null,
    },
    officers: classPositions.flatMap((position) => {
      // A position is left out when nobody holds it, or when its holder isn't among the learners
      // found above.
      const holder = elected.find((officer) => officer.position === position)?.person_id;
      const found = learners.find((one) => one.id === holder);
      return found ? [learner(found, position)] : [];
    }),
    members: learners.map((one) => learner(one)),
    subject_teachers: subjectTeachers(call, sections, term === 'all' ? null : Number(term)),
    can_manage: false,
  };
}

/** Who teaches what in the class program, in one term or in all. */
function subjectTeachers(call: Call, sections: number[], term: number | null): ChartPerson[] {
  // DISTINCT makes one row of a subject that a teacher has at several hours of a term. With a null
  // term the filter lets the rows of every term through.
  const taught = call.db.all<{ teacher_id: number; name: string; term: number }>(
    `SELECT DISTINCT e.teacher_id, b.name, e.term FROM schedule_entries e JOIN subjects b ON b.id = e.subject_id
     WHERE e.section_id IN (SELECT value FROM json_each(:sections)) AND e.teacher_id IS NOT NULL
       AND ${isPresent} AND (:term IS NULL OR e.term = :term)
     ORDER BY b.name, e.term`,
    { sections: idList(sections), term },
  );
  const teachers = call.db.all<ChartTeacher>(
    `${selectChartTeachers} WHERE t.id IN (SELECT value FROM json_each(?)) ORDER BY t.sort_name`,
    [idList([...new Set(taught.map(({ teacher_id }) => teacher_id))])],
  );
  const teacher = drawTeacher(call);
  return teachers.map((one) => {
    // Terms gather under the subject's name in the order of the query: rows for Science in terms 1
    // and 2 become { name: 'Science', terms: [1, 2] }.
    const subjects = new Map<string, number[]>();
    for (const load of taught) {
      if (load.teacher_id === one.id)
        subjects.set(load.name, [...(subjects.get(load.name) ?? []), load.term]);
    }
    return { ...teacher(one), subjects: [...subjects].map(([name, terms]) => ({ name, terms })) };
  });
}
